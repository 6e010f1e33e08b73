import { ChangeDetectionStrategy, Component, inject, Input } from "@angular/core";
import { mayInviteFromStage } from "../../../protocol/room/groups.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { RoomClient } from "../room-client.ts";
import { LocalTile } from "./local-tile.ts";
import { RemoteTile } from "./remote-tile.ts";

/** Another person, or null for me. */
export type Person = PeerRecord | null;

/** Somebody in the room as they are now, another person or me. It fills its place. */
@Component({
  selector: "person-tile",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [LocalTile, RemoteTile],
  template: `
    @if (peer; as peer) {
      <app-peer
        [peer]="peer"
        [producingAudio]="peer.isProducingAudio"
        [producingVideo]="peer.isProducingVideo"
        [sharingScreen]="peer.isSharingScreen"
        [producingPresentationAudio]="peer.isProducingPresentationAudio"
        [producingPresentationVideo]="peer.isProducingPresentationVideo"
        [isStagePeer]="standsOnStage"
        [isRectangle]="standsOnStage"
        [width]="width"
        [totalVideoCount]="roomClient.PS_peersTotalVideoCount"
        [bInviteOptionVisible]="canInvite(peer)"
      />
    } @else if (roomClient.ME_me; as me) {
      <app-me
        [name]="me.displayName"
        [videoTrack]="roomClient.ME_videoTrack"
        [audioTrack]="roomClient.ME_audioTrack"
        [secondVideoTrack]="roomClient.ME_secondVideoTrack"
        [isRectangle]="standsOnStage"
        [width]="width"
      />
    }
  `,
  styles: `
    :host {
      display: block;
      width: 100%;
      height: 100%;
    }
    app-peer,
    app-me {
      width: 100%;
      height: 100%;
    }
  `,
})
export class PersonTile {
  readonly roomClient = inject(RoomClient);
  @Input({ required: true }) peer: Person = null;
  @Input() width = 0;
  @Input() isOnStage = false;

  /** Whether they are on the stage, which may not have a place of its own. */
  get standsOnStage() {
    const { GS_panelGroupPeers, GS_isMeInPanelGroup } = this.roomClient;
    return this.isOnStage || (this.peer ? GS_panelGroupPeers.includes(this.peer) : GS_isMeInPanelGroup);
  }

  /** Whether I can invite them. Only hosts let people in from the lobby. */
  canInvite(peer: PeerRecord) {
    const { GS_isMeInPanelGroup, isHostOrCoHost, ME_me, Event_mode } = this.roomClient;
    if (this.#isInMyGroup(peer) || GS_isMeInPanelGroup) return false;
    return this.standsOnStage ? mayInviteFromStage(ME_me, Event_mode) : peer.iGroupId !== null || isHostOrCoHost;
  }

  #isInMyGroup({ iGroupId }: PeerRecord) {
    const { GS_myGroupId } = this.roomClient;
    return GS_myGroupId !== null && iGroupId === GS_myGroupId;
  }
}
