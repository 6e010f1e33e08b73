/*
 * Derives my vote, the number of votes and the missing people from the running poll's live results
 * and the room's peers. Two separate rights shape the template: knowing the voters brings the
 * counts and missing names, and being a panelist brings the button, while others get the notice
 * once the poll is stopped. The button hands over to PollActions.stopPoll, whose isEnding flag
 * keeps it disabled while the ending is carried out. The component stores no results itself, so
 * each read follows the shared services.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { optionKey } from "../../../protocol/poll-record.ts";
import { isPanelist } from "../../../protocol/room/rules.ts";
import { PollActions } from "../poll-actions.ts";
import { participantsOf, unvotedpollPlayerCount, votesOf } from "../poll-results.ts";

/**
 * Below the running poll: my vote, who is missing, and the button to end it. It keeps its height while people vote, as
 * the answers above would move.
 */
@Component({
  selector: "voting-status",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton],
  styles: `
    :host {
      display: grid;
      gap: 2px;
      padding: 14px var(--vimo-space-5) var(--vimo-space-5);
      border-top: 1px solid var(--mat-sys-outline-variant);
    }
    b {
      font: var(--mat-sys-title-small);
      overflow-wrap: anywhere;
    }
    .muted {
      min-height: 1lh;
      font: var(--mat-sys-body-small);
    }
    .ended {
      color: var(--vimo-warning);
    }
    button {
      margin-top: var(--vimo-space-3);
    }
  `,
  template: `
    <b>
      @if (myVote; as vote) {
        You voted Option {{ vote.letter }}, {{ vote.text }}
      } @else {
        You haven't voted
      }
    </b>
    @if (mayKnowVoters) {
      <span class="num">{{ votes }} of {{ participants }} participants have voted</span>
      <span class="muted cut" [title]="missing">{{ missing && "Not voted yet: " + missing }}</span>
    }
    @if (isPanelist) {
      <button
        matButton="tonal"
        class="vimo-plain"
        [disabled]="actions.isEnding"
        [attr.aria-busy]="actions.isEnding"
        (click)="actions.stopPoll()"
      >
        End Poll
      </button>
    } @else if (pollService.stopPollStatus) {
      <span class="ended">Host has ended the poll</span>
    }
  `,
})
export class VotingStatus {
  readonly actions = inject(PollActions);
  readonly pollService = this.actions.pollService;
  readonly #room = this.actions.roomClient;

  get isPanelist() {
    return isPanelist(this.#room.ME_me);
  }

  get mayKnowVoters() {
    // One active poll that hides its voters is enough to hide the counts. With no active poll,
    // every() gives true. The method can be passed without its object because it is an arrow
    // function held in a field.
    return this.pollService.activePolls.every(this.actions.mayKnowVoters);
  }

  get myVote() {
    const letter = this.pollService.pollSelectedAnswerValue;
    // Without a vote this returns the falsy letter itself, which sends the template to its else
    // branch. With "B" it gives that letter and the optionB text of the first active poll.
    return letter && { letter, text: this.pollService.activePolls[0]?.[optionKey(letter)] };
  }

  get votes() {
    return votesOf(this.#results);
  }

  get participants() {
    const { GS_groupedPeers: peers, GS_myGroupId: myGroup, ME_me: me } = this.#room;
    return participantsOf(this.#results, [...peers.map(({ id }) => id), ...(myGroup && me ? [me.id] : [])]);
  }

  get missing() {
    // The results with my own vote come a moment later.
    const hasVoted = !!this.pollService.pollSelectedAnswerValue;
    return unvotedpollPlayerCount(this.#results, this.#room.GS_groupedPeers, hasVoted);
  }

  get #results() {
    return this.pollService._pollData.pollDetailResults;
  }
}
