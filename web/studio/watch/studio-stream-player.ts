import {
  ChangeDetectionStrategy,
  Component,
  type DoCheck,
  EventEmitter,
  inject,
  Input,
  Output,
  ViewChild,
} from "@angular/core";
import { FilmNotice } from "../../watchparty/live/film-notice.ts";
import { PartyPlayer } from "../../watchparty/player/party-player.ts";
import { StudioPicture } from "./studio-picture.ts";

/**
 * What a studio shows live. Its content is drawn over the picture or `below` it, and may show the viewer a film in its
 * place.
 */
@Component({
  selector: "studio-stream-player",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FilmNotice, PartyPlayer],
  providers: [StudioPicture],
  template: `
    @if (ownFilm || studio.stream) {
      <party-player
        videoId="studioVideo"
        [link]="ownFilm"
        [stream]="ownFilm ? null : studio.stream"
        [still]="studio.isStill && !ownFilm"
        [volumeLevel]="muted ? 0 : 1"
        (shape)="shape.emit($event)"
      >
        <ng-content />
        @if (studio.isStill && !ownFilm) {
          <p class="chip back" role="status">The studio may be back in a moment</p>
        }
        @if (!ownFilm && studio.textAbove) {
          <span class="stamp">{{ studio.textAbove }}</span>
        }
      </party-player>
    } @else {
      <film-notice icon="sensors" text="The studio's picture appears here when it is on air" />
    }
    <ng-content select="[below]" />
  `,
  styles: `
    :host {
      display: grid;
      grid-template: minmax(0, 1fr) auto / minmax(0, 1fr);
      min-width: 0;
      min-height: 0;
    }
    /* Beside it nothing is black while something stands below. */
    party-player {
      justify-self: center;
      height: 100%;
      max-width: 100%;
      aspect-ratio: 16 / 9;
    }
    .back {
      position: absolute;
      top: 50%;
      left: 50%;
      translate: -50% -50%;
      padding: var(--vimo-space-2) var(--vimo-space-4);
      font: var(--mat-sys-body-large);
      background: rgb(6 9 11 / 0.72);
      color: #fff;
    }
    .stamp {
      position: absolute;
      right: 10px;
      bottom: 20px;
      color: rgb(255 255 255 / 0.7);
      text-shadow: 2px 2px rgb(0 0 0 / 0.5);
      pointer-events: none;
    }
  `,
})
export class StudioStreamPlayer implements DoCheck {
  readonly studio = inject(StudioPicture);
  @Input() muted = false;
  /** Emits the picture's width divided by its height. */
  @Output() readonly shape = new EventEmitter<number>();
  /** The address of what this viewer watches in place of the programme, or empty. */
  ownFilm = "";
  /** The player, while there is a picture. */
  @ViewChild(PartyPlayer) player?: PartyPlayer;

  ngDoCheck() {
    this.studio.follow();
  }
}
