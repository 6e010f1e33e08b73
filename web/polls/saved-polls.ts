import { inject, Service } from "@angular/core";
import { PollRemote } from "./poll-remote.ts";
import { PollService } from "./poll-service.ts";

/** Brings an event's saved polls to the board of who leads its polls. */
@Service()
export class SavedPolls {
  readonly #polls = inject(PollService);
  readonly #remote = inject(PollRemote);

  /** `opens`: the board shows them; else it stays as it is. */
  async refreshSavedPolls({ opens = false } = {}) {
    const { pollEventId } = this.#polls;
    const { pollQuestionBank } = await this.#remote.getPollDetail(pollEventId);
    // A poll has started meanwhile, or this is another room.
    if (this.#polls.hasActivePoll || this.#polls.pollEventId !== pollEventId) return;
    const isOpen = this.#polls.pollValueselected;
    this.#polls.setSavedPolls(pollQuestionBank ?? []);
    if (!opens) this.#polls.pollValueselected &&= isOpen;
  }
}
