/*
 * Shows the studio's stream or, in its place, the clip that this viewer chose, in one player with
 * the buttons laid over it. The link from LiveHighlights wins over the stream, and with neither a
 * notice fills the space. Each check first brings the picture and the highlights up to date, then
 * the template draws them. The score card button and the way back only call LiveHighlights, which
 * other components use too.
 */
import {
  ChangeDetectionStrategy,
  Component,
  type DoCheck,
  EventEmitter,
  inject,
  Input,
  type OnDestroy,
  Output,
} from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { RoomClient } from "../../room/room-client.ts";
import { FilmNotice } from "../../watchparty/live/film-notice.ts";
import { PartyPlayer } from "../../watchparty/player/party-player.ts";
import { CelebrationBadge } from "../celebration-badge.ts";
import { CricketEventService } from "../cricket-event-service.ts";
import { LiveHighlights } from "./live-highlights.ts";
import { StudioPicture } from "../../studio/watch/studio-picture.ts";

/** What a studio shows live. Of a match each viewer opens clips for themselves, and comes back with one press. */
@Component({
  selector: "studio-stream-player",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CelebrationBadge, FilmNotice, MatButton, MatIcon, PartyPlayer],
  providers: [StudioPicture],
  template: `
    @if (highlights.link || studio.stream) {
      <party-player
        #film
        videoId="studioVideo"
        [link]="highlights.link"
        [stream]="highlights.link ? null : studio.stream"
        [still]="studio.isStill && !highlights.link"
        [volumeLevel]="muted ? 0 : 1"
        (shape)="shape.emit($event)"
      >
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
        @if (highlights.link) {
          <celebration-badge [kind]="playing.watchpartyLinkStatus" [position]="film.position" [length]="film.length" />
        } @else if (studio.textAbove) {
          <span class="stamp">{{ studio.textAbove }}</span>
        }
      </party-player>
    } @else {
      <film-notice icon="sensors" text="The studio's picture appears here when it is on air" />
    }
  `,
  styleUrl: "../over-film.css",
})
export class StudioStreamPlayer implements DoCheck, OnDestroy {
  readonly highlights = inject(LiveHighlights);
  /**
   * Listed in this component's providers, so each instance has a picture of its own that ends with
   * it.
   */
  readonly studio = inject(StudioPicture);
  readonly room = inject(RoomClient);
  readonly #cricket = inject(CricketEventService);
  /**
   * Sets the volume level to 0 for clip and stream alike; otherwise it is 1.
   */
  @Input() muted = false;
  /** Width by height. */
  @Output() readonly shape = new EventEmitter<number>();

  /**
   * Holds the title and the kind of celebration for the clip that plays.
   */
  get playing() {
    return this.#cricket._cricketEventData;
  }

  /**
   * Angular calls this before it refreshes the component's own template, so a clip that hosts
   * withdraw gives way to the stream in the same pass. It runs very often, so work added here
   * should be light.
   */
  ngDoCheck() {
    this.studio.follow();
    this.highlights.followHosts();
  }

  ngOnDestroy() {
    // Stops the score card's timer and forgets the clip that was asked for. If playClip is still
    // waiting to hear whether its file exists, it then finds another wanted clip and drops the
    // answer, so no clip starts after the player is gone.
    this.highlights.end();
  }
}
