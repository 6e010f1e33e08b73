/*
 * Checks and records votes that arrive over REST with an event's number and an email address, and
 * reads the results back. Every handler first turns the event's number into the running poll, so
 * votes and results hang on the id of that run rather than on the event. An accepted vote goes
 * into the database through `linkVotes`, and then the pages that show the poll are told.
 */
import { optionKey } from "../../protocol/poll-record.ts";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { linkVoteCalls } from "../../protocol/rest/poll-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { provedEmailOf } from "../accounts/accounts.ts";
import type { Attempts } from "../brakes/attempts.ts";
import type { EventStore } from "../events/event-store.ts";
import { Refusal } from "../refusal.ts";
import type { LinkVotes } from "./link-votes.ts";
import type { RunningPolls } from "./running-polls.ts";
import type { StandalonePolls } from "./standalone-polls.ts";

/** Votes on one question: a whole hall may vote over one network. */
const mostVotes = { person: 100, network: 3000, within: 24 * 60 * 60_000 };

interface LinkVoteParts {
  events: EventStore;
  runningPolls: RunningPolls;
  linkVotes: LinkVotes;
  standalonePolls: StandalonePolls;
  attempts: Attempts;
}

/** Answers calls about votes by link, for anybody who has the event's number. */
export function linkVoteHandlers({
  events,
  runningPolls,
  linkVotes,
  standalonePolls,
  attempts,
}: LinkVoteParts): RestHandlers<typeof linkVoteCalls, UserRecord> {
  // An unknown event number and an event without a running poll get the same refusal. A closed
  // poll still passes, as its results can be read until it ends.
  const pollOf = (eventId: string) => {
    const event = events.eventByNumber(eventId);
    const poll = event && runningPolls.of(event.eventNumber);
    if (!poll) throw new Refusal("This poll has ended", 410, { code: "POLL_ENDED" });
    return { event, ...poll };
  };

  const voterOf = (email: string, caller: UserRecord | null) => ({ email, isProved: provedEmailOf(caller) === email });

  return {
    getStandalonePollVote: ({ eventId, email }, caller) => ({
      exist: linkVotes.has(pollOf(eventId).run, voterOf(email, caller)),
    }),
    createStandalonePollVote: ({ eventId, email, voteOption, voteValue, run: votedIn }, caller, sender) => {
      const { event, poll, run, isClosed } = pollOf(eventId);
      if (isClosed) throw new Refusal("Voting is closed", 409, { code: "POLL_CLOSED" });
      // With option A "Yes", a vote for A with "Coffee" is refused. The empty value is refused
      // first, since it would equal an option left empty. A vote that names no run counts for the
      // present one.
      if (!voteValue || poll[optionKey(voteOption)] !== voteValue || (votedIn ?? run) !== run)
        throw new Refusal("The question has changed. Choose again", 409, { code: "NO_OPTION" });
      if (linkVotes.isFull(run)) throw new Refusal("This poll takes no more votes", 409);
      attempts.expectFrom(sender, `votes in ${run}`, mostVotes);
      const voter = voterOf(email, caller);
      // Nothing is written when this is false. Only an unproved voter gets the advice, because a
      // signed-in owner's vote replaces one that somebody else typed.
      if (!linkVotes.add(event.eventId, run, voter, voteOption)) {
        const advice = voter.isProved ? "" : " If it wasn't you, sign in with it and vote again";
        throw new Refusal(`You have already voted with this email.${advice}`, 409, { code: "ALREADY_VOTED" });
      }
      standalonePolls.tellSoon(event.eventNumber);
      return {};
    },
    getStandalonePollResultsVote: ({ eventId }) => ({
      standalonePollResults: linkVotes.resultsOf(pollOf(eventId).run),
    }),
  };
}
