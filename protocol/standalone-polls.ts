import * as v from "valibot";
import { count } from "./texts.ts";
import { pollLetter, pollPlacement, pollQuestionBank } from "./poll-record.ts";

/** The most votes by link in one poll. */
export const mostLinkVotes = 1_000_000;

/** How many people chose an option by link, as nobody learns who. A platform may also tell each vote by itself. */
export const standaloneVote = v.object({
  voteOption: pollLetter,
  votes: v.optional(count(mostLinkVotes), 1),
});

/** What the pages of a room's poll outside the room are told over their socket. */
export const standalonePollData = v.object({
  ...v.partial(pollPlacement).entries,
  /** Absent while no poll runs. */
  pollQuestionBank: v.nullish(v.array(pollQuestionBank)),
  standalonePollResults: v.nullish(v.array(standaloneVote)),
  /** A new id each time that a poll is started. */
  pollRun: v.nullish(v.string()),
});
export interface StandalonePollData extends v.InferOutput<typeof standalonePollData> {}

export const standalonePollAnswer = v.object({ success: v.boolean(), pollData: v.nullish(standalonePollData) });

/** The name under which the platform pushes a type and its data. */
export const standalonePollNotification = "standalonePollNotification";
export const standalonePollDetailsChanged = "standalonePollDetailsChanged";
