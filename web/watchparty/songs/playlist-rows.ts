/*
 * Shows a row for each of my videos, with a button that shares it with everyone or, while it
 * plays, stops it. List and playing state are read from the room client, so nothing here can fall
 * out of step with it. While there is an obstacle, only the row that is playing keeps its button.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import type { Song } from "../../../protocol/room/songs.ts";
import { RoomClient } from "../../room/room-client.ts";

/** My videos, with buttons that play one to everyone and stop it. */
@Component({
  selector: "playlist-rows",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton],
  template: `
    <ul>
      @for (song of room.playlistVideos; track song.id) {
        <li>
          <span class="cut grow" [title]="song.name">{{ song.name }}</span>
          @let isPlaying = room.isPlaying(song);
          @if (isPlaying || !room.playlistObstacle) {
            <button
              class="vimo-small"
              [matButton]="isPlaying ? 'filled' : 'tonal'"
              [class.vimo-danger]="isPlaying"
              [attr.aria-label]="(isPlaying ? 'Stop ' : 'Share ') + song.name"
              (click)="isPlaying ? room.stopPlaylistVideo() : share(song)"
            >
              {{ isPlaying ? "Stop" : "Share" }}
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

  /**
   * Emits straight after asking, without waiting for the video to start. A listener learns that a
   * choice was made, not that everyone sees the video yet.
   */
  share(song: Song) {
    void this.room.sharePlaylistVideo(song);
    this.shared.emit();
  }
}
