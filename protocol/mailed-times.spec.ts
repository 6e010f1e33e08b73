/*
 * Checks the wording of mailed days and hours with fixed instants and named zones, so that the
 * machine's own zone doesn't matter.
 */
import { expect, it } from "vitest";
import { mailedTimes } from "./mailed-times.ts";

const hour = 3_600_000;
const startTime = Date.UTC(2026, 4, 21, 7); // nine in Berlin

// 23 hours from nine end at eight the next morning and still show one day, as the last day is
// named only from 24 hours on.
it.each([
  ["an hour", { endTime: startTime + hour }, "Thursday, May 21, 2026", "09:00 AM - 10:00 AM"],
  ["a night", { endTime: startTime + 23 * hour }, "Thursday, May 21, 2026", "09:00 AM - 08:00 AM"],
  ["two days", { endTime: startTime + 32 * hour }, "Thursday, May 21 – Friday, May 22, 2026", "09:00 AM - 05:00 PM"],
  [
    "an hour, with people who are still inside the next day",
    { endTime: startTime + 30 * hour, plannedEnd: startTime + hour },
    "Thursday, May 21, 2026",
    "09:00 AM - 10:00 AM",
  ],
])("says the days and hours of %s", (_, times, date, time) => {
  const told = mailedTimes({ startTime, ...times, clientInfo: { timeZone: "Europe/Berlin" } });
  // A formatted range may have special spaces around its dash. `\s` matches these too, so plain
  // ones can be expected.
  expect({ ...told, date: told.date.replace(/\s/g, " ") }).toMatchObject({ date, time, zone: "(UTC +02:00)" });
});

it("names both zones of a weekend on which the clocks change", () => {
  // Months count from 0, so this is October 31 to November 1: 13:00 UTC is nine at -04:00, and
  // 22:00 UTC is five at -05:00.
  const [startTime, endTime] = [Date.UTC(2026, 9, 31, 13), Date.UTC(2026, 10, 1, 22)];
  const told = mailedTimes({ startTime, endTime, clientInfo: { timeZone: "America/New_York" } });
  expect(told).toMatchObject({ time: "09:00 AM - 05:00 PM", zone: "EDT (UTC -04:00) - EST (UTC -05:00)" });
});
