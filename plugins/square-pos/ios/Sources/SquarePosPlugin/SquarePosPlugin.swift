import Capacitor
import Foundation

/// Opens Square by an address that contains the payment. Square answers by opening an address of this app.
@objc(SquarePosPlugin)
public class SquarePosPlugin: CAPPlugin, CAPBridgedPlugin {
    public let identifier = "SquarePosPlugin"
    public let jsName = "SquarePos"
    public let pluginMethods: [CAPPluginMethod] = [
        CAPPluginMethod(name: "initApp", returnType: CAPPluginReturnPromise),
        CAPPluginMethod(name: "startTransaction", returnType: CAPPluginReturnPromise),
        CAPPluginMethod(name: "handleIosResponse", returnType: CAPPluginReturnPromise)
    ]

    private let tenders = ["CARD": "CREDIT_CARD", "CASH": "CASH", "OTHER": "OTHER"]
    /// The app knows these errors by the names that they have on Android.
    private let androidErrors = [
        "location_id_mismatch": "com.squareup.register.ERROR_ILLEGAL_LOCATION_ID",
        // The name of the same error before version 1.3 of Square's interface.
        "user_id_mismatch": "com.squareup.register.ERROR_ILLEGAL_LOCATION_ID"
    ]
    private var applicationId: String?

    @objc func initApp(_ call: CAPPluginCall) {
        guard let applicationId = call.getString("applicationId"), !applicationId.isEmpty else {
            call.reject("Must supply an application id")
            return
        }
        self.applicationId = applicationId
        call.resolve(["message": "set applicationId"])
    }

    @objc func startTransaction(_ call: CAPPluginCall) {
        guard let applicationId = applicationId,
              let amount = call.getInt("totalAmount"),
              let currency = call.getString("currencyCode"),
              let callback = call.getString("callbackUrl"),
              let state = call.getString("state") else {
            call.reject("The transaction is incomplete")
            return
        }
        let allowed = call.getArray("allowedPaymentMethods", String.self) ?? []
        let request: [String: Any] = [
            "version": "1.3",
            "client_id": applicationId,
            "amount_money": ["amount": amount, "currency_code": currency],
            "callback_url": callback,
            "location_id": call.getString("locationId") ?? "",
            "notes": call.getString("note") ?? "",
            "state": state,
            "options": [
                "supported_tender_types": allowed.compactMap { tenders[$0] },
                // Square itself decides how long it waits before it returns.
                "auto_return": call.getInt("autoReturnTimeout", 0) > 0
            ]
        ]
        guard let data = try? JSONSerialization.data(withJSONObject: request),
              var address = URLComponents(string: "square-commerce-v1://payment/create") else {
            call.reject("The transaction can't be written")
            return
        }
        address.queryItems = [URLQueryItem(name: "data", value: String(decoding: data, as: UTF8.self))]
        // A plus would be read as a space.
        address.percentEncodedQuery = address.percentEncodedQuery?.replacingOccurrences(of: "+", with: "%2B")
        guard let url = address.url else {
            call.reject("The transaction can't be written")
            return
        }
        DispatchQueue.main.async {
            UIApplication.shared.open(url, options: [:]) { isOpened in
                if isOpened { call.resolve() } else { call.reject("Square could not be opened") }
            }
        }
    }

    @objc func handleIosResponse(_ call: CAPPluginCall) {
        guard let address = call.getString("url"),
              let data = URLComponents(string: address)?.queryItems?.first(where: { $0.name == "data" })?.value,
              let answer = try? JSONSerialization.jsonObject(with: Data(data.utf8)) as? [String: Any] else {
            call.reject("This is no answer of Square")
            return
        }
        let state = answer["state"] as? String ?? ""
        if answer["status"] as? String == "ok" {
            tell("transactionComplete", [
                "serverTransactionId": answer["transaction_id"] as? String ?? "",
                "clientTransactionId": answer["client_transaction_id"] as? String ?? "",
                "state": state
            ])
        } else {
            let code = answer["error_code"] as? String ?? ""
            let error = androidErrors[code] ?? code
            tell("transactionFailed", ["error": error, "message": error, "state": state])
        }
        call.resolve()
    }

    private func tell(_ event: String, _ data: [String: Any]) {
        notifyListeners(event, data: data, retainUntilConsumed: true)
    }
}
