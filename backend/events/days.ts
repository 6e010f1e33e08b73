import { TZDate } from "@date-fns/tz";
import { endOfDay as endOfDayOf } from "date-fns/endOfDay"; // the whole of it would take Node over a second
import { knownZone } from "../../protocol/time-zone.ts";

/** The last millisecond of the day that an instant lies in, where the user lives; this machine's own zone otherwise. */
export const endOfDay = (instant: number, timeZone?: string) =>
  endOfDayOf(timeZone ? new TZDate(instant, knownZone(timeZone)) : new Date(instant)).getTime();
