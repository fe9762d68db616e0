import SwiftUI
import Capacitor

public struct CapacitorView: UIViewControllerRepresentable {
    public func makeUIViewController(context: Context) -> CAPBridgeViewController {
        ClientViewController()
    }

    public func updateUIViewController(_ vc: CAPBridgeViewController, context: Context) {}
}

/// The client's web view, with the plugins of its own.
class ClientViewController: CAPBridgeViewController {
    override func capacitorDidLoad() {
        bridge?.registerPluginInstance(SteadyClockPlugin())
    }
}

/// The time since the phone was started, asleep or not. Nobody can set it.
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
