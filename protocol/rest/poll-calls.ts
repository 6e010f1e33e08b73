import * as v from "valibot";
import { pollQuestionBank, writtenPoll } from "../poll-record.ts";
import { signedIn } from "./call.ts";

/** The event's number. */
const eventId = v.string();
const { pollId } = pollQuestionBank.entries;

/** The saved polls of an event, for its owner and for who leads its polls now. */
export const pollCalls = {
  createPollDetail: signedIn("POST /poll/createPollDetail", { pollQuestionBank: writtenPoll }, { pollId }),
  /** Fields that are left out stay. */
  updatePollDetail: signedIn("POST /poll/updatePollDetail", {
    pollQuestionBank: v.object({ ...v.partial(writtenPoll).entries, pollId }),
  }),
  /** The event's placement stands in the first poll's `configuration`. */
  getPollDetail: signedIn(
    "GET /poll/getPollDetail/:eventId",
    { eventId },
    { pollQuestionBank: v.nullish(v.array(pollQuestionBank)) },
  ),
  deletePollDetail: signedIn("POST /poll/deletePollDetail", { eventId, pollId }),
};
