/*
 * Answers the calls that list events: a user's own, those they are invited to, past ones, calendar
 * days, searches by name, and recordings that others may watch. A handler turns the request into a
 * query on the event store and then shapes the rows for whoever asks: invitations pass through
 * `shownTo`, recordings through `recordingOf`, and the home screen through `shownToStrangers`.
 * Nothing is kept here between calls; whether a started stream is over is asked of `runningEvents`
 * each time. Two handlers write, and both check first what the caller may do with the event.
 */
import type { RestHandlers } from "../../protocol/rest/call.ts";
import {
  type CalendarRange,
  type EventSearchHit,
  type eventListCalls,
  eventsOnPage,
  generalEventType,
} from "../../protocol/rest/event-list-calls.ts";
import { hasRecording, highlightLinkOf } from "../../protocol/recordings.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { provedEmailOf } from "../accounts/accounts.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { Refusal } from "../refusal.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { Registrations } from "../webinar/registrations.ts";
import { freshNumber, freshPasscode, newEvents } from "./event-fields.ts";
import { ownEvent, shownTo } from "./event-rights.ts";
import type { EventStore, StoredEvent } from "./event-store.ts";

const hours = 60 * 60 * 1000;

/** The days between two midnights, in the form that the lists take. */
const rangeOf = (type: CalendarRange, midnight: number, until = midnight + (type === "2day" ? 48 : 24) * hours) =>
  [midnight + 1, until - 1] as const;

/** Returns a page of a list, and whether more follows. */
function onPage<Event>(pageIndex: number, load: (page: { first: number; most: number }) => Event[]) {
  // One row more than a page is loaded, so `hasMore` needs no second query. If a page held 20,
  // index 2 would start at row 40 and ask for 21: a 21st row is cut off again and only proves that
  // there is a next page.
  const found = load({ first: pageIndex * eventsOnPage, most: eventsOnPage + 1 });
  return { events: found.slice(0, eventsOnPage), hasMore: found.length > eventsOnPage };
}

interface EventListParts {
  events: EventStore;
  attempts: Attempts;
  registrations: Registrations;
  runningEvents: RunningEvents;
}

