import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { RoomClient } from "../../room/room-client.ts";

/** The player on the page of whoever presents a video. What plays here goes out to everyone. */
@Component({
  selector: "song-player",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton],
  template: `
    <video
      #player
      takesMarks
      id="presentationShareVideo"
      aria-label="The video that everyone sees"
      crossorigin="anonymous"
      controls
      autoplay
      playsinline
      [src]="room.presentedFile"
      [volume]="0.2"
      (loadedmetadata)="shape.emit(player.videoWidth / player.videoHeight)"
      (playing)="room.presentPlayer(player)"
      (error)="room.refusePresentedFile()"
    ></video>
    <button matButton="filled" class="vimo-small vimo-danger" (click)="room.stopPlaylistVideo()">Stop sharing</button>
  `,
  styles: `
    :host {
      position: relative;
      display: block;
    }
    button {
      position: absolute;
      top: var(--vimo-space-3);
      right: var(--vimo-space-3);
    }
    video {
      display: block;
      width: 100%;
      height: 100%;
      border-radius: var(--mat-sys-corner-medium);
      background: #000;
    }
  `,
})
export class SongPlayer {
  readonly room = inject(RoomClient);
  @Output() readonly shape = new EventEmitter<number>();
}
