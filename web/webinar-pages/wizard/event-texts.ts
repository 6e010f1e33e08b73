import type { SyncField } from "../../../protocol/webinar/registration-page.ts";
import type { UserPreference } from "../../../protocol/user-record.ts";
import { formatInstant, formatPreferredTime } from "../../core/dates/format.ts";
import { zoneLabel } from "../../events/create/event-times.ts";
import { hostText } from "../page-blocks/event-blocks.ts";
import type { WebinarDraft } from "./webinar-draft.ts";

/** Day and hours as the page shows them: "Date: 21 May 2026 Time: 10:00 AM - 11:00 AM CET". */
export function dateTimeText(
  { startTime, endTime }: { startTime: number; endTime: number },
  preference: UserPreference,
) {
  const { timeZone } = preference;
  const [start, end] = [startTime, endTime].map((instant) => formatPreferredTime(instant, preference, timeZone));
  const day = formatInstant(startTime, "d MMMM yyyy", timeZone); // 05/06 is another day to others
  return `Date: ${day}   Time: ${start ?? ""} - ${end ?? ""} ${zoneLabel(timeZone, startTime)}`;
}

/** The texts of a page's blocks that follow the event. */
export function eventTextsOf(webinar: WebinarDraft, preference: UserPreference): Record<SyncField, string> {
  return {
    eventName: webinar.name.trim() || "Webinar Title",
    eventDateTime: dateTimeText(webinar, preference),
    eventHost: hostText(webinar.hostName),
    eventDescription: webinar.description,
  };
}
