import * as v from "valibot";
import { pollLetter, pollQuestionBank, writtenPoll } from "../poll-record.ts";
import { standaloneVote } from "../standalone-polls.ts";
import { emailAddress } from "../email-address.ts";
import { anyId, eventNumber, shortText } from "../texts.ts";
import { anyone, signedIn } from "./call.ts";

const eventId = eventNumber;
const { pollId } = pollQuestionBank.entries;

/** The saved polls of an event, for its owner and for whoever leads its polls now. */
export const pollCalls = {
  createPollDetail: signedIn(
    "POST /poll/createPollDetail",
    { pollQuestionBank: writtenPoll },
    { pollId },
    { once: true },
  ),
  /** Changes a poll. Fields that are left out stay. */
  updatePollDetail: signedIn("POST /poll/updatePollDetail", {
    pollQuestionBank: v.object({ ...v.partial(writtenPoll).entries, pollId }),
  }),
  /** The polls of an event. The first one's `configuration` says where they are placed. */
  getPollDetail: signedIn(
    "GET /poll/getPollDetail/:eventId",
    { eventId },
    { pollQuestionBank: v.nullish(v.array(pollQuestionBank)) },
  ),
  /** Deletes a poll, and answers with its id. Other platforms may have deleted all of the event's polls. */
  deletePollDetail: signedIn("POST /poll/deletePollDetail", { eventId, pollId }, { pollId }, { once: true }),
  /** The one account that may see the links of polls and place them, if this is it. */
  getPollSettings: signedIn("GET /poll/getPollSettings", {}, { placementAccountEmail: v.nullish(v.string()) }),
  /** Deletes the votes by link when the voting is over. */
  deleteStandalonePollDetail: signedIn("POST /poll/deleteStandalonePollDetail", { eventId }),
};

/** The running poll of an event for people with its link, who need no account. */
export const linkVoteCalls = {
  /** Whether this address has voted in the running poll. */
  getStandalonePollVote: anyone(
    "POST /poll/getStandalonePollVote",
    { eventId, email: emailAddress },
    { exist: v.boolean() },
  ),
  /**
   * A vote by link: one for an address. `voteValue` is the text of the option, `run` the `pollRun` that it was chosen
   * in.
   */
  createStandalonePollVote: anyone(
    "POST /poll/createStandalonePollVote",
    { eventId, email: emailAddress, voteOption: pollLetter, voteValue: shortText(200), run: v.optional(anyId) },
    {},
    { once: true },
  ),
  getStandalonePollResultsVote: anyone(
    "POST /poll/getStandalonePollResultsVote",
    { eventId },
    { standalonePollResults: v.nullish(v.array(standaloneVote)) },
  ),
};
