/*
 * Shows whoever hosts the game in a tile of fixed shape: the local tile if that is the viewer,
 * otherwise the remote tile of the host's peer. Nothing is drawn in campus mode, before the own
 * peer is known, or while no host peer is there.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { RoomClient } from "../../room/room-client.ts";
import { LocalTile } from "../../room/tiles/local-tile.ts";
import { RemoteTile } from "../../room/tiles/remote-tile.ts";

/** The trivia host's tile, for all groups. */
@Component({
  selector: "trivia-host-peer",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [LocalTile, RemoteTile],
  template: `
    @if (!isCampus && roomClient.ME_me; as me) {
      @if (me.isTriviaHost) {
        <app-me
          [name]="me.displayName"
          [videoTrack]="roomClient.ME_videoTrack"
          [audioTrack]="roomClient.ME_audioTrack"
          [secondVideoTrack]="roomClient.ME_secondVideoTrack"
          [isRectangle]="true"
          [width]="180"
        />
      } @else if (roomClient.PS_triviaHostPeer; as peer) {
        <app-peer
          [peer]="peer"
          [producingAudio]="peer.isProducingAudio"
          [producingVideo]="peer.isProducingVideo"
          [sharingScreen]="peer.isSharingScreen"
          [isRectangle]="true"
          [width]="180"
          [bInviteOptionVisible]="false"
        />
      }
    }
  `,
  styles: `
    :host {
      display: block;
    }
    app-me,
    app-peer {
      width: 100%;
      height: 100%;
    }
  `,
})
export class TriviaHostPeer {
  readonly roomClient = inject(RoomClient);

  /**
   * The template tests this before the own peer in one condition. In campus mode that condition is
   * false, and otherwise its value is the own peer, which the block then uses as "me".
   */
  get isCampus() {
    return this.roomClient.TS_isCampusTriviaMode;
  }
}
