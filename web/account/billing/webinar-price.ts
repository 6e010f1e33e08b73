import { amountOf } from "../../../protocol/money.ts";
import type { PricingConfig } from "../../../protocol/rest/billing-calls.ts";

/** What one webinar costs, part by part. Amounts are those of `money.ts`; null where a price isn't known. */
export function webinarPrice(pricing: PricingConfig | null | undefined, attendees: number, hours: number) {
  const times = (count: number, rate: number | null) => (rate === null ? null : count * rate);
  const baseFee = amountOf(pricing?.base_connection_fee);
  const attendeeCost = amountOf(pricing?.cost_per_attendee);
  const timeCost = amountOf(pricing?.cost_per_hour);
  const attendeeLine = times(attendees, attendeeCost);
  const durationLine = times(hours, timeCost);
  const total =
    baseFee === null || attendeeLine === null || durationLine === null ? null : baseFee + attendeeLine + durationLine;
  return { baseFee, attendeeCost, timeCost, attendeeLine, durationLine, total };
}
