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
  styles: `
    :host {
      position: relative;
      display: grid;
      grid-template-rows: auto minmax(0, 1fr);
      min-height: 0;
      padding: 0 var(--vimo-space-3) var(--vimo-space-3);
    }
    header {
      display: flex;
      align-items: center;
      gap: var(--vimo-space-3);
      height: 60px;
    }
    watch-party {
      place-self: center;
      width: min(100%, (100dvh - 72px) * 16 / 9);
      aspect-ratio: 16 / 9;
    }
    h1 {
      font: var(--mat-sys-title-medium);
    }
  `,
})
export class FilmAlone {
  readonly room = inject(RoomClient);
  @Output() readonly leaveRoom = new EventEmitter<void>();
}
