import type { EventClientInfo } from "../../../protocol/event-record.ts";
import { formatInstant } from "../../core/dates/format.ts";

export const minute = 60 * 1000;
export const hour = 60 * minute;

export interface EventTimes {
  /** Milliseconds since the epoch. */
  startTime: number;
  endTime: number;
}

/** Whether the event runs. Its start has passed then, but its end must still lie ahead. */
export const isLive = ({ startTime, endTime }: EventTimes, now: number) => startTime <= now && now <= endTime;

/** What is wrong with an event's times, in words for the host; or null. */
export function reasonAgainst({ startTime, endTime }: EventTimes, now: number, live: boolean) {
  // A new event starts in the minute in which its form was opened.
  if (!live && startTime < now - 2 * minute) return "Event cannot be created in past time.";
  if (endTime <= startTime) return "The event must end after it starts.";
  if (live && endTime <= now) return "A running event can't end in the past.";
  return null;
}

/**
 * When clocks are set back, they show one hour twice. Of two such times this is the second if the first would lie
 * before `limit`.
 */
export function secondIfBefore(instant: number, limit: number, timeZone: string) {
  const again = instant + hour;
  const showsTheSame = formatInstant(instant, "HH:mm", timeZone) === formatInstant(again, "HH:mm", timeZone);
  return instant < limit && showsTheSame ? again : instant;
}

export const clientInfoOf = ({ startTime, endTime }: EventTimes, timeZone: string): EventClientInfo => ({
  clientDate: formatInstant(startTime, "dd MMMM yyyy, EEEE", timeZone),
  clientStartTime: formatInstant(startTime, "hh:mm a", timeZone),
  clientEndTime: `${formatInstant(endTime, "hh:mm a '(UTC' xxx')'", timeZone)} ${zoneAbbreviation(endTime, timeZone)}`,
  timeZone,
});

/** Such as "IST", "CET" or "EDT", each known only in its region's languages. Otherwise an offset. */
function zoneAbbreviation(instant: number, timeZone: string) {
  const names = ["en-US", "en-GB", "en-IN", "en-AU", "en-ZA"].map(
    (language) =>
      new Intl.DateTimeFormat(language, { timeZone, timeZoneName: "short" })
        .formatToParts(instant)
        .find((part) => part.type === "timeZoneName")?.value ?? "",
  );
  return names.find((name) => /^[A-Z]+$/.test(name)) ?? names[0] ?? "";
}

/** Names for zones that are better known than their abbreviations. */
const labels: Record<string, string> = {
  "Asia/Kathmandu": "NPT",
  "America/New_York": "ET",
  "America/Chicago": "CT",
  "America/Denver": "MT",
  "America/Los_Angeles": "PT",
};

/** The name of a zone: "IST", "CET", "ET", or by its city: "Dubai Time". */
export function zoneLabel(timeZone: string, instant: number) {
  const abbreviation = labels[timeZone] ?? zoneAbbreviation(instant, timeZone);
  if (!/[+-]|GMT/.test(abbreviation)) return abbreviation;
  return `${timeZone.split("/").at(-1)?.replaceAll("_", " ") ?? ""} Time`;
}
