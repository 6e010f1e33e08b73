/*
 * Feeds timingOf three unsorted times from two years and checks what it counts.
 */
import { expect, it } from "vitest";
import { timingOf } from "./timing.ts";

it("counts by day, hour and weekday, and keeps the same day of two years apart", () => {
  const { days, hours, weekdays, growth } = timingOf(
    ["2027-03-05T13:10", "2026-03-05T00:30", "2027-03-05T13:59"].map((time) => new Date(time).getTime()),
  );
  // The 2026 day comes first, as instants are sorted before they are counted.
  expect(days).toEqual([
    { label: "5 Mar", count: 1 },
    { label: "5 Mar", count: 2 },
  ]);
  // Drops empty hours and weekdays, which timingOf keeps.
  const busy = (items: typeof days) =>
    Object.fromEntries(items.flatMap(({ label, count }) => (count ? [[label, count]] : [])));
  expect([hours.length, busy(hours), busy(weekdays)]).toEqual([24, { "12am": 1, "1pm": 2 }, { Thu: 1, Fri: 2 }]);
  expect(growth.map(({ count }) => count)).toEqual([1, 2, 3]);
});
