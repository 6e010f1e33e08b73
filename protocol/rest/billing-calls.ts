import * as v from "valibot";
import { signedIn } from "./call.ts";

/** A number, or a text that holds one. */
const amount = v.union([v.number(), v.pipe(v.string(), v.trim(), v.regex(/^-?\d+(\.\d+)?$/, "isn't an amount"))]);

/** What one webinar costs, in units of the currency. */
export const pricingConfig = v.object({
  base_connection_fee: amount,
  cost_per_attendee: amount,
  cost_per_hour: amount,
});
export interface PricingConfig extends v.InferOutput<typeof pricingConfig> {}

/** What a host has paid for a webinar's guests and hours, or for more of them. */
export const webinarTransaction = v.object({
  id: v.pipe(v.number(), v.integer()),
  eventName: v.nullish(v.string()),
  event_id: v.nullish(v.union([v.string(), v.number()])),
  /** A date as text, or milliseconds. */
  created_at: v.nullish(v.union([v.string(), v.number()])),
  max_attendees: v.nullish(v.number()),
  duration_hours: v.nullish(v.number()),
  total_amount: v.nullish(amount),
  currency: v.nullish(v.string()),
  payment_status: v.nullish(v.string()),
  purchase_type: v.nullish(v.string()),
  stripe_payment_intent_id: v.nullish(v.string()),
  stripe_session_id: v.nullish(v.string()),
  /** The prices of that day, in the payment's currency. */
  pricing: v.nullish(pricingConfig),
});
export interface WebinarTransaction extends v.InferOutput<typeof webinarTransaction> {}

export const billingCalls = {
  getPricingConfig: signedIn("GET /billing/pricing-config", {}, { pricing: v.optional(pricingConfig) }),
  getWebinarTransactions: signedIn(
    "GET /billing/webinar-transactions",
    {},
    { transactions: v.optional(v.array(webinarTransaction), []) },
  ),
};
