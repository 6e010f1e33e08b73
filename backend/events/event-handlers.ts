/*
 * Creates, changes, reads and deletes events for their hosts, and lets people enter them. What a
 * page sends passes through `sentFields`, which drops the platform's fields, and `completed`,
 * which checks the whole event; only then is it stored in a transaction, together with taking a
 * number over from a former event. Work that has to wait, such as telling people or copying
 * pictures, follows after the transaction. All handlers share the stores in `EventParts`.
 */
import type { DatabaseSync } from "node:sqlite";
import { type eventCalls, noBanner } from "../../protocol/rest/event-calls.ts";
import { isPremiumWebinar, isTournament } from "../../protocol/event-record.ts";
import type { BodyOf, RestHandlers } from "../../protocol/rest/call.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { oneByOne } from "../brakes/in-parts.ts";
import { transaction } from "../database.ts";
import type { KeptPictures } from "../files/kept-pictures.ts";
import { contained } from "../listeners.ts";
import { Refusal } from "../refusal.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { TeamPlaces } from "../tournaments/team-places.ts";
import type { TournamentTeams } from "../tournaments/tournament-teams.ts";
import type { Checkouts } from "../payments/checkouts.ts";
import type { LinkVotes } from "../polls/link-votes.ts";
import type { PollStore } from "../polls/poll-store.ts";
import type { QuestionStore } from "../trivia/question-store.ts";
import { expectSeats } from "../webinar/registered-people.ts";
import type { Registrations } from "../webinar/registrations.ts";
import type { EventDesigns } from "../webinar/event-designs.ts";
import { completed, freshNumber, freshPasscode, newEvents, sentFields } from "./event-fields.ts";
import { formerEvent, giveUpNumber } from "./event-numbers.ts";
import { enterEvent, ownEvent, shownTo } from "./event-rights.ts";
import type { EventPeople } from "./event-people.ts";
import type { EventStore, StoredEvent } from "./event-store.ts";

/** An event as its host sees it: a premium webinar with how many tickets are taken. */
const withTickets = (event: StoredEvent, registrations: Registrations) =>
  isPremiumWebinar(event) ? { ...event, ticketsSold: registrations.seatsTaken(event.eventId) } : event;

/**
 * Thrown when the store's `create` or `update` returns no event. It is a function so that each
 * failure gets an error of its own.
 */
const numberTaken = () => new Refusal("This event id is already in use. Please try another.", 409);

export interface EventParts {
  database: DatabaseSync;
  events: EventStore;
  banners: KeptPictures;
  eventPeople: EventPeople;
  runningEvents: RunningEvents;
  attempts: Attempts;
  designs: EventDesigns;
  registrations: Registrations;
  checkouts: Checkouts;
  linkVotes: LinkVotes;
  teams: TournamentTeams;
  teamPlaces: TeamPlaces;
  questions: QuestionStore;
  polls: PollStore;
}

type DeletedParts = Pick<
  EventParts,
  "events" | "banners" | "eventPeople" | "runningEvents" | "registrations" | "linkVotes" | "teams"
>;

/**
 * Deletes an event with all that belongs to it, once nobody can pay for it any more. Those who were to come hear of it,
 * unless it has taken place. Answers with how many tickets were paid, or may be, for an event that won't take place.
 */
export async function deleteEvent(parts: DeletedParts, event: StoredEvent) {
  const { events, banners, eventPeople, runningEvents, registrations, linkVotes, teams } = parts;
  const { eventId } = event;
  // Read before anything is deleted, as the teams are needed for the check, the messages and their
  // own removal.
  const ofTeams = teams.eventsOf(eventId);
  runningEvents.end(event.eventNumber); // before its teams: players read that all of it has ended
  // One of them being over is enough. If a single team has finished its game, the whole tournament
  // counts as held: nobody is told that it is cancelled, and the answer is 0.
  const wasHeld = [event, ...ofTeams].some(({ eventNumber }) => runningEvents.isOver(eventNumber));
  // Has to be counted before `registrations.forget` below.
  const refunds = wasHeld ? 0 : registrations.paidOf(eventId);
  // People are told while the events are still stored; the deletions come after.
  if (!wasHeld) for (const one of [event, ...ofTeams]) await eventPeople.tellLast(one);
  for await (const team of oneByOne(ofTeams)) {
    runningEvents.end(team.eventNumber);
    events.delete(team.eventId);
  }
  await registrations.forget(eventId);
  await linkVotes.forget(eventId);
  runningEvents.end(event.eventNumber); // once more: somebody may have opened it again
  banners.delete(eventId);
  events.delete(eventId);
  return refunds;
}

