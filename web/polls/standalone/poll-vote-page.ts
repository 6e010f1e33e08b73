/*
 * Lets a visitor choose an option, enter an email address and send both as one vote. The poll and
 * the votes come from the base class, while choice and success are held here together with the run
 * they were made in. The getters compare that run with the one shown, so a new run looks untouched
 * without any reset. After an accepted vote the other pages are told, and the counts may show.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormControl, FormGroup, ReactiveFormsModule } from "@angular/forms";
import { MatButton } from "@angular/material/button";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import * as v from "valibot";
import type { PollLetter } from "../../../protocol/poll-record.ts";
import { emailAddress } from "../../../protocol/email-address.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { OptionBar } from "../option-bar.ts";
import { PollRemote } from "../poll-remote.ts";
import { StandalonePage } from "./standalone-page.ts";
import { standalonePollOptionCount, standalonePollOptionCountWidth } from "./standalone-results.ts";

/** The page on which anybody with the link votes, once for each address. */
@Component({
  selector: "standalone-poll-vote",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatFormFieldModule, MatIcon, MatInput, OptionBar, ReactiveFormsModule],
  templateUrl: "./poll-vote-page.html",
  styleUrl: "./poll-vote-page.css",
})
export class StandalonePollVoteComponent extends StandalonePage {
  readonly #remote = inject(PollRemote);
  readonly pollEmailId = new FormControl("", {
    nonNullable: true,
    // Forms expect null for a valid value, and otherwise an object that names the error.
    validators: ({ value }) => (v.is(emailAddress, value) ? null : { email: true }),
  });
  readonly PollForm = new FormGroup({ pollEmailId: this.pollEmailId });
  /** The run of the poll to which choice and vote belong. With the next one, both are cleared. */
  #run: string | null | undefined = null;
  #answer: PollLetter | "" = "";
  #hasVoted = false;
  loader = false;
  /** Why the platform refused the vote, or empty. */
  emailIdError = "";

  get pollSelectedAnswerValue() {
    return this.#isSameRun ? this.#answer : "";
  }

  get pollVotedGiven() {
    return this.#isSameRun && this.#hasVoted;
  }

  get showsCounts() {
    return this.pollVotedGiven && this.votes.length > 0;
  }

  setSelectedAnswerValue(letter: PollLetter) {
    // While a vote is on its way the choice is locked too, so the success noted afterwards belongs
    // to the run that was sent.
    if (this.pollVotedGiven || this.loader) return;
    this.#run = this.#shownRun;
    this.#hasVoted = false;
    this.#answer = letter;
  }

  async submitPoll() {
    const [eventId, voteOption, email] = [this.poll?.eventId, this.#answer, this.pollEmailId.value];
    // Form fields show their error only once touched, so sending an untouched field has to mark it
    // first.
    this.pollEmailId.markAsTouched();
    if (this.pollEmailId.invalid || !eventId || !voteOption || this.loader) return;
    this.loader = true;
    this.emailIdError = "";
    const vote = { eventId, email, voteOption, voteValue: this.textOf(voteOption) };
    try {
      // Sends the run in which the letter was chosen, even if another is shown by now.
      await this.#remote.createStandalonePollVote({ ...vote, run: this.#run ?? undefined });
      this.#hasVoted = true;
      this.standAlonepollService.standalonePollDetails(vote);
    } catch (error) {
      // The choice stays, so another try needs only the button.
      this.emailIdError = reasonOf(error, "Your vote could not be counted. Try again");
    }
    this.loader = false;
  }

  shareOf = (letter: PollLetter) => (this.showsCounts ? standalonePollOptionCountWidth(this.votes, letter) : "0%");
  countOf = (letter: PollLetter) => standalonePollOptionCount(this.votes, letter);

  get #shownRun() {
    return this.standAlonepollService.data?.pollRun;
  }

  get #isSameRun() {
    // Before the first choice this compares null with undefined if no data has come, which counts
    // as different.
    return this.#run === this.#shownRun;
  }
}
