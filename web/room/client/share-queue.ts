import { inject, Service } from "@angular/core";
import { EventKind } from "../../../protocol/enumerations.ts";
import { Consumers } from "./consumers.ts";
import { GroupList } from "./group-list.ts";
import { Peers } from "./peers.ts";
import { Receiving } from "./receiving.ts";
import { isWholeScreen } from "./screen-capture.ts";
import { ScreenShare } from "./screen-share.ts";
import { RoomSession } from "./session.ts";

export interface ShareScreenQueueEntry {
  peerId: string;
  videoTrack: MediaStreamTrack | null;
}

/** Which shared screen has the large place in a meeting. My own and those of my group queue for it. */
@Service()
export class ShareQueue {
  readonly #session = inject(RoomSession);
  readonly #peers = inject(Peers);
  readonly #groups = inject(GroupList);
  readonly #share = inject(ScreenShare);
  readonly #consumers = inject(Consumers);
  readonly #receiving = inject(Receiving);
  #order: readonly string[] = [];

  /** Shared screens in their order. The first one is shown large; newcomers go to the end. */
  get ME_shareScreenPeerList(): ShareScreenQueueEntry[] {
    const shared = new Map(this.#shared.map((entry) => [entry.peerId, entry]));
    this.#order = [...new Set([...this.#order.filter((peerId) => shared.has(peerId)), ...shared.keys()])];
    return this.#order.flatMap((peerId) => shared.get(peerId) ?? []);
  }

  get ME_fullShareScreenPeerId() {
    return this.ME_shareScreenPeerList[0]?.peerId ?? null;
  }

  addToShareScreenQueueList({ peerId }: ShareScreenQueueEntry) {
    this.#order = [...new Set([...this.#order, peerId])];
  }

  addPeerToStartInShareScreenQueueList({ peerId }: ShareScreenQueueEntry) {
    this.#order = [...new Set([peerId, ...this.#order])];
  }

  /** Moves a screen to the end of the queue while it is still shared. */
  removeFromShareScreenQueueList(peerId: string) {
    this.#order = this.#order.filter((id) => id !== peerId);
  }

  get #shared(): ShareScreenQueueEntry[] {
    if (this.#session.Event_mode !== EventKind.Normal) return [];
    const { ME_me: me } = this.#session;
    const { ME_secondVideoTrack: own } = this.#share;
    const mine = me && own && !isWholeScreen(own) ? [{ peerId: me.id, videoTrack: own }] : [];
    const { PS_peersVideoDisabledLocallyStatus: off } = this.#receiving;
    const others = Object.entries(this.#consumers.PS_peersSScreenTracks).flatMap(([peerId, videoTrack]) => {
      const isOfMyGroup = this.#peers.peerOf(peerId)?.iGroupId === this.#groups.GS_myGroupId;
      return videoTrack && isOfMyGroup && !off[peerId] ? { peerId, videoTrack } : [];
    });
    return [...mine, ...others];
  }
}
