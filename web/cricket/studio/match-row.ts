/*
 * Draws up to two buttons from the state of LiveHighlights: one opens or closes the score card,
 * the other leaves the clip for the live picture and has the clip's title beside it. The row keeps
 * no state of its own; a press only calls the service, and the next check shows the result.
 * Without a button the row also drops its top padding.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { CricketEventService } from "../cricket-event-service.ts";
import { LiveHighlights } from "./live-highlights.ts";

/** Stands under a studio's picture: the match's score card, and the way back from a clip. */
@Component({
  selector: "match-row",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  template: `
    @if (highlights.hasScoreCard) {
      <button
        matButton="tonal"
        class="vimo-small"
        [attr.aria-expanded]="highlights.isScoreCardOpen"
        (click)="highlights.isScoreCardOpen ? highlights.closeScorecard() : highlights.openScorecard()"
      >
        <mat-icon>scoreboard</mat-icon>Score Card
      </button>
    }
    @if (highlights.link) {
      <button matButton="filled" class="vimo-small" (click)="highlights.liveVideoPlaying()">
        <mat-icon>sensors</mat-icon>Go To Live
      </button>
      <span class="cut muted">{{ playing.cricketIndexMobileCurrentValue }}</span>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: var(--vimo-space-2);
      min-width: 0;
    }
    :host:has(button) {
      padding-top: var(--vimo-space-2);
    }
    button {
      flex: none;
    }
  `,
})
export class MatchRow {
  readonly highlights = inject(LiveHighlights);
  readonly #cricket = inject(CricketEventService);

  /**
   * Going back to live resets this same object in place, so the title goes together with the link.
   */
  get playing() {
    return this.#cricket._cricketEventData;
  }
}
