import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { paymentKeyCalls } from "../../protocol/rest/payment-key-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Attempts } from "../attempts.ts";
import { Refusal } from "../refusal.ts";
import type { Checkouts } from "./checkouts.ts";
import type { PaymentKeys } from "./payment-keys.ts";
import type { PaymentProvider } from "./payment-provider.ts";

export const paymentKeyHandlers = (
  keys: PaymentKeys,
  provider: PaymentProvider,
  checkouts: Checkouts,
  attempts: Attempts,
): RestHandlers<typeof paymentKeyCalls, UserRecord> => ({
  readPaymentKeyStatus: (_, { id }) => keys.statusOf(id),
  saveStripeSecretKey: async ({ stripeSecretKey }, { id, isEmailVerify }, sender) => {
    if (!isEmailVerify) throw new Refusal("Verify your email address first", 403);
    attempts.expectFrom(sender, "payment keys", { person: 10, network: 50, all: 500, within: 10 * 60_000 });
    await provider.tryKey(stripeSecretKey);
    await checkouts.closeAll((event) => event.userId === id); // only the old key can tell of them
    keys.set(id, stripeSecretKey);
    return keys.statusOf(id);
  },
  disconnectStripeIntegration: async (_, { id }) => {
    await checkouts.closeAll((event) => event.userId === id);
    keys.delete(id);
    return {};
  },
});
