import * as v from "valibot";
import { type PollLetter, pollLetter, pollPlacement, pollQuestionBank, writtenPoll } from "../poll-record.ts";
import { shortText } from "../texts.ts";
import { request, requestUpTo } from "./message.ts";
import { shortId } from "./peer-record.ts";

/** The chosen letters by voter: the peer id, "+" and a name, or "1+", "2+" and so on where nobody may know them. */
export const pollResults = v.record(v.string(), pollLetter);
export type PollResults = v.InferOutput<typeof pollResults>;

/** The number of votes for each letter, for people who may not know the voters. */
const voteCounts = v.record(pollLetter, v.number());
export type VoteCounts = v.InferOutput<typeof voteCounts>;

/** Either the votes with their voters, or only their numbers. */
const results = v.object({ PollDetailResults: v.nullish(pollResults), voteCounts: v.optional(voteCounts) });

/** Results as pages keep them, with numbers in place of unknown voters. */
export function resultsIn({ PollDetailResults, voteCounts = {} }: v.InferOutput<typeof results> = {}): PollResults {
  const letters = Object.entries(voteCounts).flatMap(([letter, count]) =>
    Array.from({ length: count }, () => letter as PollLetter),
  );
  return PollDetailResults ?? Object.fromEntries(letters.map((letter, index) => [`${String(index + 1)}+`, letter]));
}

/** The running poll as the only one in its list, or null. */
const running = <Poll extends v.GenericSchema>(poll: Poll) => v.nullish(v.pipe(v.array(poll), v.maxLength(1)), null);

export const polls = {
  requests: {
    /** Starts a poll for the whole room, or ends the running one if it is null. */
    startPoll: requestUpTo({ letters: 10_000 })(v.object({ pollquestionbank: running(writtenPoll) })),
    /** Closes the voting, or opens it again. The last results arrive before the answer. */
    stopPoll: request(v.object({ peerId: shortId, stopStatus: v.boolean() })),
    /** Votes. A second vote replaces the first. */
    pollDetails: request(
      v.object({
        peerId: shortId,
        peerName: shortText(200),
        answer: pollLetter,
        /** The id of the poll that I see. */
        pollId: pollQuestionBank.entries.pollId,
      }),
    ),
    /** Places a poll outside the room. */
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
      /** Whether voting is closed. */
      pollValue: v.nullish(v.boolean()),
      /** My own vote. */
      answer: v.nullish(v.union([pollLetter, v.literal("")])),
      /** How the last poll ended, for people who lead polls. */
      ended: v.optional(v.object({ poll: pollQuestionBank, PollDetailResults: pollResults })),
    }),
  },
};