export function eventListHandlers({
  events,
  attempts,
  registrations,
  runningEvents,
}: EventListParts): RestHandlers<typeof eventListCalls, UserRecord> {
  // Gathers everything by which an invitation can match a user. `codes` maps event ids to the
  // user's access codes, so its keys are also the events they have registered for.
  const invitedAs = (user: UserRecord) => {
    const email = provedEmailOf(user);
    const codes = registrations.codesOf(email);
    return { email, userId: user.id, codes, registeredFor: [...codes.keys()] };
  };
  // Adds the user's own access code to each event; null means that they hold none for it.
  const invitationsOf = (user: UserRecord, which: { from?: number; until?: number; name?: string }) => {
    const invited = invitedAs(user);
    return events.eventsInviting(invited, which).map((event) => ({
      ...shownTo(user, event),
      attendeeAccessCode: invited.codes.get(event.eventId) ?? null,
    }));
  };

  const pastWatchParties = (found: StoredEvent[], caller: UserRecord): EventSearchHit[] =>
    found.map((event) => ({
      event: recordingOf(event),
      typeOfEvent: event.userId === caller.id ? "Past Event" : "Public Event",
      status: event.recordingStatus,
      highlightlink: highlightLinkOf(event),
    }));

  /** The public streams of a kind, without those that their hosts have ended early. */
  const liveForEveryone = (type: string) => {
    // One reading of the clock serves the whole list. A stream whose start is still ahead stays
    // without a look at `runningEvents`; one that has started stays until it is over there.
    const now = Date.now();
    return events
      .liveForEveryone(type)
      .filter(({ startTime, eventNumber }) => startTime > now || !runningEvents.isOver(eventNumber));
  };

  /** The event whose recording the caller may see, or null. */
  const recordingFor = (caller: UserRecord, eventId: number) => {
    const event = events.eventById(eventId);
    // The host sees their recording whatever its status, anybody sees a public one, and a private
    // one needs an invitation to the address that the caller has proved. An unknown event, a
    // hidden one and one without a recording all end as null, so callers can't tell them apart.
    const isShown =
      event?.userId === caller.id ||
      event?.recordingStatus === "public" ||
      (event?.recordingStatus === "private" && events.isInvited(provedEmailOf(caller), eventId));
    return event && isShown && hasRecording(event) ? event : null;
  };

  return {
    getOnlyMyEvents: ({ startTime: from, endTime: until = Number.MAX_SAFE_INTEGER, pageIndex }, caller) =>
      onPage(pageIndex, (page) => events.eventsOf(caller.id, { from, until, ...page })),
    getMyEvents: ({ pageIndex }, caller) =>
      onPage(pageIndex, (page) => events.eventsOf(caller.id, { from: Date.now(), ...page })),
    // The caller sets the page size here, and no `hasMore` is returned: size 10 and index 3 give
    // rows 30 to 39.
    getMyViewAllEvents: ({ pageSize: most, pageIndex, startTime: from }, caller) => ({
      events: events.eventsOf(caller.id, { from, first: most * pageIndex, most }),
    }),
    getInvitationEvents: (_, caller) => ({ events: invitationsOf(caller, { from: Date.now() }) }),
    getPastEvents: ({ pageIndex }, caller) =>
      onPage(pageIndex, (page) =>
        events.pastEventsOf(caller.id, page).map((event) => ({ event, status: event.recordingStatus ?? null })),
      ),
    getCalendarDots: ({ data: { startTime, endTime } }, caller) => {
      const dots: Record<string, { myE: boolean; invE: boolean }> = {};
      // Own events must come first, because this loop overwrites a dot while the next one merges
      // into it. A start that is in both lists ends as `myE: true, invE: true`; one found only
      // among invitations gets `myE: false`.
      for (const start of events.startsOf(caller.id, startTime, endTime)) dots[start] = { myE: true, invE: false };
      for (const start of events.startsInviting(invitedAs(caller), startTime, endTime))
        dots[start] = { myE: dots[start]?.myE ?? false, invE: true };
      return { data: dots };
    },
    getCustomCalendarEvents: ({ data: { type, customVal, until } }, caller) => {
      // Without `until`, a "2day" range covers 48 hours and any other type 24. Both ends lie a
      // millisecond inside: midnight 0 gives 1 to 86,399,999.
      const [from, last] = rangeOf(type, customVal, until);
      // At most 500 own events are shown; the invitations below are given no such limit.
      const own = events.eventsOf(caller.id, { from, until: last, first: 0, most: 500 });
      return {
        events: [
          ...own.map((event) => ({ ...event, isOwnEvent: 1 as const })),
          ...invitationsOf(caller, { from, until: last }).map((event) => ({ ...event, isOwnEvent: 0 as const })),
        ].sort((one, other) => (one.startTime ?? 0) - (other.startTime ?? 0)),
      };
    },
    getEventsByName: ({ name, until }, caller) => {
      const now = Date.now();
      const midnight = until ?? now + 24 * hours; // older desktop apps don't say when their day ends
      // The end is tested before the start, so an event that began yesterday and still runs counts
      // as today's, and one that ended an hour ago is past although it began today.
      const typeOf = ({ startTime, endTime }: StoredEvent): EventSearchHit["typeOfEvent"] =>
        endTime < now ? "Past Event" : startTime < midnight ? "Today's Event" : "Upcoming Event";
      const own = events.eventsNamed(caller.id, name).map((event) => ({
        event,
        typeOfEvent: typeOf(event),
        status: event.recordingStatus,
      }));
      const isPast = ({ typeOfEvent }: (typeof own)[number]) => typeOfEvent === "Past Event";
      return {
        events: [
          ...own.filter((hit) => !isPast(hit)),
          ...own.filter(isPast).reverse(), // the latest first, as in `getPastEvents`
          ...invitationsOf(caller, { from: now, name }).map((event) => ({
            event,
            typeOfEvent: "Invitation" as const,
          })),
        ],
      };
    },
    getAllWatchPartyPastEvent: ({ text }, caller) => {
      // The caller's own past events are found by their name already.
      const shown = events.eventsWithPublicRecording({ name: text }).filter((event) => event.userId !== caller.id);
      return { events: pastWatchParties(shown, caller) };
    },
    // The last `map` must follow both lists: it replaces the "Past Event" that `pastWatchParties`
    // gives to the caller's own recordings. Live streams are shown as to nobody in particular,
    // even to their host.
    getPublicWatchParty: ({ type }, caller) => ({
      events: [
        ...liveForEveryone(type).map((event) => ({ event: shownTo(null, event) })),
        ...pastWatchParties(events.eventsWithPublicRecording({ linkType: type }), caller),
      ].map((hit) => ({ ...hit, typeOfEvent: "Public Event" as const })),
    }),
    getHomeScreenPastGames: ({ type, eventavailable }) => {
      const now = Date.now();
      // Compares two booleans: "future" keeps streams that start after now, and any other value
      // keeps those that have started.
      const isWanted = ({ startTime }: StoredEvent) => startTime > now === (eventavailable === "future");
      const hits = eventavailable
        ? liveForEveryone(generalEventType)
            .filter(isWanted)
            .map((event) => ({ event: { ...shownToStrangers(event), ...entryOf(event) } }))
        : events
            .eventsWithPublicRecording({ linkType: "cricket" })
            .map((event) => ({ event: shownToStrangers(event), highlightlink: highlightLinkOf(event) }));
      // Each of the two lists has a single type that it answers to. Any other type gets an empty
      // list, not a refusal.
      const isKnown = type === (eventavailable ? generalEventType : "cricket");
      return { events: isKnown ? hits.map((hit) => ({ ...hit, typeOfEvent: "Public Event" as const })) : [] };
    },
    pastEventPrivacyUpate: ({ data: { eventId, iswatchpartypublic, status } }, caller) => {
      // Called for its check alone, so it has to stand before the write.
      ownEvent(events.eventById(eventId), caller);
      // Switching the recording off passes null whatever `status` says; switching it on without a
      // status makes it private, not public.
      events.showRecording(eventId, iswatchpartypublic ? (status ?? "private") : null);
      return {};
    },
    playHighlightWatchParty: ({ eventId, linkType }, caller, sender) => {
      const past = recordingFor(caller, eventId);
      if (!past) throw new Refusal("This recording is not shown to you", 404);
      // Counted only after the recording is found, so a refused request uses up none of the
      // sender's allowance for new events.
      attempts.expectFrom(sender, "new events", newEvents);
      // Watching together makes a new event that belongs to the caller, with its own number and
      // passcode, and leaves the past one as it is. The recording serves as both `partyLink` and
      // `vodLink`, and the event is planned for two hours from now.
      const event = events.create({
        eventNumber: freshNumber(),
        eventPass: freshPasscode(),
        enablePassword: 1,
        userId: caller.id,
        eventName: past.eventName,
        layout: past.layout,
        startTime: Date.now(),
        endTime: Date.now() + 2 * hours,
        isWatchPartyMode: 1,
        linkType: linkType ?? past.linkType,
        partyLink: past.vodLink,
        vodLink: past.vodLink,
      });
      // A repeated call draws a fresh number and passcode, so trying again can succeed.
      if (!event) throw new Refusal("Try again", 409);
      return { event };
    },
    resolveHighlightLink: ({ highlightKey }, caller) => {
      // The key is the event's id as text. Unlike `playHighlightWatchParty`, this answers with an
      // empty list when the recording isn't shown to the caller.
      const event = recordingFor(caller, Number(highlightKey));
      return { data: event ? [recordingOf(event)] : [] };
    },
    // Nothing here counts viewers.
    playWatchParty: () => ({}),
    stopWatchParty: () => ({}),
  };
}

/** What people without an account see of an event: no names. */
function shownToStrangers({ eventId, eventName, startTime, endTime, layout, linkType }: StoredEvent) {
  return { eventId, eventName, startTime, endTime, layout, linkType, isWatchPartyMode: 1 as const };
}

/** What opens an event that anybody may watch. */
const entryOf = ({ eventNumber, eventPass, linkPasscode, enablePassword }: StoredEvent) => ({
  eventNumber,
  eventPass,
  linkPasscode,
  enablePassword,
});

/** What others see of an event whose recording is public, with nothing that leads into its room. */
function recordingOf(event: StoredEvent) {
  // Fields are picked by name, so one that is added to `StoredEvent` stays hidden until it is
  // listed here. The same holds for `shownToStrangers`, which also leaves out the host's name and
  // the recording's link.
  const { eventId, eventName, hostName, startTime, endTime, layout, linkType, vodLink } = event;
  return { eventId, eventName, hostName, startTime, endTime, layout, linkType, vodLink, isWatchPartyMode: 1 as const };
}
