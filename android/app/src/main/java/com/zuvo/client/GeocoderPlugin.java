package com.zuvo.client;

import android.location.Address;
import android.location.Geocoder;
import android.os.Build;
import com.getcapacitor.JSArray;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import java.io.IOException;
import java.util.Collections;
import java.util.List;

/** The addresses that the phone knows for a position, nearest first. */
@CapacitorPlugin(name = "Geocoder")
public class GeocoderPlugin extends Plugin {

    private static final int MOST_ADDRESSES = 5;

    @PluginMethod
    public void addressesAt(PluginCall call) {
        double latitude = call.getDouble("latitude", 0.0);
        double longitude = call.getDouble("longitude", 0.0);
        Geocoder geocoder = new Geocoder(getContext());
        if (Build.VERSION.SDK_INT < Build.VERSION_CODES.TIRAMISU) {
            // This waits for the network. It would block the thread that all plugins share.
            new Thread(() -> askOlderPhone(geocoder, latitude, longitude, call)).start();
            return;
        }
        geocoder.getFromLocation(
            latitude,
            longitude,
            MOST_ADDRESSES,
            new Geocoder.GeocodeListener() {
                @Override
                public void onGeocode(List<Address> addresses) {
                    answer(call, addresses);
                }

                @Override
                public void onError(String message) {
                    call.reject(message);
                }
            }
        );
    }

    @SuppressWarnings("deprecation")
    private void askOlderPhone(Geocoder geocoder, double latitude, double longitude, PluginCall call) {
        try {
            List<Address> addresses = geocoder.getFromLocation(latitude, longitude, MOST_ADDRESSES);
            answer(call, addresses == null ? Collections.emptyList() : addresses);
        } catch (IOException failure) {
            call.reject(failure.getMessage());
        }
    }

    /** Missing parts of an address are left out. */
    private void answer(PluginCall call, List<Address> addresses) {
        JSArray found = new JSArray();
        for (Address address : addresses) {
            JSObject parts = new JSObject();
            parts.put("subThoroughfare", address.getSubThoroughfare());
            parts.put("thoroughfare", address.getThoroughfare());
            parts.put("subAdministrativeArea", address.getSubAdminArea());
            parts.put("postalCode", address.getPostalCode());
            parts.put("locality", address.getLocality());
            parts.put("administrativeArea", address.getAdminArea());
            parts.put("countryName", address.getCountryName());
            found.put(parts);
        }
        JSObject answer = new JSObject();
        answer.put("addresses", found);
        call.resolve(answer);
    }
}
