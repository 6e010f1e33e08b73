/*
 * Checks the list of time zones, the text of their offsets and the search in their labels. The
 * list is built once for a fixed day in January, so that summer time can't change the expected
 * offsets from one run to the next.
 */
import { describe, expect, it } from "vitest";
import { buildTimeZoneOptions, findInLabel, formatUtcOffset, timeZoneOption } from "./time-zones.ts";

describe("buildTimeZoneOptions", () => {
  const january = Date.UTC(2026, 0, 15);
  const options = buildTimeZoneOptions(january);
  const labelOf = (zone: string, among = options) => among.find(({ value }) => value === zone)?.label;

  it("goes from west to east, by names of today, each once", () => {
    const offsets = options.map(({ offsetMinutes }) => offsetMinutes);
    expect(offsets).toEqual(offsets.toSorted((one, other) => one - other));
    expect(new Set(options.map(({ value }) => value)).size).toBe(options.length);
    expect(labelOf("Asia/Kolkata")).toBe("GMT+05:30 (Asia, Kolkata)");
    expect(labelOf("Asia/Calcutta")).toBeUndefined();
    expect(labelOf("UTC")).toBe("GMT+00:00 (UTC)");
    expect(options.filter(({ value }) => value.startsWith("Etc/"))).toEqual([]);
  });

  it("tells the offset of this time of the year", () => {
    expect(labelOf("America/New_York")).toBe("GMT-05:00 (America, New York)");
    // Month 6 is July: New York is then an hour further east than in the January list.
    expect(timeZoneOption("America/New_York", Date.UTC(2026, 6, 15)).label).toBe("GMT-04:00 (America, New York)");
  });
});

it.each([
  [-570, "GMT-09:30"],
  [0, "GMT+00:00"],
  [345, "GMT+05:45"],
])("an offset of %i minutes is %s", (minutes, text) => {
  expect(formatUtcOffset(minutes)).toBe(text);
});

describe("findInLabel", () => {
  const kolkata = "GMT+05:30 (Asia, Kolkata)";
  // The third column is the middle part, which the last typed word found. "asia t" finds nothing,
  // since each "t" in the label follows another letter, while "5:30" may start after the digit 0.
  it.each([
    ["kolk", kolkata, "Kolk"],
    ["asia k", kolkata, "K"],
    ["5:30", kolkata, "5:30"],
    ["+5:30", kolkata, "+05:30"],
    ["gmt+5", kolkata, "+05"],
    ["são p", "GMT-03:00 (America, Sao Paulo)", "P"],
    ["olk", kolkata, undefined],
    ["asia t", kolkata, undefined],
  ])("%s in %s", (typed, label, found) => {
    // For null both sides are undefined; otherwise the three parts must add up to the unchanged
    // label.
    const parts = findInLabel(label, typed);
    expect(parts?.[1]).toBe(found);
    if (parts) expect(parts.join("")).toBe(label);
  });
});
