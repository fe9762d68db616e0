package com.zuvo.client;

import android.os.SystemClock;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

/** The time since the phone was started, including sleep. Users can't change it. */
@CapacitorPlugin(name = "SteadyClock")
public class SteadyClockPlugin extends Plugin {

    @PluginMethod
    public void now(PluginCall call) {
        JSObject answer = new JSObject();
        answer.put("milliseconds", SystemClock.elapsedRealtime());
        call.resolve(answer);
    }
}
