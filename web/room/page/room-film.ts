/*
 * Chooses the player for what the room watches, and the first case that fits wins. Whoever
 * broadcasts gets the studio, then comes a programme if the room has one, then a cricket link, and
 * the watch party takes everything else. The programme is muted for studio actors. Whichever
 * player is shown, its size goes out through the one output, so the parent needn't know which it
 * is.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { CricketIndexerPlayer } from "../../cricket/cricket-indexer-player.ts";
import { MatchRow } from "../../cricket/studio/match-row.ts";
import { StudioMatch } from "../../cricket/studio/studio-match.ts";
import { CricketStudio } from "../../studio/screen/cricket-studio.ts";
import { StudioStreamPlayer } from "../../studio/watch/studio-stream-player.ts";
import { WatchParty } from "../../watchparty/watch-party.ts";
import { RoomClient } from "../room-client.ts";

/** What a room watches together, whichever feature plays it. */
@Component({
  selector: "room-film",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [CricketIndexerPlayer, CricketStudio, MatchRow, StudioMatch, StudioStreamPlayer, WatchParty],
  template: `
    @if (isCricketBroadcaster) {
      @defer (on immediate) {
        <cricket-studio (shape)="shape.emit($event)" />
      }
    } @else if (room.hasProgramme) {
      <studio-stream-player [muted]="room.ME_me?.isStudioActor === true" (shape)="shape.emit($event)">
        <studio-match />
        <match-row below />
      </studio-stream-player>
    } @else if (room.ME_linkType === "cricket") {
      <cricket-indexer-player [match]="room.ME_watchPartyLink" (shape)="shape.emit($event)" />
    } @else {
      <watch-party (shape)="shape.emit($event)" />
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
export class RoomFilm {
  readonly room = inject(RoomClient);
  /** Emits its width divided by its height. */
  @Output() readonly shape = new EventEmitter<number>();

  /** Whether I make the programme that others watch. */
  get isCricketBroadcaster() {
    // Both are needed: the broadcaster's flag has no effect here while the room doesn't watch a
    // studio. The template asks this first, so a broadcaster gets the studio even when there is a
    // programme to watch.
    return this.room.watchesStudio && this.room.ME_me?.isCricketStudioBroadcaster === true;
  }
}