type Change = BodyOf<typeof eventCalls.updateMyEventById>;

/** Stores a host's changes. People who have a code hear of them by `eventPeople.tellRest`. */
export function saveEvent(parts: EventParts, { event: sent }: Change, caller: UserRecord) {
  const { database, events, eventPeople, runningEvents, registrations, teams } = parts;
  const before = ownEvent(events.eventById(sent.eventId ?? 0), caller);
  const fields = sentFields(sent, before);
  // Compares the exact spelling, so a change from "mathclass" to "MathClass" counts as a new
  // number too.
  const isRenumbered = (fields.eventNumber ?? before.eventNumber) !== before.eventNumber;
  // Rooms are found by their event's number, so a new one would part a running event from its open
  // room.
  if (isRenumbered && runningEvents.isRunning(before.eventNumber))
    throw new Refusal("This event is running. Change its ID when it is over", 409);
  const former = isRenumbered ? formerEvent(parts, fields.eventNumber ?? "", caller) : null;
  // The former event's link passcode goes with its number. `completed` keeps it if it starts with
  // this event's passcode and a hyphen, and makes a new one otherwise. Without a former event
  // nothing is spread, and the event's own stays.
  const link = former && { linkPasscode: former.linkPasscode };
  // Editors leave this field out when somebody clears the list of a studio's actors.
  const actors = fields.isStudioMode ? { actorEmaillist: fields.actorEmaillist ?? null } : {};
  // An event that runs over has a later `endTime` than planned. A rename keeps `plannedEnd`, while
  // any other end sent by the host replaces the plan and clears it.
  const isSameEnd = (fields.endTime ?? before.endTime) === before.endTime;
  const end = { plannedEnd: isSameEnd ? before.plannedEnd : null };
  const changed = {
    ...completed(caller, { ...before, ...fields, ...actors, ...end, ...link }),
    eventId: before.eventId,
  };
  // Compares with the event as it was, and stands before the transaction, so a refusal here has
  // changed nothing.
  if (isPremiumWebinar(changed)) expectSeats(registrations, changed, before);
  return transaction(database, () => {
    // The number must be free before `update` takes it, hence the order. The ids are compared
    // because the former event may be the very one being saved, which must not lose its number to
    // itself.
    if (former && former.eventId !== before.eventId) giveUpNumber(parts, former);
    const event = events.update(changed);
    if (!event) throw numberTaken();
    eventPeople.tell(before, event);
    // A tournament's teams have events of their own, which follow its changes here, within the
    // same transaction. Their people are told from each team's own state before and after.
    if (isTournament(event)) for (const team of teams.follow(event)) eventPeople.tell(team.before, team.event);
    return { event };
  });
}

/** Runs once all else is stored, so that a refused save leaves the banner. */
export function dropBanner({ banners }: Pick<EventParts, "banners">, { event, editImg, imgFile }: Change) {
  // `editImg` without a file means that the picture was removed. With a file the banner stays, as
  // the upload replaces it.
  if (editImg && !imgFile) banners.delete(event.eventId ?? 0);
}

