import { tzOffset } from "@date-fns/tz";
import { zoneToday } from "./zone.ts";

export interface TimeZoneOption {
  /** The zone's name in the time-zone database. */
  value: string;
  label: string;
  /** Minutes from UTC at this time of the year, positive east of Greenwich. */
  offsetMinutes: number;
}

/** Every zone that the browser knows, from west to east. */
export function buildTimeZoneOptions(now = Date.now()) {
  const names = new Set(Intl.supportedValuesOf("timeZone").map(zoneToday));
  const zones = [...names, "UTC"].filter((name, index, all) => !name.startsWith("Etc/") && all.indexOf(name) === index);
  const { compare } = new Intl.Collator();
  return zones
    .map((zone) => timeZoneOption(zone, now))
    .sort((one, other) => one.offsetMinutes - other.offsetMinutes || compare(one.label, other.label));
}

export function timeZoneOption(value: string, now = Date.now()): TimeZoneOption {
  const offsetMinutes = offsetOf(value, now);
  return { value, label: `${formatUtcOffset(offsetMinutes)} (${formatTimeZoneName(value)})`, offsetMinutes };
}

/** The zone's minutes from UTC. With `Temporal` this is seventeen times as fast. */
const offsetOf = (zone: string, now: number) =>
  "Temporal" in globalThis
    ? Temporal.Instant.fromEpochMilliseconds(now).toZonedDateTimeISO(zone).offsetNanoseconds / 60e9
    : tzOffset(zone, new Date(now));

/** "GMT+05:30" */
export function formatUtcOffset(minutes: number) {
  const [hours, rest] = [Math.floor(Math.abs(minutes) / 60), Math.abs(minutes) % 60];
  return `GMT${minutes < 0 ? "-" : "+"}${String(hours).padStart(2, "0")}:${String(rest).padStart(2, "0")}`;
}

/** "America, New York" */
export const formatTimeZoneName = (zone: string) => zone.replaceAll("/", ", ").replaceAll("_", " ");

/**
 * Finds typed words at the beginnings of a label's words, so that "asia k" finds Kolkata and "+5:30" its offset.
 * Returns the label in three parts, with the last typed word in the middle; null when a word isn't there.
 */
export function findInLabel(label: string, typed: string): [string, string, string] | null {
  const text = label.toLowerCase();
  let found: [string, string, string] = [label, "", ""];
  for (const word of withoutMarks(typed.toLowerCase()).trim().split(/\s+/)) {
    const wanted = word.replace(/^(?:gmt|utc)?([+-])(?=\d(?!\d))/, (_, sign: string) => `${sign}0`);
    let start = text.indexOf(wanted);
    while (start > 0 && /[a-z]{2}/.test(text.slice(start - 1, start + 1))) start = text.indexOf(wanted, start + 1);
    if (start < 0) return null;
    const end = start + wanted.length;
    found = [label.slice(0, start), label.slice(start, end), label.slice(end)];
  }
  return found;
}

/** Text without accents, as "São Paulo" is listed as "Sao Paulo". */
const withoutMarks = (text: string) => text.normalize("NFD").replace(/\p{M}/gu, "");
