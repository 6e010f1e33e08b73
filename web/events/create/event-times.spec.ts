/*
 * Pins down how typed times are read and how an event's start and end are checked and worded.
 * Instants are built with `Date.UTC` or for a named zone, so the results don't depend on the zone
 * of the machine. The cases around clock changes use New York, where 14 March 2027 has 23 hours
 * and 1 November 2026 shows the hour from 1:00 twice.
 */
import { describe, expect, it } from "vitest";
import { instantIn } from "../../core/dates/format.ts";
import { clientInfoOf, hour, minute, reasonAgainst, secondIfBefore } from "./event-times.ts";
import { getTimeString, normalizeTimeInput } from "./time-text.ts";

describe("typed times", () => {
  // Full-width and Arabic-Indic digits count as digits. A bare hour needs am or pm, and with
  // either the hour must lie between 1 and 12, so "7", "13 pm" and "0:10 am" all give null.
  it.each([
    ["9:30", "09:30"],
    [" 09:30 ", "09:30"],
    ["9:30 am", "09:30"],
    ["09:30 PM", "21:30"],
    ["12:05 am", "00:05"],
    ["12:05 pm", "12:05"],
    ["23:59", "23:59"],
    ["9.30", "09:30"],
    ["9:30PM", "21:30"],
    ["9:30 p.m.", "21:30"],
    ["7pm", "19:00"],
    ["12 am", "00:00"],
    ["１４：３０", "14:30"],
    ["١٤:٣٠", "14:30"],
    ...["9:5", "0930", "09:30:00", "24:00", "13:00 pm", "0:10 am", "7", "13 pm", ""].map((text) => [text, null]),
  ])("%j is %j", (text, time) => {
    expect(normalizeTimeInput(text ?? "")).toBe(time);
  });

  it("come back as they are when they are none", () => {
    expect(getTimeString(" soon ")).toBe("soon");
    // Both the `Date` and the expected text are in local time, so this holds in any zone.
    expect(getTimeString(new Date(2026, 0, 1, 7, 5))).toBe("07:05");
  });
});

describe("the times of an event", () => {
  const now = Date.UTC(2026, 11, 27, 9);
  // Takes minutes relative to `now`; negative ones lie in the past.
  const from = (start: number, end: number) => ({ startTime: now + start * minute, endTime: now + end * minute });

  // A new event may start up to two minutes ago, so -1 passes and -3 doesn't. A running one may
  // have started long before, but its end must still lie ahead.
  it.each([
    ["starts as its form was opened", from(-1, 120), false, null],
    ["started before", from(-3, 120), false, "Event cannot be created in past time."],
    ["ends as it starts", from(5, 5), false, "The event must end after it starts."],
    ["runs", from(-60, 5), true, null],
    ["would have ended while it runs", from(-60, -1), true, "A running event can't end in the past."],
  ])("%s", (_, times, live, reason) => {
    expect(reasonAgainst(times, now, live)).toBe(reason);
  });

  it("are told in the host's zone", () => {
    // 09:00 UTC is 14:30 at +05:30, and 120 minutes later it is 16:30.
    expect(clientInfoOf(from(0, 120), "Asia/Calcutta")).toEqual({
      clientDate: "27 December 2026, Sunday",
      clientStartTime: "02:30 PM",
      clientEndTime: "04:30 PM (UTC +05:30) IST",
      timeZone: "Asia/Calcutta",
    });
  });

  it("stay on the host's clock over the change to summer time", () => {
    const nineOn = (day: number) => instantIn("America/New_York", new Date(2027, 2, day), "09:00");
    // Nine o'clock is 14:00 UTC on the 13th but 13:00 UTC on the 14th, hence 23 hours.
    expect(nineOn(14) - nineOn(13)).toBe(23 * hour);
    expect(clientInfoOf({ startTime: nineOn(14), endTime: nineOn(14) }, "America/New_York")).toMatchObject({
      clientStartTime: "09:00 AM",
      clientEndTime: "09:00 AM (UTC -04:00) EDT",
    });
  });

  it("mean the second of two equal times when clocks are set back and the first has passed", () => {
    const zone = "America/New_York";
    const first = Date.UTC(2026, 10, 1, 5, 30); // 1:30, daylight time
    const shown = instantIn(zone, new Date(2026, 10, 1), "01:30");
    // 1:30 names two instants on this day, and either is accepted from `instantIn`.
    expect([first, first + hour]).toContain(shown);
    expect(secondIfBefore(first, first + hour, zone)).toBe(first + hour);
    expect(secondIfBefore(first, first, zone)).toBe(first);
    // Five hours earlier it is 20:30, and an hour later 21:30. The clock shows different times, so
    // the instant stays although it lies before the limit.
    expect(secondIfBefore(first - 5 * hour, first, zone)).toBe(first - 5 * hour);
  });
});
