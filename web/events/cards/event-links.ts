import type { Params } from "@angular/router";
import { isOn } from "../../../protocol/enumerations.ts";
import { type EventRecord, isTeamEvent, passcodeInLinks } from "../../../protocol/event-record.ts";

export interface EventAddress {
  path: string;
  queryParams: Params;
}

/** The number with which an event is entered: a team's is entered through its tournament. */
function entryOf(event: EventRecord) {
  const { eventNumber = "", tournamentNumber } = event;
  const pwd = passcodeInLinks(event);
  const queryParams = pwd ? { pwd } : {};
  if (isTeamEvent(event) && tournamentNumber)
    return { number: tournamentNumber, queryParams: { ...queryParams, tid: eventNumber } };
  return { number: eventNumber, queryParams };
}

export function roomAddress(event: EventRecord): EventAddress {
  const { number, queryParams } = entryOf(event);
  return { path: `/room/${number}`, queryParams };
}

/** The link that others get: the join page, or a paid webinar's registration page. */
export function publicLink(base: string, event: EventRecord) {
  const { number, queryParams } = entryOf(event);
  const page = isOn(event.isPaid) && number === event.eventNumber ? "join-paid-event" : "home";
  const query = new URLSearchParams(queryParams).toString();
  return `${base}/${page}/${encodeURIComponent(number)}${query && "?"}${query}`;
}
