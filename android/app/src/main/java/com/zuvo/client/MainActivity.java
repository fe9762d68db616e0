package com.zuvo.client;

import android.os.Bundle;
import android.webkit.WebSettings;
import androidx.activity.EdgeToEdge;
import com.getcapacitor.BridgeActivity;

public class MainActivity extends BridgeActivity {

    @Override
    protected void onCreate(Bundle savedInstanceState) {
        registerPlugin(GeocoderPlugin.class);
        registerPlugin(SteadyClockPlugin.class);
        super.onCreate(savedInstanceState);
        EdgeToEdge.enable(this);
        if (bridge != null) applyTextSize(bridge.getWebView().getSettings());
    }

    /**
     * Applies the user's text size through the page's default font. The web view would enlarge the finished layout's text
     * instead, beyond the limits that the styles set for very large type.
     */
    private static void applyTextSize(WebSettings settings) {
        settings.setDefaultFontSize(Math.round(16 * settings.getTextZoom() / 100f));
        settings.setTextZoom(100);
    }
}
