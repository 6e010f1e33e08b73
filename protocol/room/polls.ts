import * as v from "valibot";
import { type PollLetter, pollLetter, pollPlacement, pollQuestionBank, writtenPoll } from "../poll-record.ts";
import { shortText } from "../texts.ts";
import { request, requestUpTo } from "./message.ts";
import { shortId } from "./peer-record.ts";

/** The chosen letters, by the voters' peer ids, each with "+" and a name. Where they may not be known they are "1+", "2+" and so on. */
export const pollResults = v.record(v.string(), pollLetter);
export type PollResults = v.InferOutput<typeof pollResults>;

/** So many votes for each letter, for all who may not know the voters. */
const voteCounts = v.record(pollLetter, v.number());
export type VoteCounts = v.InferOutput<typeof voteCounts>;

/** Either the votes with their voters, or how many there are. */
const results = v.object({ PollDetailResults: v.nullish(pollResults), voteCounts: v.optional(voteCounts) });

/** As a page keeps them, with numbers where it doesn't know the voters. */
export function resultsIn({ PollDetailResults, voteCounts = {} }: v.InferOutput<typeof results> = {}): PollResults {
  const letters = Object.entries(voteCounts).flatMap(([letter, count]) =>
    Array.from({ length: count }, () => letter as PollLetter),
  );
  return PollDetailResults ?? Object.fromEntries(letters.map((letter, index) => [`${String(index + 1)}+`, letter]));
}

/** The running poll, alone in its list, or null. */
const running = <Poll extends v.GenericSchema>(poll: Poll) => v.nullish(v.pipe(v.array(poll), v.maxLength(1)), null);

export const polls = {
  requests: {
    /** Starts a poll for the whole room; with null the running one ends. */
    startPoll: requestUpTo({ letters: 10_000 })(v.object({ pollquestionbank: running(writtenPoll) })),
    /** Closes the voting, or opens it again. The last results arrive before the answer. */
    stopPoll: request(v.object({ peerId: shortId, stopStatus: v.boolean() })),
    /** My vote. A second one replaces the first. */
    pollDetails: request(
      v.object({
        peerId: shortId,
        peerName: shortText(200),
        answer: pollLetter,
        /** Of the poll that I see. */
        pollId: pollQuestionBank.entries.pollId,
      }),
    ),
    /** Where a poll is drawn outside the room. */
    sendPollConfiguration: requestUpTo({ times: 10 })(pollPlacement, pollPlacement),
  },
  notifications: {
    startPoll: v.object({ pollquestionbank: running(pollQuestionBank) }),
    pollDetailResultsChanged: results,
    stopPoll: v.object({ pollValue: v.boolean() }),
    sendPollConfigurationChanged: v.object({ response: pollPlacement }),
  },
  snapshot: {
    pollData: v.object({
      pollQuestionBank: running(pollQuestionBank),
      ...results.entries,
      /** Voting is closed. */
      pollValue: v.nullish(v.boolean()),
      /** What I voted for. */
      answer: v.nullish(v.union([pollLetter, v.literal("")])),
      /** How the last poll ended, for those who lead polls. */
      ended: v.optional(v.object({ poll: pollQuestionBank, PollDetailResults: pollResults })),
    }),
  },
};
