import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { RoomClient } from "../../room/room-client.ts";

/** My videos, to play one to everyone and to stop it. */
@Component({
  selector: "playlist-rows",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton],
  template: `
    <ul>
      @for (song of room.playlistVideos; track song.id) {
        <li>
          <span class="cut grow" [title]="song.name">{{ song.name }}</span>
          @if (room.isPlaying(song)) {
            <button
              matButton="filled"
              class="vimo-small vimo-danger"
              [attr.aria-label]="'Stop ' + song.name"
              (click)="room.stopPlaylistVideo()"
            >
              Stop
            </button>
          } @else if (!room.playlistObstacle) {
            <button
              matButton="tonal"
              class="vimo-small"
              [attr.aria-label]="'Share ' + song.name"
              (click)="room.sharePlaylistVideo(song); shared.emit()"
            >
              Share
            </button>
          }
        </li>
      }
    </ul>
    @if (!room.ME_sharingPresentationVideo && room.playlistObstacle) {
      <p class="muted">{{ room.playlistObstacle }}</p>
    }
  `,
  styles: `
    li {
      display: flex;
      align-items: center;
      gap: var(--vimo-space-2);
      min-height: 40px;
    }
  `,
})
export class PlaylistRows {
  readonly room = inject(RoomClient);
  @Output() readonly shared = new EventEmitter<void>();
}
