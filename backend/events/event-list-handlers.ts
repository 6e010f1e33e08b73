import { isOn } from "../../protocol/enumerations.ts";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { CalendarRange, EventSearchHit, eventListCalls } from "../../protocol/rest/event-list-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Accounts } from "../accounts/accounts.ts";
import { Refusal } from "../refusal.ts";
import { endOfDay } from "./days.ts";
import { freshNumber, freshPasscode } from "./event-fields.ts";
import { addressOf, ownEvent, shownTo } from "./event-rights.ts";
import type { EventStore, StoredEvent } from "./event-store.ts";

const hours = 60 * 60 * 1000;

/** What happens on the days from one midnight up to another, and not just until or from there. */
const rangeOf = (type: CalendarRange, midnight: number, until = midnight + (type === "2day" ? 48 : 24) * hours) => [
  midnight + 1,
  until - 1,
];

export function eventListHandlers(
  events: EventStore,
  accounts: Accounts,
): RestHandlers<typeof eventListCalls, UserRecord> {
  const invitationsOf = (user: UserRecord, from?: number, until?: number) =>
    events.eventsInviting(addressOf(user), from, until).filter((event) => event.userId !== user.id);

  const pastWatchParties = (found: StoredEvent[], caller: UserRecord): EventSearchHit[] =>
    found
      .filter((event) => isOn(event.isWatchPartyMode) && event.vodLink && event.endTime < Date.now())
      .map((event) => ({
        event: recordingOf(event),
        typeOfEvent: event.userId === caller.id ? "Past Event" : "Public Event",
        status: event.recordingStatus,
        highlightlink: event.vodLink,
      }));

  return {
    getOnlyMyEvents: ({ startTime, endTime }, caller) => ({ events: events.eventsOf(caller.id, startTime, endTime) }),
    getMyEvents: (_, caller) => ({ events: events.eventsOf(caller.id, Date.now()) }),
    getMyViewAllEvents: ({ pageSize, pageIndex, startTime }, caller) => {
      const first = pageSize * pageIndex;
      return { events: events.eventsOf(caller.id, startTime).slice(first, first + pageSize) };
    },
    getInvitationEvents: (_, caller) => ({
      events: invitationsOf(caller, Date.now()).map((event) => shownTo(caller, event)),
    }),
    getPastEvents: (_, caller) => ({
      events: events
        .eventsOf(caller.id, 0, Date.now())
        .filter((event) => event.endTime < Date.now())
        .map((event) => ({ event, status: event.recordingStatus ?? null }))
        .reverse(),
    }),
    getCalendarDots: ({ data: { startTime, endTime } }, caller) => {
      const dots: Record<string, { myE: boolean; invE: boolean }> = {};
      const dotAt = (event: StoredEvent) =>
        (dots[Math.max(event.startTime, startTime)] ??= { myE: false, invE: false });
      for (const event of events.eventsOf(caller.id, startTime, endTime)) dotAt(event).myE = true;
      for (const event of invitationsOf(caller, startTime, endTime)) dotAt(event).invE = true;
      return { data: dots };
    },
    getCustomCalendarEvents: ({ data: { type, customVal, until } }, caller) => {
      const range = rangeOf(type, customVal, until);
      return {
        events: [
          ...events.eventsOf(caller.id, ...range).map((event) => ({ ...event, isOwnEvent: 1 as const })),
          ...invitationsOf(caller, ...range).map((event) => ({ ...shownTo(caller, event), isOwnEvent: 0 as const })),
        ].sort((one, other) => (one.startTime ?? 0) - (other.startTime ?? 0)),
      };
    },
    getEventsByName: ({ name }, caller) => {
      const now = Date.now();
      const tonight = endOfDay(now, accounts.preferencesOf(caller.id)?.timeZone);
      const typeOf = ({ startTime, endTime }: StoredEvent): EventSearchHit["typeOfEvent"] =>
        endTime < now ? "Past Event" : startTime <= tonight ? "Today's Event" : "Upcoming Event";
      return {
        events: [
          ...named(name, events.eventsOf(caller.id)).map((event) => ({
            event,
            typeOfEvent: typeOf(event),
            status: event.recordingStatus,
          })),
          ...named(name, invitationsOf(caller, now)).map((event) => ({
            event: shownTo(caller, event),
            typeOfEvent: "Invitation" as const,
          })),
        ].slice(0, 200),
      };
    },
    getAllWatchPartyPastEvent: ({ text }, caller) => {
      // The caller's own past events are found by their name already.
      const shown = events.eventsWithPublicRecording().filter((event) => event.userId !== caller.id);
      return { events: pastWatchParties(named(text, shown), caller) };
    },
    getPublicWatchParty: ({ type }, caller) => ({
      events: pastWatchParties(
        events.eventsWithPublicRecording().filter((event) => event.linkType === type),
        caller,
      ).map((hit) => ({ ...hit, typeOfEvent: "Public Event" })),
    }),
    pastEventPrivacyUpate: ({ data: { eventId, iswatchpartypublic, status } }, caller) => {
      ownEvent(events.eventById(eventId), caller);
      events.showRecording(eventId, iswatchpartypublic ? (status ?? "private") : null);
      return {};
    },
    playHighlightWatchParty: ({ eventId, linkType }, caller) => {
      const past = events.eventById(eventId);
      const mayWatch =
        past?.userId === caller.id ||
        past?.recordingStatus === "public" ||
        (past?.recordingStatus === "private" && events.isInvited(addressOf(caller), eventId));
      if (!past?.vodLink || !mayWatch) throw new Refusal("This recording is not shown to you", 404);
      const event = events.create({
        eventNumber: freshNumber(),
        eventPass: freshPasscode(),
        enablePassword: 1,
        userId: caller.id,
        hostName: `${caller.firstName} ${caller.lastName}`.trim(),
        hostEmail: caller.email,
        eventName: past.eventName,
        layout: past.layout,
        startTime: Date.now(),
        endTime: Date.now() + 2 * hours,
        isWatchPartyMode: 1,
        linkType: linkType ?? past.linkType,
        partyLink: past.vodLink,
        vodLink: past.vodLink,
      });
      if (!event) throw new Refusal("Try again", 409);
      return { event };
    },
  };
}

/** What strangers see of an event whose recording is public: nothing that leads into its room. */
function recordingOf(event: StoredEvent) {
  const { eventId, eventName, hostName, startTime, endTime, layout, linkType, vodLink } = event;
  return { eventId, eventName, hostName, startTime, endTime, layout, linkType, vodLink, isWatchPartyMode: 1 as const };
}

function named(text: string, events: StoredEvent[]) {
  const wanted = text.trim().toLowerCase();
  return events.filter((event) => event.eventName?.toLowerCase().includes(wanted));
}
