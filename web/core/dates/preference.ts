/*
 * Works out how a user wants dates and times written. One function lets the browser write a sample
 * date in the user's languages and reads the formats off the result; the other checks a stored
 * record of unknown shape and fills its gaps from a given fallback, which is itself not checked.
 */
import * as v from "valibot";
import { isZone } from "../../../protocol/time-zone.ts";
import { dateFormats, timeFormats, type UserPreference } from "../../../protocol/user-record.ts";
import { languagesOfUser } from "../languages.ts";
import { zoneOfDevice, zoneToday } from "./zone.ts";

/** What the browser tells of its user's preferences. */
export function detectedPreference(
  timeZone = zoneOfDevice(),
  languages = timeZone === "Asia/Kolkata" ? ["en-IN"] : languagesOfUser(),
): UserPreference {
  const afternoon = new Date(2026, 10, 22, 13); // 22 November, 1 PM: no two numbers alike
  // Latin digits are asked for because the patterns below look for them, and some languages would
  // write their own.
  const time = afternoon.toLocaleTimeString(languages, { hour: "numeric", minute: "numeric", numberingSystem: "latn" });
  // Another calendar could give other numbers than 22 and 11.
  const date = afternoon.toLocaleDateString(languages, {
    dateStyle: "short",
    calendar: "gregory",
    numberingSystem: "latn",
  });
  // The first number decides the order: "22/11/26" is day first, "11/22/26" month first, and
  // "2026/11/22" matches neither, so the year leads.
  return {
    timeZone,
    timeFormat: time.includes("13") ? "24 hour" : "12 hour",
    dateFormat: /^\D*22/.test(date) ? "dd/mm/yyyy" : /^\D*11/.test(date) ? "mm/dd/yyyy" : "yyyy/mm/dd",
  };
}

/** Names that earlier versions stored for zones. */
const labels: Record<string, string> = {
  "GMT+5:30 (India)": "Asia/Kolkata",
  "GMT+0:00 (UTC)": "UTC",
  "GMT-5:00 (Eastern Time)": "America/New_York",
  "GMT-8:00 (Pacific Time)": "America/Los_Angeles",
};

/**
 * The order of steps matters for the zone: text is trimmed before it is looked up among the
 * labels, and the name that results is what `isZone` checks.
 */
const parts = {
  timeZone: v.pipe(
    v.string(),
    v.trim(),
    v.nonEmpty(),
    v.transform((text) => zoneToday(labels[text] ?? text)),
    v.check(isZone),
  ),
  timeFormat: v.picklist(timeFormats),
  dateFormat: v.picklist(dateFormats),
};

/** A complete preference: each part from the record, under its own name or in snake case, or else from `fallback`. */
export function normalizedPreference(record: unknown, fallback: UserPreference): UserPreference {
  const given = (typeof record === "object" && record !== null ? record : {}) as Record<string, unknown>;
  const partOf = <N extends keyof UserPreference>(name: N, snakeCase: string): UserPreference[N] => {
    // An invalid value under the first name doesn't end the search, so a valid one in snake case
    // still counts.
    for (const value of [given[name], given[snakeCase]]) {
      const part = v.safeParse(parts[name], value);
      if (part.success) return part.output as UserPreference[N];
    }
    return fallback[name];
  };
  return {
    timeZone: partOf("timeZone", "time_zone"),
    timeFormat: partOf("timeFormat", "time_format"),
    dateFormat: partOf("dateFormat", "date_format"),
  };
}
