import { inject, Service } from "@angular/core";
import * as v from "valibot";
import { lettersOf, optionKey, type PollQuestionBank } from "../../protocol/poll-record.ts";
import { pollResults, type PollResults } from "../../protocol/room/polls.ts";
import { PollService } from "./poll-service.ts";

const kept = v.fallback(v.pipe(v.string(), v.parseJson(), v.record(v.string(), pollResults)), {});

/** What people voted in the ended polls of an event. It stays on this device. */
@Service()
export class ResultsCache {
  readonly #polls = inject(PollService);
  #key = "";
  #results: Record<string, PollResults> = {};

  /** The votes of the poll at this place of the list. */
  resultsOf(poll: PollQuestionBank, index = 0): PollResults {
    return this.#read()[keyOfVotes(poll, index)] ?? none;
  }

  /** Keeps the results of the running poll. */
  cacheActivePollResults() {
    const [poll] = this.#polls.hasActivePoll ? this.#polls.activePolls : [];
    if (!poll) return;
    this.#read()[keyOfVotes(poll, 0)] = this.#polls._pollData.pollDetailResults;
    try {
      localStorage.setItem(this.#key, JSON.stringify(this.#results));
    } catch (error) {
      console.error("Poll results are kept until the page is closed", error); // storage is full or forbidden
    }
  }

  #read() {
    const key = `vimo-poll-results-${this.#polls.pollEventId}`;
    if (key !== this.#key) {
      this.#key = key;
      this.#results = v.parse(kept, localStorage.getItem(key));
    }
    return this.#results;
  }
}

const none: PollResults = {};

/** Names a poll in lists; one without an id by its place. */
export const getPollKey = ({ pollId }: PollQuestionBank, index: number) =>
  pollId ? `poll-${String(pollId)}` : `index-${String(index)}`;

/** With another question or other options it is another vote. */
const keyOfVotes = (poll: PollQuestionBank, index: number) =>
  JSON.stringify([
    getPollKey(poll, index),
    poll.questionText,
    ...lettersOf(poll).map((letter) => poll[optionKey(letter)]),
  ]);
