import { inject, Service } from "@angular/core";
import { EventKind } from "../../../protocol/enumerations.ts";
import { Session } from "./session.ts";
import type { Topic } from "./topic.ts";

export interface ShareScreenQueueEntry {
  peerId: string;
  videoTrack: MediaStreamTrack | null;
}

class ShareQueueFields {
  /** Shared screens in their order; the first is shown large. */
  ME_shareScreenPeerList: ShareScreenQueueEntry[] = [];
  ME_fullShareScreenPeerId: string | null = null;
}

@Service()
export class ShareQueue extends ShareQueueFields implements Topic {
  readonly #session = inject(Session);

  readonly notifications = {
    peerClosed: ({ peerId }: { peerId: string }) => this.removeFromShareScreenQueueList(peerId),
  };

  clear() {
    Object.assign(this, new ShareQueueFields());
  }

  addToShareScreenQueueList(entry: ShareScreenQueueEntry) {
    if (this.#session.Event_mode !== EventKind.Normal || !entry.peerId) return;
    const queued = this.ME_shareScreenPeerList.some(({ peerId }) => peerId === entry.peerId);
    this.#take(queued ? this.ME_shareScreenPeerList : [...this.ME_shareScreenPeerList, entry]);
  }

  addPeerToStartInShareScreenQueueList(entry: ShareScreenQueueEntry) {
    if (this.#session.Event_mode !== EventKind.Normal || !entry.peerId) return;
    this.#take([entry, ...this.#without(entry.peerId)]);
  }

  removeFromShareScreenQueueList(peerId: string) {
    if (peerId) this.#take(this.#without(peerId));
  }

  #without(peerId: string) {
    return this.ME_shareScreenPeerList.filter((entry) => entry.peerId !== peerId);
  }

  #take(list: ShareScreenQueueEntry[]) {
    this.ME_shareScreenPeerList = list;
    this.ME_fullShareScreenPeerId = list[0]?.peerId ?? null;
  }
}
