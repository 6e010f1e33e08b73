/*
 * Plays a recorded karaoke night and puts a button over the picture that opens or closes its list.
 * The link and playback state come from KaraokeHighlights and the room; play mode and jumps go
 * back from the player to the room. While it is on the page, the component lends its player to the
 * shared KaraokeHighlights service.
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
import { RoomClient } from "../../room/room-client.ts";
import { PartyPlayer } from "../player/party-player.ts";
import { KaraokeEventService } from "./karaoke-event-service.ts";
import { KaraokeHighlights } from "./karaoke-highlights.ts";

/** A recorded karaoke night with its list. */
@Component({
  selector: "karaoke-indexer-player",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, PartyPlayer],
  template: `
    <party-player
      videoId="karaokeinbdexerVideo"
      [link]="highlights.link"
      [playback]="room.partyPlayback"
      [isClip]="playing.watchpartyLinkStatus !== ''"
      [leads]="room.isHostOrCoHost"
      (playingMode)="room.karaokeIndexWatchPartyPlayingMode($event)"
      (jump)="room.karaokeIndexWatchPartyLinkCurrentTimeDuration($event)"
      (shape)="shape.emit($event)"
    >
      <button matButton="tonal" class="vimo-small" [attr.aria-expanded]="highlights.isListOpen" (click)="toggle()">
        <mat-icon>queue_music</mat-icon>{{ playing.karaokeIndexCurrentValue }}
      </button>
    </party-player>
  `,
  styles: `
    :host {
      display: grid;
      min-height: 0;
    }
    button {
      position: absolute;
      top: calc(var(--vimo-space-3) + var(--under-header, 0px));
      left: var(--vimo-space-3);
      max-width: calc(100% - 24px);
    }
  `,
})
export class KaraokeIndexerPlayerComponent implements OnInit, OnDestroy {
  readonly room = inject(RoomClient);
  readonly highlights = inject(KaraokeHighlights);
  readonly #karaoke = inject(KaraokeEventService);
  /** The picture's width divided by its height. */
  @Output() readonly shape = new EventEmitter<number>();
  /**
   * Static, so that it is resolved before ngOnInit passes it on.
   */
  @ViewChild(PartyPlayer, { static: true }) player!: PartyPlayer;

  /** The link of the recording. Another one loads its list. */
  @Input({ required: true }) set night(_link: string) {
    // The value itself isn't kept: setting it is only the signal to load the list.
    void this.highlights.load();
  }

  ngOnInit() {
    this.highlights.player = this.player;
  }

  ngOnDestroy() {
    // The service is shared and could otherwise keep a player whose view is gone.
    this.highlights.player = null;
  }

  /**
   * Read afresh each time, because clearKaraokeEventDetails replaces the whole object and a stored
   * reference would show the old choice.
   */
  get playing() {
    return this.#karaoke._karaokeEventData;
  }

  toggle() {
    return this.highlights.watchpartyFullHighlightChanged();
  }
}
