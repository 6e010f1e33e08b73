import { Service } from "@angular/core";
import { paymentKeyCalls } from "../../../protocol/rest/payment-key-calls.ts";
import { Remote } from "./remote.ts";

/** The signed-in host's key at the payment provider. It can be stored, but never read again. */
@Service()
export class PaymentKeyRemote extends Remote {
  readPaymentKeyStatus = () => this.call(paymentKeyCalls.readPaymentKeyStatus, {});
  saveStripeSecretKey = (stripeSecretKey: string) =>
    this.call(paymentKeyCalls.saveStripeSecretKey, { stripeSecretKey });
  disconnectStripeIntegration = () => this.call(paymentKeyCalls.disconnectStripeIntegration, {});
}
