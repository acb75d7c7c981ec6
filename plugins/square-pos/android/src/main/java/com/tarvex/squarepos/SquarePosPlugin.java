package com.tarvex.squarepos;

import android.app.Activity;
import android.content.ActivityNotFoundException;
import android.content.Context;
import android.content.Intent;
import androidx.activity.result.ActivityResult;
import com.getcapacitor.JSArray;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.ActivityCallback;
import com.getcapacitor.annotation.CapacitorPlugin;
import com.squareup.sdk.pos.ChargeRequest;
import com.squareup.sdk.pos.CurrencyCode;
import com.squareup.sdk.pos.PosClient;
import com.squareup.sdk.pos.PosSdk;
import java.util.EnumSet;
import java.util.Set;
import java.util.concurrent.TimeUnit;
import org.json.JSONException;

/** Square takes the payment as an activity over this app and answers with its result. */
@CapacitorPlugin(name = "SquarePos")
public class SquarePosPlugin extends Plugin {

    private static final String APPLICATION_ID = "applicationId";

    @PluginMethod
    public void initApp(PluginCall call) {
        String applicationId = call.getString(APPLICATION_ID, "");
        if (applicationId.isEmpty()) {
            call.reject("Must supply an application id");
            return;
        }
        // Stored, because Android may end this app while Square is in front, and reading the answer needs the id.
        getContext()
            .getSharedPreferences(getClass().getName(), Context.MODE_PRIVATE)
            .edit()
            .putString(APPLICATION_ID, applicationId)
            .apply();
        call.resolve(new JSObject().put("message", "set applicationId"));
    }

    @PluginMethod
    public void startTransaction(PluginCall call) {
        try {
            ChargeRequest.Builder request = new ChargeRequest.Builder(
                call.getInt("totalAmount", 0),
                CurrencyCode.valueOf(call.getString("currencyCode", ""))
            )
                .note(call.getString("note"))
                .enforceBusinessLocation(call.getString("locationId"))
                .restrictTendersTo(toTenders(call.getArray("allowedPaymentMethods", new JSArray())))
                .requestMetadata(call.getString("state"));
            int timeout = call.getInt("autoReturnTimeout", 0);
            if (timeout > 0) request.autoReturn(timeout, TimeUnit.MILLISECONDS);
            startActivityForResult(call, getClient().createChargeIntent(request.build()), "onAnswer");
            call.resolve();
        } catch (ActivityNotFoundException | IllegalArgumentException | JSONException error) {
            call.reject("Square could not be opened", error);
        }
    }

    /** Only an iPhone gets its answer through this method. */
    @PluginMethod
    public void handleIosResponse(PluginCall call) {
        call.unavailable();
    }

    /** Runs even if Android has ended the app meanwhile and started it again. There is no call then. */
    @ActivityCallback
    private void onAnswer(PluginCall call, ActivityResult result) {
        Intent data = result.getData();
        // Square was left without an answer, so nobody knows whether the customer has paid.
        if (data == null) return;
        JSObject answer = new JSObject();
        if (result.getResultCode() == Activity.RESULT_OK) {
            ChargeRequest.Success success = getClient().parseChargeSuccess(data);
            answer.put("serverTransactionId", success.serverTransactionId);
            answer.put("clientTransactionId", success.clientTransactionId);
            answer.put("state", success.requestMetadata);
            notifyListeners("transactionComplete", answer, true);
        } else {
            ChargeRequest.Error error = getClient().parseChargeError(data);
            // The app knows the errors by these names.
            boolean isLoggedOut = error.code == ChargeRequest.ErrorCode.USER_NOT_LOGGED_IN;
            answer.put("error_code", isLoggedOut ? "not_logged_in" : "com.squareup.register.ERROR_" + error.code.name());
            answer.put("errorDebugDescription", error.debugDescription);
            answer.put("state", error.requestMetadata);
            notifyListeners("transactionFailed", answer, true);
        }
    }

    private PosClient getClient() {
        String applicationId = getContext()
            .getSharedPreferences(getClass().getName(), Context.MODE_PRIVATE)
            .getString(APPLICATION_ID, "");
        return PosSdk.createClient(getContext(), applicationId);
    }

    private static Set<ChargeRequest.TenderType> toTenders(JSArray names) throws JSONException {
        Set<ChargeRequest.TenderType> tenders = EnumSet.noneOf(ChargeRequest.TenderType.class);
        for (Object name : names.toList()) tenders.add(ChargeRequest.TenderType.valueOf((String) name));
        return tenders;
    }
}
