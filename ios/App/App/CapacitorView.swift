import Capacitor
import CoreLocation
import SwiftUI

public struct CapacitorView: UIViewControllerRepresentable {
    public func makeUIViewController(context: Context) -> CAPBridgeViewController {
        ClientViewController()
    }

    public func updateUIViewController(_ vc: CAPBridgeViewController, context: Context) {}
}

/// The client's web view, with the app's own plugins.
class ClientViewController: CAPBridgeViewController {
    override func capacitorDidLoad() {
        bridge?.registerPluginInstance(GeocoderPlugin())
        bridge?.registerPluginInstance(SteadyClockPlugin())
    }
}

/// The addresses that the phone knows for a position, nearest first.
@objc(GeocoderPlugin)
class GeocoderPlugin: CAPPlugin, CAPBridgedPlugin {
    let identifier = "GeocoderPlugin"
    let jsName = "Geocoder"
    let pluginMethods: [CAPPluginMethod] = [
        CAPPluginMethod(name: "addressesAt", returnType: CAPPluginReturnPromise)
    ]

    @objc func addressesAt(_ call: CAPPluginCall) {
        let place = CLLocation(latitude: call.getDouble("latitude", 0), longitude: call.getDouble("longitude", 0))
        CLGeocoder().reverseGeocodeLocation(place) { found, error in
            guard let found else {
                call.reject(error?.localizedDescription ?? "No address was found")
                return
            }
            call.resolve(["addresses": found.map(\.addressParts)])
        }
    }
}

private extension CLPlacemark {
    /// Missing parts of an address are left out.
    var addressParts: [String: String] {
        let parts: [String: String?] = [
            "subThoroughfare": subThoroughfare,
            "thoroughfare": thoroughfare,
            "subAdministrativeArea": subAdministrativeArea,
            "postalCode": postalCode,
            "locality": locality,
            "administrativeArea": administrativeArea,
            "countryName": country
        ]
        return parts.compactMapValues { $0 }
    }
}

/// The time since the phone was started, including sleep. Users can't change it.
@objc(SteadyClockPlugin)
class SteadyClockPlugin: CAPPlugin, CAPBridgedPlugin {
    let identifier = "SteadyClockPlugin"
    let jsName = "SteadyClock"
    let pluginMethods: [CAPPluginMethod] = [
        CAPPluginMethod(name: "now", returnType: CAPPluginReturnPromise)
    ]

    @objc func now(_ call: CAPPluginCall) {
        call.resolve(["milliseconds": Double(clock_gettime_nsec_np(CLOCK_MONOTONIC)) / 1_000_000])
    }
}
