/*
 * Serves what surrounds an event's guests: people ask to be invited, the host answers and writes
 * to them, and later reads who came. Asking needs no account and is held back by a count of
 * attempts, while every other call goes through `ownEvent` first. An answer changes the reply and
 * the event's approved list together in one transaction. The logs all come from the room store's
 * occurrences and differ in whether visits are flattened into one list or kept under their
 * occurrence.
 */
import type { DatabaseSync } from "node:sqlite";
import { isOn } from "../../protocol/enumerations.ts";
import { addressesOf } from "../../protocol/event-record.ts";
import type { RestHandlers, Sender } from "../../protocol/rest/call.ts";
import type { eventPeopleCalls } from "../../protocol/rest/event-people-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { transaction } from "../database.ts";
import { Refusal } from "../refusal.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { RoomStore } from "../room/room-store.ts";
import { expectToCome, ownEvent } from "./event-rights.ts";
import type { EventStore } from "./event-store.ts";
import type { Invitations } from "./invitations.ts";
import { occurrenceLog, participantLog } from "./participation.ts";
import type { RsvpStore } from "./rsvp-store.ts";

/** A whole hall may ask at once. Each request first looks at the event. */
const mostRequests = { person: 100, network: 6000, within: 10 * 60_000 };

interface EventPeopleParts {
  /**
   * Has to be the database that the stores below write to, or the transaction in `answering`
   * wouldn't cover their changes.
   */
  database: DatabaseSync;
  events: EventStore;
  rsvps: RsvpStore;
  invitations: Invitations;
  runningEvents: RunningEvents;
  roomStore: RoomStore;
  attempts: Attempts;
}

export function eventPeopleHandlers({
  database,
  events,
  rsvps,
  invitations,
  runningEvents,
  roomStore,
  attempts,
}: EventPeopleParts): RestHandlers<typeof eventPeopleCalls, UserRecord> {
  const ownById = (eventId: number, caller: UserRecord) => ownEvent(events.eventById(eventId), caller);
  const ownByNumber = (eventNumber: string, caller: UserRecord) => ownEvent(events.eventByNumber(eventNumber), caller);
  const repliesTo = (eventId: number) => ({ rsvpData: rsvps.repliesOf(eventId) });
  // Makes the handler for one answer; null takes an earlier answer back.
  const answering =
    (answer: "accepted" | "rejected" | null) =>
    ({ eventId, email: sent }: { eventId: number; email: string }, caller: UserRecord) => {
      const event = ownById(eventId, caller);
      const email = sent.toLowerCase();
      // The reply, the count of invitations and the approved list change together: if `count`
      // refuses, the answer isn't kept either.
      return transaction(database, () => {
        const hasAsked = rsvps.answer(eventId, email, answer);
        // A set keeps an address from being listed twice when it is accepted again. With "ann,bo"
        // approved, rejecting bo leaves "ann", and accepting him later gives "ann,bo".
        const accepted = new Set(addressesOf(event.approvedUserList));
        // Accepting an address that never asked approves nobody: it falls to the `else` below,
        // which takes the address off the list.
        const isAccepted = hasAsked && answer === "accepted";
        if (isAccepted) invitations.count(event, [email]); // anybody may have asked in their name
        if (isAccepted) accepted.add(email);
        else accepted.delete(email);
        events.update({ ...event, approvedUserList: [...accepted].join(",") });
        return repliesTo(eventId);
      });
    };
  const visitsOf = (eventId: number, from?: number, until?: number) =>
    roomStore.occurrencesOf(eventId, from, until).flatMap(({ visits }) => visits.map(participantLog));

  const requestedEvent = (eventNumber: string, sender: Sender) => {
    const event = events.eventByNumber(eventNumber);
    // Counted before the event is judged, so failed requests cost as much as good ones. Numbers
    // without an event share one key, so trying many of them uses up one allowance. Looking at an
    // event and then asking to join counts twice.
    attempts.expectFrom(sender, `requests to join ${event?.eventNumber ?? "no event"}`, mostRequests);
    // An unknown number and an event that isn't private get the same answer, so it doesn't tell
    // which numbers exist.
    if (!event || !isOn(event.isMakeitPrivate)) throw new Refusal("This event takes no requests", 404);
    expectToCome(event, runningEvents);
    return event;
  };

  return {
    getRequestedEvent: ({ eventNumber }, _, sender) => {
      const { eventName, hostName, startTime } = requestedEvent(eventNumber, sender);
      return { eventName: eventName ?? "", hostName: hostName ?? "", startTime: startTime ?? null };
    },
    askForInvitation: ({ eventNumber, ...person }, _, sender) => {
      const event = requestedEvent(eventNumber, sender);
      if (!rsvps.ask(event.eventId, person, attempts.payerOf(sender)))
        throw new Refusal("This event takes no more requests", 409);
      return {};
    },
    // `eventId` holds the event's number in this call, but its id in the three below.
    getWatchPartyRsvpReplies: ({ eventId }, caller) => repliesTo(ownByNumber(eventId, caller).eventId),
    acceptWatchPartyRsvpReply: answering("accepted"),
    rejectWatchPartyRsvpReply: answering("rejected"),
    cancelWatchPartyRsvpReply: answering(null),
    sendEmailToRsvpReply: ({ eventId, emailsData }, caller) => {
      const event = ownById(eventId, caller);
      const wanted = new Set(emailsData.map(({ id }) => id.toLowerCase()));
      const { rsvpData } = repliesTo(eventId);
      // The `id` of each entry is an address. Only those found among the event's replies are
      // written to, so the host can't reach anybody else this way.
      const addresses = rsvpData.flatMap(({ email }) => (wanted.has(email) ? email : []));
      invitations.send(event, addresses);
      return {};
    },
    getEventLog: ({ eventid }, caller) => {
      const event = ownByNumber(eventid, caller);
      return { data: roomStore.occurrencesOf(event.eventId).map((occurrence) => occurrenceLog(event, occurrence)) };
    },
    getPeerLog: ({ eventid, joindatetime, enddatetime }, caller) => ({
      data: visitsOf(ownByNumber(eventid, caller).eventId, joindatetime, enddatetime),
    }),
    getPastEventTableLog: ({ eventid, joindatetime, enddatetime }, caller) => ({
      event: visitsOf(ownById(eventid, caller).eventId, joindatetime, enddatetime),
    }),
    findOccurrenceParticipants: ({ peername, eventid, joindatetime, enddatetime }, caller) => {
      const name = peername.trim().toLowerCase();
      const visits = visitsOf(ownById(eventid, caller).eventId, joindatetime, enddatetime);
      // Part of a name is enough: " Bo " finds "Bob". An empty search finds every visit in the
      // range.
      return { event: visits.filter(({ peerName }) => peerName.toLowerCase().includes(name)) };
    },
    getViewPastEventTableLog: ({ eventid }, caller) => ({ event: visitsOf(ownByNumber(eventid, caller).eventId) }),
    getParticipantExportLogs: ({ eventid }, caller) => {
      const event = ownById(eventid, caller);
      // Visits stay under their occurrence here, where `visitsOf` would merge an event's
      // occurrences into one list.
      return {
        data: roomStore.occurrencesOf(eventid).map((occurrence) => ({
          ...occurrenceLog(event, occurrence),
          peerLogs: occurrence.visits.map(participantLog),
        })),
      };
    },
  };
}
