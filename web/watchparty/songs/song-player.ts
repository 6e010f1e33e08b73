/*
 * Plays the presented file on the presenter's own page and reports the player's events to the room
 * client. Once the metadata is there, the parent learns the picture's shape; when playing begins,
 * the video element itself is handed over to be presented. A file that fails to load or play is
 * reported too, and the stop button ends the sharing.
 */
import { ChangeDetectionStrategy, Component, ElementRef, EventEmitter, inject, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { RoomClient } from "../../room/room-client.ts";
import { FillScreenButton } from "../../room/tiles/fill-screen-button.ts";

/** The player on the page of whoever presents a video. What plays here goes out to everyone. */
@Component({
  selector: "song-player",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [FillScreenButton, MatButton],
  template: `
    <video
      #player
      takesMarks
      id="presentationShareVideo"
      aria-label="The video that everyone sees"
      crossorigin="anonymous"
      controls
      controlslist="nofullscreen"
      autoplay
      playsinline
      [src]="room.presentedFile"
      [volume]="0.2"
      (loadedmetadata)="shape.emit(player.videoWidth / player.videoHeight)"
      (playing)="room.presentPlayer(player)"
      (error)="room.refusePresentedFile()"
    ></video>
    <div class="keys">
      <button matButton="filled" class="vimo-small vimo-danger" (click)="room.stopPlaylistVideo()">Stop sharing</button>
      <fill-screen-button [place]="place" />
    </div>
  `,
  styles: `
    :host {
      position: relative;
      display: block;
    }
    .keys {
      position: absolute;
      display: flex;
      gap: var(--vimo-space-2);
      top: calc(var(--vimo-space-3) + var(--under-header, 0px));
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
  /**
   * The host element, not the video, goes to the full-screen button, so the buttons lying over the
   * picture belong to the same place.
   */
  readonly place = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * Emits width divided by height: a video of 1920 by 1080 gives about 1.78.
   */
  @Output() readonly shape = new EventEmitter<number>();
}
