/*
 * Turns each poll operation into one REST request: a method picks a call description from
 * `pollCalls` or `linkVoteCalls` and hands it, with its body, to the inherited `call`. Making a
 * poll through the form takes two requests in a fixed order, since the second needs the id that
 * the first returns. The class holds no polls itself, so callers keep what they get.
 */
import { Service } from "@angular/core";
import type { PollQuestionBank } from "../../protocol/poll-record.ts";
import type { BodyOf } from "../../protocol/rest/call.ts";
import { linkVoteCalls, pollCalls } from "../../protocol/rest/poll-calls.ts";
import { Making } from "../core/rest/making.ts";
import { Remote } from "../core/rest/remote.ts";

/** Calls about saved polls. */
@Service()
export class PollRemote extends Remote {
  createNewPoll = (pollQuestionBank: PollQuestionBank) => this.call(pollCalls.createPollDetail, { pollQuestionBank });

  /** Makes one new poll, for the form that writes it. */
  newPoll = () =>
    new Making(this.createNewPoll, async (made, poll: PollQuestionBank) => {
      // `pollId` comes after the spread so that the id just made replaces whatever id `poll`
      // carried.
      await this.updatePollDetail({ ...poll, pollId: made.pollId });
      return made;
    });

  updatePollDetail = (pollQuestionBank: PollQuestionBank) =>
    this.call(pollCalls.updatePollDetail, { pollQuestionBank });

  getPollDetail = (eventId: string) => this.call(pollCalls.getPollDetail, { eventId });

  deletePollDetail = (eventId: string, pollId: PollQuestionBank["pollId"]) =>
    this.call(pollCalls.deletePollDetail, { eventId, pollId });

  getPollSettings = () => this.call(pollCalls.getPollSettings, {});

  createStandalonePollVote = (vote: BodyOf<typeof linkVoteCalls.createStandalonePollVote>) =>
    this.call(linkVoteCalls.createStandalonePollVote, vote);

  getStandalonePollResultsVote = (eventId: string) =>
    this.call(linkVoteCalls.getStandalonePollResultsVote, { eventId });

  deleteStandalonePollDetail = (eventId: string) => this.call(pollCalls.deleteStandalonePollDetail, { eventId });
}
