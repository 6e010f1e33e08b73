/*
 * Checks how instants are written and read in a time zone, which habits are detected from zone and
 * languages, and how stored preferences are completed. Zones and languages are passed in, so the
 * results don't hang on the computer that runs the tests.
 */
import { describe, expect, it } from "vitest";
import type { UserPreference } from "../../../protocol/user-record.ts";
import { formatPreferredDate, formatPreferredTime, instantIn } from "./format.ts";
import { detectedPreference, normalizedPreference } from "./preference.ts";

/**
 * 26 December 2026, 19:05 UTC. Kolkata is 5:30 ahead, which makes it 00:35 on the 27th, while New
 * York, 5 hours behind, still has 14:05 on the 26th.
 */
const evening = Date.UTC(2026, 11, 26, 19, 5);

describe("an instant by the user's preference", () => {
  it.each<[UserPreference["timeFormat"], UserPreference["dateFormat"], string, string]>([
    ["12 hour", "dd/mm/yyyy", "Asia/Kolkata", "27/12/2026 12:35 AM"],
    ["24 hour", "mm/dd/yyyy", "America/New_York", "12/26/2026 14:05"],
    ["24 hour", "yyyy/mm/dd", "Pacific/Chatham", "2026/12/27 08:50"],
  ])("%s, %s, %s", (timeFormat, dateFormat, timeZone, text) => {
    const preference = { timeFormat, dateFormat };
    expect(
      `${formatPreferredDate(evening, preference, timeZone)} ${formatPreferredTime(evening, preference, timeZone)}`,
    ).toBe(text);
    // Months count from 0, so this is 1 July: the way from clock time to instant and back is also
    // tried at the other end of the year, where New York has another offset.
    const [day, time] = [new Date(2026, 6, 1), "02:30"];
    expect(formatPreferredTime(instantIn(timeZone, day, time), { timeFormat: "24 hour" }, timeZone)).toBe(time);
  });

  it("takes times as text, and shows nothing for what is none", () => {
    expect(formatPreferredTime(String(evening), { timeFormat: "24 hour" }, "UTC")).toBe("19:05");
    // A `Date` reaches 8.64e15 milliseconds to either side of 1970, so the last two numbers are no
    // instants.
    for (const none of [null, "", "soon", 8.64e15 + 1, -9e15])
      expect(formatPreferredTime(none, { timeFormat: "24 hour" })).toBe("");
  });
});

it.each<[string, string[], string, string]>([
  ["Asia/Kolkata", ["en-IN"], "12 hour", "dd/mm/yyyy"],
  ["Europe/Berlin", ["de-DE"], "24 hour", "dd/mm/yyyy"],
  ["America/Chicago", ["en-US"], "12 hour", "mm/dd/yyyy"],
  ["Asia/Tokyo", ["ja-JP"], "24 hour", "yyyy/mm/dd"],
])("detects the habits of %s", (timeZone, languages, timeFormat, dateFormat) => {
  expect(detectedPreference(timeZone, languages)).toEqual({ timeZone, timeFormat, dateFormat });
});

it("completes a stored preference part by part", () => {
  const fallback: UserPreference = { timeZone: "UTC", timeFormat: "12 hour", dateFormat: "mm/dd/yyyy" };
  // "noon" is no known format, so that part alone comes from the fallback.
  expect(
    normalizedPreference({ time_zone: "Asia/Tokyo", timeFormat: "noon", date_format: "yyyy/mm/dd" }, fallback),
  ).toEqual({ timeZone: "Asia/Tokyo", timeFormat: "12 hour", dateFormat: "yyyy/mm/dd" });
  expect(normalizedPreference({ timeZone: "Middle/Earth" }, fallback)).toEqual(fallback);
  // An older zone name, stray spaces and a stored label all lead to the same zone.
  for (const timeZone of ["Asia/Calcutta", " Asia/Kolkata ", "GMT+5:30 (India)"])
    expect(normalizedPreference({ timeZone }, fallback).timeZone).toBe("Asia/Kolkata");
  expect(normalizedPreference(null, fallback)).toEqual(fallback);
});
