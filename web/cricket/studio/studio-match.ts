import { ChangeDetectionStrategy, Component, type DoCheck, inject, type OnDestroy } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { StudioStreamPlayer } from "../../studio/watch/studio-stream-player.ts";
import { CelebrationBadge } from "../celebration-badge.ts";
import { CricketEventService } from "../cricket-event-service.ts";
import { LiveHighlights } from "./live-highlights.ts";

/** Over a studio's picture: the score card of its match, and the clip that this viewer watches in the picture's place. */
@Component({
  selector: "studio-match",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CelebrationBadge, MatButton, MatIcon],
  template: `
    <div class="top">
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
        <span class="chip"
          ><span class="cut">{{ playing.cricketIndexMobileCurrentValue }}</span></span
        >
      }
    </div>
    @if (highlights.link && studio.player; as film) {
      <celebration-badge [kind]="playing.watchpartyLinkStatus" [position]="film.position" [length]="film.length" />
    }
  `,
  styleUrl: "../over-film.css",
})
export class StudioMatch implements DoCheck, OnDestroy {
  readonly highlights = inject(LiveHighlights);
  readonly studio = inject(StudioStreamPlayer);
  readonly #cricket = inject(CricketEventService);

  get playing() {
    return this.#cricket._cricketEventData;
  }

  ngDoCheck() {
    this.highlights.followHosts();
    this.studio.ownFilm = this.highlights.link;
  }

  ngOnDestroy() {
    this.highlights.end();
  }
}
