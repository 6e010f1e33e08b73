import * as v from "valibot";
import { pollLetter, pollPlacement, pollQuestionBank, writtenPoll } from "../poll-record.ts";
import { shortText } from "../texts.ts";
import { request, requestUpTo } from "./message.ts";
import { shortId } from "./peer-record.ts";

/** The chosen letters, by the voters' peer ids, each with "+" and a name. Who may not know them gets "1+", "2+" and so on. */
export const pollResults = v.record(v.string(), pollLetter);
export type PollResults = v.InferOutput<typeof pollResults>;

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
    pollDetailResultsChanged: v.object({ PollDetailResults: v.nullish(pollResults) }),
    stopPoll: v.object({ pollValue: v.boolean() }),
    sendPollConfigurationChanged: v.object({ response: pollPlacement }),
  },
  snapshot: {
    pollData: v.object({
      pollQuestionBank: running(pollQuestionBank),
      PollDetailResults: v.nullish(pollResults),
      /** Voting is closed. */
      pollValue: v.nullish(v.boolean()),
      /** What I voted for. */
      answer: v.nullish(v.union([pollLetter, v.literal("")])),
    }),
  },
};
