import { inject, Service } from "@angular/core";
import * as v from "valibot";
import { lettersOf, optionKey, type PollQuestionBank } from "../../protocol/poll-record.ts";
import { pollResults, type PollResults } from "../../protocol/room/polls.ts";
import { votesOf } from "./poll-results.ts";
import { PollService } from "./poll-service.ts";

const prefix = "vimo-poll-results-";
/** The key for a list of all events with results, as these don't say how old they are. */
const orderKey = "vimo-polled-events";
const order = v.fallback(v.pipe(v.string(), v.parseJson(), v.array(v.string())), []);
/** Letters of all kept results, of the five million that a browser has room for. */
const mostLetters = 2_000_000;

/** The keys of kept results, the oldest first. Those that aren't in the list are older than it. */
function keptKeys() {
  const known = v.parse(order, localStorage.getItem(orderKey));
  const kept = Object.keys(localStorage).filter((key) => key.startsWith(prefix));
  return [...kept.filter((key) => !known.includes(key)), ...known.filter((key) => kept.includes(key))];
}

const kept = v.fallback(v.pipe(v.string(), v.parseJson(), v.record(v.string(), pollResults)), {});

/** The votes in an event's ended polls, kept on this device. */
@Service()
export class ResultsCache {
  readonly #polls = inject(PollService);
  #key = "";
  #results: Record<string, PollResults> = {};

  /** The votes of a saved poll, by its index in the list. */
  resultsOf(poll: PollQuestionBank, index = 0): PollResults {
    return this.#read()[keyOfVotes(poll, index)] ?? none;
  }

  /** Keeps the results of the running poll. */
  cacheActivePollResults() {
    const [poll] = this.#polls.hasActivePoll ? this.#polls.activePolls : [];
    if (poll) this.keep(poll, this.#polls._pollData.pollDetailResults);
  }

  /** Keeps results, but none in place of some. Without room for them, those of the oldest event are deleted. */
  keep(poll: PollQuestionBank, results: PollResults) {
    if (!votesOf(results)) return;
    this.#read()[keyOfVotes(poll, 0)] = results;
    const others = keptKeys().filter((key) => key !== this.#key);
    while (!this.#store(others)) {
      const oldest = others.shift();
      if (!oldest) return;
      localStorage.removeItem(oldest);
    }
  }

  #store(others: readonly string[]) {
    const text = JSON.stringify(this.#results);
    const letters = others.reduce((sum, key) => sum + (localStorage.getItem(key)?.length ?? 0), text.length);
    if (others.length && letters > mostLetters) return false;
    try {
      localStorage.setItem(this.#key, text);
      localStorage.setItem(orderKey, JSON.stringify([...others, this.#key]));
      return true;
    } catch (error) {
      if (!others.length) console.error("Poll results are kept until the page is closed", error); // storage is full or forbidden
      return false;
    }
  }

  #read() {
    const key = prefix + this.#polls.pollEventId;
    if (key !== this.#key) {
      this.#key = key;
      this.#results = v.parse(kept, localStorage.getItem(key));
    }
    return this.#results;
  }
}

const none: PollResults = {};

/** The key of a poll in lists. Without an id, by its index. */
export const getPollKey = ({ pollId }: PollQuestionBank, index: number) =>
  pollId ? `poll-${String(pollId)}` : `index-${String(index)}`;

/** The key of a poll's votes, which changes with its question and options. */
const keyOfVotes = (poll: PollQuestionBank, index: number) =>
  JSON.stringify([
    getPollKey(poll, index),
    poll.questionText,
    ...lettersOf(poll).map((letter) => poll[optionKey(letter)]),
  ]);
