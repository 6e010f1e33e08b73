/*
 * Turns points in time into the clock times and day labels shown with transcripts.
 */
import { TZDate } from "@date-fns/tz";
import { differenceInCalendarDays, formatRelative } from "date-fns";
import { formatInstant } from "../../core/dates/format.ts";
import { chosenZone } from "../../core/dates/zone.ts";

/** "03:04:05 PM" */
export const clockTime = (time: number | Date, withSeconds = true) =>
  formatInstant(time, withSeconds ? "hh:mm:ss a" : "hh:mm a");

/** "Yesterday 03:04 PM", for days around this one in words. */
export function calendarLabel(time: number | Date) {
  const there = new TZDate(Number(time), chosenZone());
  // Counts changes of date in the chosen zone, not spans of 24 hours: at 00:10, 23:50 of the
  // evening before is already -1.
  const days = differenceInCalendarDays(there, Date.now());
  if (days === 0) return formatInstant(time, "'Today' hh:mm a");
  if (days === -1) return formatInstant(time, "'Yesterday' hh:mm a");
  // Words are left for -6 to -2 and 1 to 6 days; anything further away gets its date.
  return days < -6 || days >= 7 ? formatInstant(time, "MMM d, hh:mm a") : formatRelative(there, Date.now());
}
