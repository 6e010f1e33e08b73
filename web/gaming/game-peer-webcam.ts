import { ChangeDetectionStrategy, Component, inject, Input, type OnChanges, type OnDestroy } from "@angular/core";
import { PictureWishes } from "../room/client/picture-wishes.ts";
import { RoomClient } from "../room/room-client.ts";
import { connectPeer } from "../room/tiles/peer-media.ts";
import { VideoPlayer } from "../room/tiles/video-player.ts";

/** The face of a player, over the own game. */
@Component({
  selector: "game-peer-webcam",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [VideoPlayer],
  template: `
    @if (videoTrack; as track) {
      <video-player [videoTrack]="track" [class.mirror]="isMeWebCam && room.isMirrorMyVideo" />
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
  #end = () => {};

  @Input() isMeWebCam = false;
  @Input() isPeerWebCam = false;
  @Input() peerId = "";

  ngOnChanges() {
    this.#end();
    const peer = this.isPeerWebCam && this.room.peerOf(this.peerId);
    if (!peer) return;
    connectPeer(this.room, peer, "webcam"); // of a crowd not everybody has a tile
    this.#end = this.#wishes.wish(this.peerId, 1);
  }

  ngOnDestroy() {
    this.#end();
  }

  get videoTrack() {
    if (this.isMeWebCam) return this.room.ME_videoTrack;
    return (this.isPeerWebCam && this.room.PS_peersVideoTracks[this.peerId]) || null;
  }
}
