import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { RoomClient } from "../room/room-client.ts";
import { KaraokeIndexerPlayerComponent } from "./highlights/karaoke-indexer-player.ts";
import { EmbeddedVideo } from "./live/embedded-video.ts";
import { FilmStage } from "./live/film-stage.ts";
import { StreamerPlayer } from "./live/streamer-player.ts";
import { PartyPlayer } from "./player/party-player.ts";

/** What a watch party shows, by the kind of its link. */
@Component({
  selector: "watch-party",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [EmbeddedVideo, FilmStage, KaraokeIndexerPlayerComponent, PartyPlayer, StreamerPlayer],
  template: `
    @switch (room.ME_linkType) {
      @case ("HLS") {
        <party-player
          videoId="partyVideo"
          [link]="room.ME_watchPartyLink"
          [playback]="room.partyPlayback"
          [leads]="room.isHostOrCoHost"
          (playingMode)="room.watchPartyPlayingMode($event)"
          (jump)="room.watchPartyLinkCurrentTimeDuration($event)"
          (shape)="shape.emit($event)"
        />
      }
      @case ("trivia") {
        <party-player
          videoId="triviainbdexerVideo"
          [link]="room.ME_watchPartyLink"
          [playback]="room.partyPlayback"
          [leads]="room.isHostOrCoHost"
          (playingMode)="room.triviaIndexWatchPartyPlayingMode($event)"
          (jump)="room.triviaIndexWatchPartyLinkCurrentTimeDuration($event)"
          (shape)="shape.emit($event)"
        />
      }
      @case ("karaoke") {
        <karaoke-indexer-player [night]="room.ME_watchPartyLink" (shape)="shape.emit($event)" />
      }
      @case ("BROADCASTER") {
        <film-stage />
      }
      @case ("WEBRTC") {
        <streamer-player [link]="room.ME_watchPartyLink" />
      }
      @case ("youtube") {
        <embedded-video [link]="room.ME_watchPartyLink" />
      }
      <!-- Their own players stand in this one's place. -->
      @case ("cricket") {}
      @case ("cricket-studio") {}
      @default never;
    }
  `,
  styles: `
    :host {
      display: grid;
      min-width: 0;
      min-height: 0;
    }
    :host([hidden]) {
      display: none;
    }
  `,
})
export class WatchParty {
  /**
   * The template reads link type, link, playback and rights from here at each check, so this class
   * holds no copy that could fall behind the room.
   */
  readonly room = inject(RoomClient);
  /** Emits the picture's width divided by its height. */
  @Output() readonly shape = new EventEmitter<number>();
}
