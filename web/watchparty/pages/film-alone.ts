import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { SoundButton } from "../../room/page/sound-gate.ts";
import { RoomClient } from "../../room/room-client.ts";
import { FilmNotice } from "../live/film-notice.ts";
import { WatchParty } from "../watch-party.ts";

/** A watch party for who only watches: the film, without its people. */
@Component({
  selector: "film-alone",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FilmNotice, MatButton, MatIcon, SoundButton, WatchParty],
  template: `
    <header>
      <h1 class="cut grow">{{ room.ME_event?.eventName }}</h1>
      <button matButton="tonal" class="vimo-small" (click)="leaveRoom.emit()"><mat-icon>logout</mat-icon>Leave</button>
    </header>
    @if (room.hasFilm) {
      <watch-party />
    } @else {
      <film-notice icon="movie" text="The film appears here when it starts" />
    }
    <sound-button />
  `,
  styleUrl: "./film-page.css",
})
export class FilmAlone {
  readonly room = inject(RoomClient);
  @Output() readonly leaveRoom = new EventEmitter<void>();
}
