/*
 * Feeds the card's template with one poll's letters, texts, shares, counts and voters per option.
 * The figures come from #results, which picks either the running poll's live results or the cached
 * ones of a saved poll. They are not copied into fields: getters and arrow functions read the
 * shared PollActions, its poll service and the cache whenever they are called. The card's own
 * state is the set of opened options.
 */
import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import {
  isPrivate,
  lettersOf,
  optionKey,
  type PollLetter,
  type PollQuestionBank,
} from "../../../protocol/poll-record.ts";
import { OptionBar } from "../option-bar.ts";
import { PollActions } from "../poll-actions.ts";
import { pollOptionCount, pollOptionCountWidth, pollOptionPlayer, votesFor } from "../poll-results.ts";
import { getPollKey, ResultsCache } from "../results-cache.ts";

/** One poll of the board: the running one to vote on, or a saved one with its actions. */
@Component({
  selector: "poll-card",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, OptionBar],
  templateUrl: "./poll-card.html",
  styleUrl: "./poll-card.css",
})
export class PollCard {
  readonly actions = inject(PollActions);
  /**
   * Field initialisers run from top to bottom, so this and #room have to stay below actions.
   */
  readonly pollService = this.actions.pollService;
  readonly #room = this.actions.roomClient;
  readonly #cache = inject(ResultsCache);
  @Input({ required: true }) poll!: PollQuestionBank;
  /** Its index in the list. */
  @Input({ required: true }) index = 0;
  /** Options that show who chose them. */
  readonly open = new Set<PollLetter>();

  /**
   * Asks whether any poll is active and doesn't compare it with this card's poll.
   */
  get isRunning() {
    return this.pollService.hasActivePoll;
  }

  get isPrivate() {
    return isPrivate(this.poll);
  }

  /** Whether everybody may know who voted for what. */
  get isForAll() {
    return !this.isPrivate && this.pollService.isAudienceShown;
  }

  get letters() {
    return lettersOf(this.poll);
  }

  get isDeleting() {
    // PollActions.deletePoll builds its key from the poll and index handed to it, so both places
    // need the same index.
    return this.actions.deletingPollKey === getPollKey(this.poll, this.index);
  }

  get mayKnowVoters() {
    return this.actions.mayKnowVoters(this.poll);
  }

  /** The results; for a saved poll its last ones. */
  get #results() {
    return this.isRunning ? this.pollService._pollData.pollDetailResults : this.#cache.resultsOf(this.poll, this.index);
  }

  /**
   * The choice is set before the server answers and put back if the vote fails, so the mark
   * appears at once and may disappear again.
   */
  isMine = (letter: PollLetter) => this.isRunning && this.pollService.pollSelectedAnswerValue === letter;
  textOf = (letter: PollLetter) => this.poll[optionKey(letter)];
  hasVotes = (letter: PollLetter) => votesFor(this.#results, letter) > 0;
  shareOf = (letter: PollLetter) => pollOptionCountWidth(this.#results, letter);
  countOf = (letter: PollLetter) => pollOptionCount(this.#results, letter);
  votersOf = (letter: PollLetter) => pollOptionPlayer(this.#results, letter, this.#room.ME_me?.id);

  toggle(letter: PollLetter) {
    // Set.delete tells whether the letter was there: an open option closes with that one call, a
    // closed one gives false and is added.
    if (!this.open.delete(letter)) this.open.add(letter);
  }
}
