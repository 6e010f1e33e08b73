/*
 * Checks that `dayOf` changes its date exactly at the instant when a day begins in the chosen
 * zone, one millisecond earlier being the day before, and that `beginningOf` leads back to that
 * instant.
 */
import { expect, it } from "vitest";
import { beginningOf, dayOf } from "./days.ts";
import { chooseZone } from "./zone.ts";

it.each([
  ["Asia/Tokyo", "2026-05-14T15:00Z", 15],
  ["America/Los_Angeles", "2026-05-14T07:00Z", 14],
  ["Africa/Cairo", "2026-04-23T22:00Z", 24], // that night, the clocks go from midnight to one
])("a day in %s begins at %s", (timeZone, beginning, date) => {
  chooseZone(timeZone);
  const instant = Date.parse(beginning);
  expect(dayOf(instant).getDate()).toBe(date);
  expect(dayOf(instant - 1).getDate()).toBe(date - 1);
  expect(beginningOf(dayOf(instant))).toBe(instant);
});
