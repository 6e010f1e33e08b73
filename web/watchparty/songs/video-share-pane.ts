import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { FormsModule } from "@angular/forms";
import { MatCheckbox } from "@angular/material/checkbox";
import { RoomClient } from "../../room/room-client.ts";
import { SongList } from "./song-list.ts";

/** The settings of my own list. */
@Component({
  selector: "video-share-pane",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FormsModule, MatCheckbox, SongList],
  template: `
    <p class="muted">Videos to play to everyone from the stage: songs to sing to, clips, trailers. At most five.</p>
    @if (!room.hasPresentation && room.playlistObstacle; as reason) {
      <p>{{ reason }}</p>
    }
    <song-list
      [songs]="room.playlistVideos"
      [takesFiles]="true"
      (added)="room.addToPlaylist($event)"
      (removed)="room.deleteItemFromList($event)"
    />
    @if (room.playlistVideos.length) {
      <p class="muted">The arrow on Share Screen plays them. On a phone Share a video stands under More.</p>
    }
    <mat-checkbox [(ngModel)]="room.KaraokeLowGainSettings">Apply Low Gain Settings</mat-checkbox>
    <p class="muted">Your next video plays softly, so that voices stay above it.</p>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vimo-space-3);
      max-width: 640px;
      padding-top: var(--vimo-space-5);
    }
  `,
})
export class VideoSharePane {
  /**
   * The template also writes to it: ticking the checkbox sets KaraokeLowGainSettings at once.
   */
  readonly room = inject(RoomClient);
}
