/*
 * Shows the camera of one player, either one's own or a peer's, and takes no room while there is
 * no picture. For a peer it also keeps a wish for their camera, which lasts as long as the inputs
 * stay the same and ends with the component.
 */
import { ChangeDetectionStrategy, Component, inject, Input, type OnChanges, type OnDestroy } from "@angular/core";
import { PictureWishes } from "../room/client/picture-wishes.ts";
import { RoomClient } from "../room/room-client.ts";
import { VideoPlayer } from "../room/tiles/video-player.ts";

/** A player's face over their game. */
@Component({
  selector: "game-peer-webcam",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [VideoPlayer],
  template: `
    @if (videoTrack; as track) {
      <video-player [videoTrack]="track" [class.mirror]="isMeWebCam && room.isMirrored" />
    }
  `,
  styles: `
    :host {
      display: block;
      aspect-ratio: 16 / 9;
    }
    :host:not(:has(video)) {
      display: none;
    }
    video-player {
      display: block;
      height: 100%;
      overflow: hidden;
      border-radius: var(--mat-sys-corner-small);
      box-shadow: 0 0 0 1px var(--vimo-tile-edge);
    }
    .mirror {
      transform: scaleX(-1);
    }
  `,
})
export class GamePeerWebcamComponent implements OnChanges, OnDestroy {
  readonly room = inject(RoomClient);
  readonly #wishes = inject(PictureWishes);
  /**
   * Ends the current wish. It starts as an empty function, so the first change and the end of the
   * component can call it unasked.
   */
  #end = () => {};

  @Input() isMeWebCam = false;
  @Input() isPeerWebCam = false;
  @Input() peerId = "";

  ngOnChanges() {
    // The old wish ends before a new one is made. Otherwise the one for the former `peerId` would
    // be left with nobody to end it.
    this.#end();
    this.#end = this.isPeerWebCam ? this.#wishes.wish(this.peerId, { camera: 1 }) : () => {};
  }

  ngOnDestroy() {
    this.#end();
  }

  get videoTrack() {
    // One's own picture goes first if both flags are set. With neither flag, or without a track
    // for the peer, the result is null and the template draws no video.
    if (this.isMeWebCam) return this.room.ME_videoTrack;
    return (this.isPeerWebCam && this.room.PS_peersVideoTracks[this.peerId]) || null;
  }
}
