import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { RoomClient } from "../../room/room-client.ts";

/** The player on the page of whoever presents a video. What plays here goes out to everyone. */
@Component({
  selector: "song-player",
  changeDetection: ChangeDetectionStrategy.Eager,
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
  `,
  styles: `
    :host {
      display: block;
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
