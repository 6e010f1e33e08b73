/*
 * Lets those who lead an event create, change, list and delete its saved polls, and delete its
 * votes by link. Each handler finds the event first, by its number or through the poll's id, and
 * checks the caller's rights on it before touching the store. Changes and deletions also pass
 * through `savedPoll`, which turns away the poll that is running. The placement account gets past
 * the rights check only for listing polls and placing them.
 */
import { placementOf } from "../../protocol/poll-record.ts";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { pollCalls } from "../../protocol/rest/poll-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { provedEmailOf } from "../accounts/accounts.ts";
import { ledEvent } from "../events/event-rights.ts";
import type { EventStore, StoredEvent } from "../events/event-store.ts";
import { Refusal } from "../refusal.ts";
import { panelists } from "../room/member.ts";
import type { RunningEvents } from "../room/room-platform.ts";
import type { LinkVotes } from "./link-votes.ts";
import type { PollStore } from "./poll-store.ts";
import type { RunningPolls } from "./running-polls.ts";

const mostPolls = 200;

interface PollParts {
  events: EventStore;
  polls: PollStore;
  runningPolls: RunningPolls;
  linkVotes: LinkVotes;
  runningEvents: RunningEvents;
}

/** Answers calls about saved polls, for the event's owner and whoever leads its polls now. */
export function pollHandlers({
  events,
  polls,
  runningPolls,
  linkVotes,
  runningEvents,
}: PollParts): RestHandlers<typeof pollCalls, UserRecord> {
  const led = (event: StoredEvent | null, caller: UserRecord) => ledEvent(event, caller, panelists, runningEvents);

  /** One account places polls, and may look at any event's. */
  const placed = (event: StoredEvent | null, caller: UserRecord) =>
    event && runningPolls.isPlacementAccount(provedEmailOf(caller)) ? event : led(event, caller);

  /** A saved poll that may be changed: people are voting on the one that runs. */
  const savedPoll = (id: unknown, caller: UserRecord) => {
    // A missing id becomes NaN, which matches no row, so it ends in the 404 below.
    const pollId = Number(id);
    const eventId = polls.eventOf(pollId);
    if (eventId === null) throw new Refusal("This poll was deleted", 404);
    const { eventNumber } = led(events.eventById(eventId), caller);
    // Only the running poll is locked. The event's other polls can be changed meanwhile.
    if (runningPolls.of(eventNumber)?.poll.pollId === pollId)
      throw new Refusal("This poll is running. End it first", 409, { code: "POLL_RUNNING" });
    return pollId;
  };

  return {
    // These three fields are kept out of the stored JSON, since `pollsOf` fills them in on
    // reading: the ids from the row and the event, the configuration from the event's placement.
    createPollDetail: ({ pollQuestionBank: { pollId: _, eventId, configuration: _placement, ...poll } }, caller) => {
      const event = led(events.eventByNumber(eventId ?? ""), caller);
      // The count comes before the insert, so the 200th poll is still taken and the 201st refused.
      if (polls.pollsOf(event).length >= mostPolls)
        throw new Refusal(`An event has room for ${String(mostPolls)} polls`);
      return { pollId: polls.add(event, poll) };
    },
    updatePollDetail: ({ pollQuestionBank: { pollId, eventId: _, configuration, ...poll } }, caller) => {
      const placement = placementOf(configuration);
      // Placement belongs to the event and not to the poll, so it is saved without `savedPoll` and
      // can change while the poll runs. A poll that isn't found stands as event 0 here.
      if (placement)
        runningPolls.place(placed(events.eventById(polls.eventOf(Number(pollId)) ?? 0), caller), placement);
      // A request that carries only a configuration stops short of this. Otherwise the placement
      // account would need to lead the event, and a running poll couldn't be moved.
      if (Object.keys(poll).length) polls.change(savedPoll(pollId, caller), poll);
      return {};
    },
    getPollDetail: ({ eventId }, caller) => ({
      pollQuestionBank: polls.pollsOf(placed(events.eventByNumber(eventId), caller)),
    }),
    deletePollDetail: ({ pollId: id }, caller) => {
      const pollId = savedPoll(id, caller);
      polls.delete(pollId);
      return { pollId };
    },
    getPollSettings: (_body, caller) => ({
      placementAccountEmail: runningPolls.isPlacementAccount(provedEmailOf(caller)) ? caller.email : "",
    }),
    deleteStandalonePollDetail: async ({ eventId }, caller) => {
      const event = led(events.eventByNumber(eventId), caller);
      // Passes when the voting is closed and also when no poll runs, as the comparison is then
      // with undefined. Deleting during the vote would let the same addresses vote again.
      if (runningPolls.of(event.eventNumber)?.isClosed === false) throw new Refusal("People are still voting", 409);
      await linkVotes.forget(event.eventId);
      return {};
    },
  };
}
