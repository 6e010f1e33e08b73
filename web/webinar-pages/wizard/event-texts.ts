import type { SyncField } from "../../../protocol/webinar/registration-page.ts";
import type { UserPreference } from "../../../protocol/user-record.ts";
import { formatInstant, formatPreferredTime } from "../../core/dates/format.ts";
import { zoneAbbreviation } from "../../events/create/event-times.ts";
import type { WebinarDraft } from "./webinar-draft.ts";

/** What people call the clocks of a zone, where its abbreviation wouldn't say it. */
const labels: Record<string, string> = {
  "Asia/Kathmandu": "NPT",
  "America/New_York": "ET",
  "America/Chicago": "CT",
  "America/Denver": "MT",
  "America/Los_Angeles": "PT",
};

/** "IST", "CET", "ET"; for zones without an abbreviation their city: "Dubai Time". */
export function zoneLabel(timeZone: string, instant: number) {
  const abbreviation = labels[timeZone] ?? zoneAbbreviation(instant, timeZone);
  if (!/[+-]|GMT/.test(abbreviation)) return abbreviation;
  return `${timeZone.split("/").at(-1)?.replaceAll("_", " ") ?? ""} Time`;
}

/** Day and hours as the page tells them: "Date: 21 May 2026   Time: 10:00 AM - 11:00 AM CET". */
export function dateTimeText(
  { startTime, endTime }: { startTime: number; endTime: number },
  preference: UserPreference,
) {
  const { timeZone } = preference;
  const [start, end] = [startTime, endTime].map((instant) => formatPreferredTime(instant, preference, timeZone));
  const day = formatInstant(startTime, "d MMMM yyyy", timeZone); // 05/06 is another day to others
  return `Date: ${day}   Time: ${start ?? ""} - ${end ?? ""} ${zoneLabel(timeZone, startTime)}`;
}

/** What the blocks of a page that follow the event say. */
export function eventTextsOf(webinar: WebinarDraft, preference: UserPreference): Record<SyncField, string> {
  return {
    eventName: webinar.name.trim() || "Webinar Title",
    eventDateTime: dateTimeText(webinar, preference),
    eventHost: `Hosted by: ${webinar.hostName || "Host Name"}`,
    eventDescription: webinar.description,
  };
}
