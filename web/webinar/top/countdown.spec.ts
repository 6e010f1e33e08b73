/*
 * Checks the edges of the countdown: 901 seconds left are normal, 900 a warning, 300 critical, and
 * 0 or less is the end.
 */
import { expect, it } from "vitest";
import { countdownTo } from "./countdown.ts";

it.each([
  [360_000, "100:00:00", "normal"],
  [3600, "01:00:00", "normal"],
  [3599, "59:59", "normal"],
  [901, "15:01", "normal"],
  [900, "15:00", "warning"],
  [301, "05:01", "warning"],
  [300, "05:00", "critical"],
  [59, "00:59", "critical"],
  [0, "00:00", "ended"],
  [-5, "00:00", "ended"],
])("shows %i seconds as %s, %s", (seconds, timerDisplay, timerState) => {
  expect(countdownTo(1_000_000 + seconds * 1000, 1_000_000)).toEqual({ timerDisplay, timerState });
});

it("counts to no end that nobody planned", () => {
  // Null becomes 0 as a number, which counts as no end.
  expect(countdownTo(null, 0)).toBeNull();
});
