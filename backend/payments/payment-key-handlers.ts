/*
 * Lets a host see the state of their payment key, save one or remove it. Each handler works on the
 * id in the user record of the caller, not on one from the request. A new key passes the
 * provider's check before it is stored, and what the host gets back comes from statusOf, never the
 * key itself.
 */
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { paymentKeyCalls } from "../../protocol/rest/payment-key-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { Refusal } from "../refusal.ts";
import type { Checkouts } from "./checkouts.ts";
import type { PaymentKeys } from "./payment-keys.ts";
import type { PaymentProvider } from "./payment-provider.ts";

interface PaymentKeyParts {
  paymentKeys: PaymentKeys;
  paymentProvider: PaymentProvider;
  checkouts: Checkouts;
  attempts: Attempts;
}

export const paymentKeyHandlers = ({
  paymentKeys,
  paymentProvider,
  checkouts,
  attempts,
}: PaymentKeyParts): RestHandlers<typeof paymentKeyCalls, UserRecord> => ({
  readPaymentKeyStatus: (_, { id }) => paymentKeys.statusOf(id),
  saveStripeSecretKey: async ({ stripeSecretKey }, { id, isEmailVerify }, sender) => {
    if (!isEmailVerify) throw new Refusal("Verify your email address first", 403);
    attempts.expectFrom(sender, "payment keys", { person: 10, network: 50, all: 500, within: 10 * 60_000 });
    // Throws before any checkout is closed or anything stored, so a key that is turned down leaves
    // the earlier one in use.
    await paymentProvider.tryKey(stripeSecretKey);
    // Ends open checkouts first, as another account's key can't tell whether they are paid.
    await checkouts.closeAll({ userId: id }, () => paymentKeys.set(id, stripeSecretKey), stripeSecretKey);
    return paymentKeys.statusOf(id);
  },
  disconnectStripeIntegration: async (_, { id }) => {
    await checkouts.closeAll({ userId: id }, () => paymentKeys.delete(id));
    return {};
  },
});
