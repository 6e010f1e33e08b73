import { inject, Service } from "@angular/core";
import * as v from "valibot";
import { lettersOf, optionKey, type PollQuestionBank } from "../../protocol/poll-record.ts";
import { pollResults, type PollResults } from "../../protocol/room/polls.ts";
import { PollService } from "./poll-service.ts";

const prefix = "vimo-poll-results-";
/** The keys of all events, as their results don't tell how old they are. */
const orderKey = "vimo-polled-events";
const order = v.fallback(v.pipe(v.string(), v.parseJson(), v.array(v.string())), []);
/** Of the five million that a browser has room for: others store something, too. */
const mostLetters = 2_000_000;

/** The oldest first. Whatever the order doesn't know was there before it. */
function keptKeys() {
  const known = v.parse(order, localStorage.getItem(orderKey));
  const kept = Object.keys(localStorage).filter((key) => key.startsWith(prefix));
  return [...kept.filter((key) => !known.includes(key)), ...known.filter((key) => kept.includes(key))];
}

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
    if (poll) this.keep(poll, this.#polls._pollData.pollDetailResults);
  }

  /** Where there is no room for them, those of the oldest event go. */
  keep(poll: PollQuestionBank, results: PollResults) {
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
