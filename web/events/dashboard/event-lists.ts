import { addDays } from "date-fns";
import { isOn } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { beginningOf, dayOf } from "../../core/dates/days.ts";
import { endOf, startOf } from "../cards/event-times.ts";

export interface EventLists {
  today: EventRecord[];
  upcoming: EventRecord[];
}

/** Whether an event takes place today, at least partly, and hasn't ended. */
export const isEventActiveToday = (event: EventRecord, now: number, dayStart: number, dayEnd: number) =>
  startOf(event) <= dayEnd && endOf(event) >= now && endOf(event) >= dayStart;

/** Events by their start, first the running and next ones. Those that have ended are in neither list. */
export function splitEvents(listed: EventRecord[], now: number): EventLists {
  const events = listed.toSorted((one, other) => startOf(one) - startOf(other));
  const today = dayOf(now);
  const dayStart = beginningOf(today);
  const dayEnd = beginningOf(addDays(today, 1)) - 1;
  return {
    today: events.filter((event) => isEventActiveToday(event, now, dayStart, dayEnd)),
    upcoming: events.filter((event) => startOf(event) > dayEnd),
  };
}

/** Whether it is another host's webinar for which the user has registered. It stands among their own events. */
export const isRegisteredWebinar = (event: EventRecord) => !!event.attendeeAccessCode && isOn(event.isWebinarMode);

export function mergeRegisteredWebinars(lists: EventLists, registered: EventRecord[], now: number): EventLists {
  const today = [...lists.today];
  const upcoming = [...lists.upcoming];
  const listed = new Set([...today, ...upcoming].map((event) => event.eventId));
  const ofNow = splitEvents(registered, now);
  for (const webinar of registered) {
    if (listed.has(webinar.eventId)) continue;
    if (ofNow.today.includes(webinar)) today.unshift(webinar);
    else if (ofNow.upcoming.includes(webinar)) {
      const later = upcoming.findIndex((event) => startOf(event) > startOf(webinar));
      upcoming.splice(later < 0 ? upcoming.length : later, 0, webinar);
    } else continue;
    listed.add(webinar.eventId);
  }
  return { today, upcoming };
}

/** The calendar's events with the access codes of the invitations, as they come without. */
export function mergeInvitationAccessCodes(events: EventRecord[], invitations: EventRecord[]): EventRecord[] {
  if (!invitations.length) return events;
  const codes = new Map(invitations.map((invitation) => [invitation.eventId, invitation.attendeeAccessCode]));
  return events.map((event) => {
    const attendeeAccessCode = codes.get(event.eventId);
    return event.attendeeAccessCode || !attendeeAccessCode ? event : { ...event, attendeeAccessCode };
  });
}
