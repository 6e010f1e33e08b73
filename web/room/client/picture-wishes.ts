import { inject, NgZone, Service } from "@angular/core";
import { VideoLayers } from "./video-layers.ts";

const patience = 1000; // a short scroll past a tile doesn't stop its picture

/** What of somebody is to be seen. */
export interface Wish {
  /** In which size, from 1, the smallest, to 3; 0 takes it as it comes. */
  camera?: number | undefined;
  screen?: number | undefined;
  /** It leaves this page, by a stream or a programme: whom its user switches off here stays in it, and heard. */
  goesOut?: boolean;
}

/** Who is to be seen on this page, and how large. The largest wish counts; whom nobody wishes to see doesn't come in. */
@Service()
export class PictureWishes {
  readonly #layers = inject(VideoLayers);
  readonly #zone = inject(NgZone);
  readonly #wishes = new Map<string, Set<Wish>>();

  /** Returns what ends the wish. */
  wish(peerId: string, wish: Wish) {
    const wishes = this.#wishes.get(peerId) ?? new Set();
    this.#wishes.set(peerId, wishes.add(wish));
    this.#changed(peerId);
    return () => {
      setTimeout(() => {
        if (!wishes.delete(wish)) return;
        if (!wishes.size) this.#wishes.delete(peerId);
        this.#changed(peerId);
      }, patience);
    };
  }

  /** `isSeen`: who looks at this page counts. */
  isWanted(peerId: string, picture: "camera" | "screen", isSeen: boolean) {
    return this.#of(peerId).some((wish) => wish[picture] !== undefined && (isSeen || wish.goesOut));
  }

  goesOut(peerId: string) {
    return this.#of(peerId).some(({ goesOut }) => goesOut);
  }

  /** What comes in is compared with the wishes when the page is drawn, which a wish alone doesn't bring about. */
  #changed(peerId: string) {
    const largest = Math.max(0, ...this.#of(peerId).map(({ camera = 0 }) => camera));
    if (largest) void this.#layers.setLayerOfPeer(peerId, largest - 1, largest - 1);
    this.#zone.run(() => {
      queueMicrotask(() => {});
    });
  }

  #of(peerId: string) {
    return [...(this.#wishes.get(peerId) ?? [])];
  }
}
