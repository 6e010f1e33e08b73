import { daysOf } from "../../../protocol/mailed-times.ts";
import type { SyncField } from "../../../protocol/webinar/registration-page.ts";
import type { UserPreference } from "../../../protocol/user-record.ts";
import { formatPreferredTime } from "../../core/dates/format.ts";
import { zoneLabel } from "../../events/create/event-times.ts";
import { hostText } from "../page-blocks/event-blocks.ts";
import type { WebinarDraft } from "./webinar-draft.ts";

/** Days and hours as the page shows them: "Date: 21 May 2026 Time: 10:00 AM - 11:00 AM CET". */
export function dateTimeText(times: { startTime: number; endTime: number }, preference: UserPreference) {
  const { startTime, endTime } = times;
  const { timeZone } = preference;
  const [start, end] = [startTime, endTime].map((instant) => formatPreferredTime(instant, preference, timeZone));
  const days = daysOf(times, timeZone, "en-GB", "long"); // 05/06 is another day to others
  return `Date: ${days}   Time: ${start ?? ""} - ${end ?? ""} ${zoneLabel(timeZone, startTime)}`;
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
