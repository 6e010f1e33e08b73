/*
 * Shows only the film or programme of a watch party, with the event's name, a button to leave and
 * one for sound. Until the room has either, a notice takes the film's place.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { leaveWhenForgotten } from "../../room/page/forgotten-page.ts";
import { RoomFilm } from "../../room/page/room-film.ts";
import { SoundButton } from "../../room/page/sound-gate.ts";
import { RoomClient } from "../../room/room-client.ts";
import { FilmNotice } from "../live/film-notice.ts";

/** A watch party for those who only watch: the film without its people. */
@Component({
  selector: "film-alone",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FilmNotice, MatButton, MatIcon, RoomFilm, SoundButton],
  template: `
    <header>
      <h1 class="cut grow">{{ room.ME_event?.eventName }}</h1>
      <button matButton="tonal" class="vimo-small" (click)="leaveRoom.emit()"><mat-icon>logout</mat-icon>Leave</button>
    </header>
    @if (room.hasFilm || room.hasProgramme) {
      <room-film />
    } @else {
      <film-notice icon="movie" text="The film appears here when it starts" />
    }
    <sound-button />
  `,
  styleUrl: "./film-page.css",
})
export class FilmAlone {
  readonly room = inject(RoomClient);
  /**
   * The button only reports the wish; leaving is up to the parent.
   */
  @Output() readonly leaveRoom = new EventEmitter<void>();

  constructor() {
    // Called here because a constructor is an injection context, which later hooks such as
    // ngOnInit are not.
    leaveWhenForgotten();
  }
}
