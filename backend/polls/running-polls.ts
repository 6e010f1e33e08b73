import * as v from "valibot";
import { type PollPlacement, pollQuestionBank } from "../../protocol/poll-record.ts";
import { Listeners } from "../listeners.ts";
import type { PollStore } from "./poll-store.ts";

export const runningPoll = v.object({
  poll: pollQuestionBank,
  /** An id of this one run of the poll: votes belong to it. */
  run: v.string(),
  isClosed: v.boolean(),
});
export type RunningPoll = v.InferOutput<typeof runningPoll>;

/** The poll that runs in each event, and where it is drawn, for its room and for everyone who asks from outside. */
export class RunningPolls {
  /** Called with the number of the event. */
  readonly changed = new Listeners<[eventNumber: string]>();
  readonly #polls = new Map<string, RunningPoll>();
  readonly #saved: PollStore;
  readonly #placementAccount: string | undefined;

  constructor(saved: PollStore, placementAccount?: string) {
    this.#saved = saved;
    this.#placementAccount = placementAccount;
  }

  of(eventNumber: string) {
    return this.#polls.get(eventNumber) ?? null;
  }

  set(eventNumber: string, running: RunningPoll | null) {
    if (running) this.#polls.set(eventNumber, running);
    else this.#polls.delete(eventNumber);
    this.changed.call(eventNumber);
  }

  place({ eventId, eventNumber }: { eventId: number; eventNumber: string }, placement: PollPlacement) {
    this.#saved.place(eventId, placement);
    this.changed.call(eventNumber);
  }

  /** Whether this account may see and place the polls of any event. */
  isPlacementAccount(email: string) {
    return email !== "" && email.toLowerCase() === this.#placementAccount;
  }
}
