import * as v from "valibot";
import { signedIn } from "./call.ts";

/** A secret or restricted key, for tests or for money. */
export const paymentKey = /^[sr]k_(test|live)_\w{4,}$/;

const status = {
  isConnected: v.boolean(),
  keyKind: v.string(),
  keyLast4: v.string(),
  /** Whether the provider refuses it, as its host has ended it there or taken its rights. Nobody can buy a ticket. */
  isRefused: v.optional(v.boolean(), false),
};

export const paymentKeyCalls = {
  readPaymentKeyStatus: signedIn("GET /user/paymentKey/status", {}, status),
  saveStripeSecretKey: signedIn(
    "POST /user/paymentKey",
    {
      stripeSecretKey: v.pipe(
        v.string(),
        v.regex(paymentKey, "This isn't a secret key"),
        v.maxLength(300, "This isn't a secret key"),
      ),
    },
    status,
  ),
  disconnectStripeIntegration: signedIn("DELETE /user/paymentKey"),
};
