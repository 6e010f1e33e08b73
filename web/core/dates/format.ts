import { TZDate, tz } from "@date-fns/tz";
import { format, isValid, parse } from "date-fns";
import type { UserPreference } from "../../../protocol/user-record.ts";
import { chosenZone } from "./zone.ts";

type Instant = Date | number | string | null | undefined;

/** "HH:mm" or "hh:mm a". */
export const timePattern = ({ timeFormat }: Pick<UserPreference, "timeFormat">) =>
  timeFormat.toLowerCase().includes("24") ? "HH:mm" : "hh:mm a";

/** "dd/MM/yyyy", "MM/dd/yyyy" or "yyyy/MM/dd". */
export const datePattern = ({ dateFormat }: Pick<UserPreference, "dateFormat">) => dateFormat.replace("mm", "MM");

/** An instant in a date-fns pattern, in the user's zone or another one. Empty without an instant. */
export function formatInstant(instant: Instant, pattern: string, timeZone = chosenZone()) {
  const date = new TZDate(timeOf(instant), timeZone);
  return isValid(date) ? format(date, pattern) : "";
}

/** The time of day, with 12 or 24 hours as the user prefers. */
export const formatPreferredTime = (
  instant: Instant,
  preference: Pick<UserPreference, "timeFormat">,
  timeZone?: string,
) => formatInstant(instant, timePattern(preference), timeZone);

/** The day, with day, month and year in the user's order. */
export const formatPreferredDate = (
  instant: Instant,
  preference: Pick<UserPreference, "dateFormat">,
  timeZone?: string,
) => formatInstant(instant, datePattern(preference), timeZone);

/** When a zone's clocks show this "HH:mm" on a calendar day, which is a date as pickers take it. */
export const instantIn = (timeZone: string, day: Date, time: string) =>
  parse(`${format(day, "yyyy-MM-dd")} ${time}`, "yyyy-MM-dd HH:mm", new Date(), { in: tz(timeZone) }).getTime();

/** The milliseconds of a time, which some records have as text. */
function timeOf(instant: Instant) {
  if (instant === null || instant === undefined || instant === "") return NaN;
  if (typeof instant !== "string") return Number(instant);
  return /^\d+$/.test(instant) ? Number(instant) : Date.parse(instant);
}
