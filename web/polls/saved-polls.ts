import { inject, Service } from "@angular/core";
import type { PollQuestionBank } from "../../protocol/poll-record.ts";
import { PollRemote } from "./poll-remote.ts";
import { PollService } from "./poll-service.ts";

/** Loads an event's saved polls for people who lead its polls. */
@Service()
export class SavedPolls {
  readonly #polls = inject(PollService);
  readonly #remote = inject(PollRemote);

  /** `opens`: whether to open the board, which otherwise stays as it is. */
  async refreshSavedPolls({ opens = false } = {}) {
    const { pollEventId } = this.#polls;
    const { pollQuestionBank } = await this.#remote.getPollDetail(pollEventId);
    if (this.#polls.pollEventId !== pollEventId) return; // this is another room by now
    this.#polls.lastSavedPolls = pollQuestionBank ?? [];
    if (this.#polls.hasActivePoll) return;
    const isOpen = this.#polls.pollValueselected;
    this.#polls.setSavedPolls(pollQuestionBank ?? []);
    if (!opens) this.#polls.pollValueselected &&= isOpen;
  }

  async delete(poll: PollQuestionBank) {
    const { pollEventId: eventId, savedPolls } = this.#polls;
    const others = savedPolls.filter((other) => other !== poll && (!poll.pollId || other.pollId !== poll.pollId));
    const { pollId: deleted } = await this.#remote.deletePollDetail(eventId, poll.pollId);
    await this.refreshSavedPolls();
    if (deleted || !others.length || this.#polls.hasActivePoll || this.#polls.hasSavedPolls) return;
    // Makes the others again, as some platforms delete all polls of an event together.
    for (const other of others) await this.#remote.createNewPoll({ ...other, eventId, pollId: undefined });
    await this.refreshSavedPolls({ opens: true });
  }
}
