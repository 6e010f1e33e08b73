import { inject, Service } from "@angular/core";
import { RoomClient } from "../room-client.ts";

const patience = 1000; // a short scroll past a tile doesn't stop its picture

/** Pauses the video of participants whom no tile on this page shows. */
@Service()
export class TileSight {
  readonly #room = inject(RoomClient);
  readonly #observer = new IntersectionObserver((entries) => {
    for (const { target, isIntersecting } of entries) this.#sees(target, isIntersecting);
  });
  readonly #peers = new WeakMap<Element, string>();
  readonly #seen = new Map<string, Set<Element>>();
  readonly #paused = new Set<string>();

  watch(tile: Element, peerId: string) {
    this.#peers.set(tile, peerId);
    this.#observer.observe(tile);
    return () => {
      this.#observer.unobserve(tile);
      this.#sees(tile, false);
    };
  }

  /** Nobody has switched this participant off: until their video goes on, tiles keep its last picture. */
  hasPaused(peerId: string) {
    return this.#paused.has(peerId);
  }

  #sees(tile: Element, isVisible: boolean) {
    const peerId = this.#peers.get(tile);
    if (!peerId) return;
    const tiles = this.#seen.get(peerId) ?? new Set();
    this.#seen.set(peerId, tiles);
    if (isVisible) {
      tiles.add(tile);
      if (this.#isPaused(peerId)) void this.#resume(peerId);
      return;
    }
    tiles.delete(tile);
    setTimeout(() => {
      if (tiles.size || this.#seen.get(peerId) !== tiles) return;
      this.#seen.delete(peerId);
      if (!this.#room.peerOf(peerId)) return;
      if (!this.#room.PS_peersVideoDisabledLocallyStatus[peerId]) this.#paused.add(peerId);
      this.#room.disablePeersVideoLocally([peerId]);
    }, patience);
  }

  async #resume(peerId: string) {
    await this.#room.enablePeersVideoLocally([peerId], true);
    this.#paused.delete(peerId);
  }

  #isPaused(peerId: string) {
    return this.#room.PS_peersVideoDisabledLocallyStatus[peerId] && !this.#room.PS_peersVideoDisabledManually[peerId];
  }
}
