import * as v from "valibot";
import { pollQuestionBank } from "../../protocol/poll-record.ts";
import { Listeners } from "../listeners.ts";

export const runningPoll = v.object({
  poll: pollQuestionBank,
  /** One time that a poll runs: votes belong to it. */
  run: v.string(),
  isClosed: v.boolean(),
});
export type RunningPoll = v.InferOutput<typeof runningPoll>;

/** The poll that runs in each event, for all who ask from outside its room. */
export class RunningPolls {
  /** With the number of the event. */
  readonly changed = new Listeners<[eventNumber: string]>();
  readonly #polls = new Map<string, RunningPoll>();

  of(eventNumber: string) {
    return this.#polls.get(eventNumber) ?? null;
  }

  set(eventNumber: string, running: RunningPoll | null) {
    if (running) this.#polls.set(eventNumber, running);
    else this.#polls.delete(eventNumber);
    this.changed.call(eventNumber);
  }
}
