/*
 * Plays a recorded match and lays the score card's button, the title of what plays and the
 * celebration over it. The room's playback goes into the player, and the player's pauses and jumps
 * go back to the room. The shared `CricketHighlights` service loads the score card and is lent
 * this player for as long as the component lives.
 */
import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  inject,
  Input,
  type OnDestroy,
  type OnInit,
  Output,
  ViewChild,
} from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { RoomClient } from "../room/room-client.ts";
import { PartyPlayer } from "../watchparty/player/party-player.ts";
import { CelebrationBadge } from "./celebration-badge.ts";
import { CricketEventService } from "./cricket-event-service.ts";
import { CricketHighlights } from "./cricket-highlights.ts";

/** A recorded match with its score card. */
@Component({
  selector: "cricket-indexer-player",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CelebrationBadge, MatButton, MatIcon, PartyPlayer],
  template: `
    <party-player
      #film
      videoId="cricketinbdexerVideo"
      [link]="highlights.link"
      [playback]="room.partyPlayback"
      [isClip]="playing.watchpartyLinkStatus !== ''"
      [leads]="room.isHostOrCoHost"
      (playingMode)="room.cricketIndexWatchPartyPlayingMode($event)"
      (jump)="room.cricketIndexWatchPartyLinkCurrentTimeDuration($event)"
      (shape)="shape.emit($event)"
    >
      <div class="top">
        <button
          matButton="tonal"
          class="vimo-small"
          [attr.aria-expanded]="highlights.isListOpen"
          (click)="highlights.watchpartyFullHighlightChanged()"
        >
          <mat-icon>scoreboard</mat-icon>Score Card
        </button>
        <span class="chip"
          ><span class="cut">{{ playing.cricketIndexMobileCurrentValue }}</span></span
        >
      </div>
      <celebration-badge [kind]="playing.watchpartyLinkStatus" [position]="film.position" [length]="film.length" />
    </party-player>
  `,
  styles: `
    :host {
      display: grid;
      min-width: 0;
      min-height: 0;
    }
  `,
  styleUrl: "./over-film.css",
})
export class CricketIndexerPlayer implements OnInit, OnDestroy {
  readonly room = inject(RoomClient);
  readonly highlights = inject(CricketHighlights);
  readonly #cricket = inject(CricketEventService);
  /** The picture's width divided by its height. */
  @Output() readonly shape = new EventEmitter<number>();
  /**
   * `static` makes the player available in `ngOnInit`, which hands it on. Otherwise it would still
   * be undefined there.
   */
  @ViewChild(PartyPlayer, { static: true }) player!: PartyPlayer;

  /** The link of the recording. Another one loads its score card. */
  @Input({ required: true }) set match(_link: string) {
    // Runs when the link is first bound, before `ngOnInit`, and again whenever it changes. The
    // link only triggers the loading; `load` isn't given it.
    void this.highlights.load();
  }

  ngOnInit() {
    this.highlights.player = this.player;
  }

  ngOnDestroy() {
    // The service outlives this component and must not keep a player that is destroyed.
    this.highlights.player = null;
  }

  /**
   * The same object for the whole life of the service: `show` and clearing change its fields and
   * don't replace it.
   */
  get playing() {
    return this.#cricket._cricketEventData;
  }
}
