import { inject, Service } from "@angular/core";
import { Consumers } from "./consumers.ts";
import { Peers } from "./peers.ts";
import { VideoLayers } from "./video-layers.ts";

const patience = 1000; // a short scroll past a tile doesn't stop its picture

/** Who is to be seen on this page, and how large. The largest wish counts; whom nobody wishes to see is paused. */
@Service()
export class PictureWishes {
  readonly #peers = inject(Peers);
  readonly #consumers = inject(Consumers);
  readonly #layers = inject(VideoLayers);
  readonly #wishes = new Map<string, Set<{ layer: number }>>();
  readonly #paused = new Set<string>();

  /** From 1, the smallest picture, to 3; 0 takes it as it comes. Returns what ends the wish. */
  wish(peerId: string, layer: number) {
    const wish = { layer };
    const wishes = this.#wishes.get(peerId) ?? new Set();
    this.#wishes.set(peerId, wishes.add(wish));
    if (this.#isPaused(peerId) || this.#paused.has(peerId)) void this.#resume(peerId);
    this.#ask(peerId, wishes);
    return () => {
      if (!wishes.delete(wish)) return;
      if (wishes.size) this.#ask(peerId, wishes);
      else setTimeout(() => this.#end(peerId, wishes), patience);
    };
  }

  /** Nobody has switched this participant off: until their video goes on, tiles keep its last picture. */
  hasPaused(peerId: string) {
    return this.#paused.has(peerId);
  }

  #ask(peerId: string, wishes: ReadonlySet<{ layer: number }>) {
    const largest = Math.max(...[...wishes].map(({ layer }) => layer));
    if (largest) void this.#layers.setLayerOfPeer(peerId, largest - 1, largest - 1);
  }

  #end(peerId: string, wishes: ReadonlySet<unknown>) {
    if (wishes.size || this.#wishes.get(peerId) !== wishes) return;
    this.#wishes.delete(peerId);
    if (!this.#peers.peerOf(peerId)) return;
    if (!this.#consumers.PS_peersVideoDisabledLocallyStatus[peerId]) this.#paused.add(peerId);
    this.#consumers.disablePeersVideoLocally([peerId]);
  }

  async #resume(peerId: string) {
    await this.#consumers.enablePeersVideoLocally([peerId], true);
    if (this.#wishes.has(peerId)) this.#paused.delete(peerId);
  }

  #isPaused(peerId: string) {
    const { PS_peersVideoDisabledLocallyStatus: off, PS_peersVideoDisabledManually: byChoice } = this.#consumers;
    return off[peerId] && !byChoice[peerId];
  }
}
