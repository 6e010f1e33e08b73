import { amountOf } from "../../../protocol/money.ts";

/** Prices of other platforms in dollars: for a webinar, and for each guest and hour. */
const competitors = [
  { name: "Large webinar suite", color: "#3F9BE0", base: 149, ratePerAttendeeHour: 0.5 },
  { name: "ClickMeeting", color: "#FF6B35", base: 25, ratePerAttendeeHour: 0.35 },
  { name: "Event platform", color: "#2FB5A9", base: 109, ratePerAttendeeHour: 0.6 },
  { name: "Demio", color: "#9B59B6", base: 49, ratePerAttendeeHour: 0.4 },
];

/** One bar of the chart. */
export interface PlatformCost {
  name: string;
  color: string;
  /** Null while the price isn't known. */
  price: number | null;
  isBest: boolean;
  /** In percent of the highest one. */
  height: number;
}

const leastCharged = 5000; // half a dollar

/** What is really charged for a webinar of this price. */
export const chargeOf = (price: number | null) =>
  price !== null && price > 0 && price < leastCharged ? leastCharged : price;

/** Our price and those of others, ours first. Among equal prices ours counts as the best one. */
export function comparePlatforms(vimoTotal: number | null, attendees: number, hours: number): PlatformCost[] {
  const others = competitors.map(({ name, color, base, ratePerAttendeeHour: rate }) => ({
    name,
    color,
    price: (amountOf(base) ?? 0) + attendees * hours * (amountOf(rate) ?? 0),
  }));
  const lowest = Math.min(...others.map(({ price }) => price));
  const highest = Math.max(...others.map(({ price }) => price), vimoTotal ?? 0, 1);
  const heightOf = (price: number | null) => Math.round(((price ?? 0) / highest) * 100);
  const isOursBest = vimoTotal !== null && vimoTotal <= lowest;
  return [
    {
      name: "Vimo",
      color: "var(--mat-sys-primary)",
      price: vimoTotal,
      isBest: isOursBest,
      height: heightOf(vimoTotal),
    },
    ...others.map((other) => ({
      ...other,
      isBest: vimoTotal !== null && !isOursBest && other.price === lowest,
      height: heightOf(other.price),
    })),
  ];
}