export function eventHandlers(parts: EventParts): RestHandlers<typeof eventCalls, UserRecord> {
  const { database, events, banners, eventPeople, runningEvents, attempts, designs, registrations, checkouts } = parts;
  const { questions, polls, teamPlaces } = parts;
  return {
    generateEventDetails: (_, { id }) => {
      let eventNumber = freshNumber();
      // Nothing is reserved here. If somebody else takes the number before this host saves,
      // `createMyEvent` refuses it with 409.
      while (events.isTaken(eventNumber, id)) eventNumber = freshNumber();
      return { eventNumber, eventPass: freshPasscode() };
    },
    // A number held by the caller's own event that is over is reported as free, since creating an
    // event takes it over. To anybody else it is still in use.
    verifyCustomEventId: ({ eventNumber }, caller) => ({
      exist: events.isTaken(eventNumber, caller.id) && !formerEvent(parts, eventNumber, caller),
    }),
    createMyEvent: async ({ event: sent }, caller, sender) => {
      attempts.expectFrom(sender, "new events", newEvents);
      const former = formerEvent(parts, sent.eventNumber ?? "", caller);
      const wanted = completed(caller, { ...sentFields(sent), linkPasscode: former?.linkPasscode });
      // There is no id before the event is stored, so 0 stands in for the check of seats.
      if (isPremiumWebinar(wanted)) expectSeats(registrations, { ...wanted, eventId: 0 });
      // The callback runs synchronously, so nothing in it may be awaited. That is why `copied` is
      // handed out and the pictures are copied afterwards.
      const { event, copied } = transaction(database, () => {
        if (former) giveUpNumber(parts, former);
        const event = events.create(wanted);
        if (!event) throw numberTaken();
        eventPeople.tell(null, event);
        // An event that is held again takes over the texts and designs of the earlier one.
        const source = sent.eventId === undefined ? null : events.eventById(sent.eventId);
        // Covers an event created from scratch, a source that is gone, and one of another host: in
        // each case the new event is made without copies, and no error is raised.
        if (source?.userId !== caller.id) return { event, copied: [] };
        polls.copy(source, event);
        return { event, copied: questions.copyWritten(source, event) };
      });
      await contained("Copying the pictures of questions", () => questions.media.copy(copied, event.eventId));
      return { event };
    },
    updateMyEventById: async (change, caller, sender) => {
      // Comes first because it throws when a change is refused; the banner, the messages and the
      // waiting teams are then left as they were.
      const saved = saveEvent(parts, change, caller);
      dropBanner(parts, change);
      await eventPeople.tellRest(saved.event);
      await teamPlaces.approveWaiting(saved.event, sender);
      return saved;
    },
    getMyEventsById: ({ eventId }, caller) => ({
      event: {
        ...withTickets(ownEvent(events.eventById(eventId), caller), registrations),
        ...designs.of(eventId),
        designsSavedBy: designs.savedBy(eventId),
      },
    }),
    getEventByEventNumber: ({ eventnumber }, caller) => ({
      event: withTickets(ownEvent(events.eventByNumber(eventnumber), caller), registrations),
    }),
    deleteMyEventById: async ({ eventId }, caller) => {
      const found = events.eventById(eventId);
      if (!found) return {}; // another window has deleted it
      ownEvent(found, caller);
      // The event is read again inside the callback, as it may have been deleted while the
      // checkouts were being closed. Then there is nothing left to delete, and the answer is 0.
      const refunds = await checkouts.closeAll({ userId: caller.id, eventId }, async () => {
        const event = events.eventById(eventId);
        return event ? deleteEvent(parts, event) : 0;
      });
      return { refunds };
    },
    deleteMyEventImageById: ({ eventId }, caller) => {
      const event = events.eventById(eventId);
      if (event) {
        ownEvent(event, caller);
        banners.delete(eventId);
      } // a deleted event took its banner along
      return {};
    },
    getImagePathByEventId: ({ eventId }) => ({ imagePath: banners.nameOf(eventId) ?? noBanner }),
    roomJoinVerify: (
      { eventnumber: eventNumber, eventpass: eventPass, accesscode: accessCode, place },
      caller,
      asker,
    ) => {
      const entry = { eventNumber, eventPass, accessCode, place, asker };
      // `enterEvent` decides whether the caller gets in, and `shownTo` then decides what they see
      // of the event. The stored record itself must not be returned, as it holds fields meant for
      // its host alone.
      const event = enterEvent({ events, registrations, runningEvents, attempts }, caller, entry);
      return { event: shownTo(caller, event) };
    },
  };
}
