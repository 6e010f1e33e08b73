import { inject, NgZone, Service } from "@angular/core";

const patience = 1000; // Milliseconds that a picture stays after the last wish, so that a short scroll doesn't stop it.

/** What somebody wants to see of a person. */
export interface Wish {
  /** The size, from 1 (the smallest) to 3; 0 for whatever comes. */
  camera?: number | undefined;
  screen?: true;
  /** Whether it leaves this page in a stream, where people stay even if this page's user has switched them off. */
  goesOut?: boolean;
}

/** The id for whoever shows something to all, in a wish that leaves the page. */
export const everyone = "everyone";

/** Who is to be seen on this page, and how large. The largest wish counts. Nobody is received without one. */
@Service()
export class PictureWishes {
  readonly #zone = inject(NgZone);
  readonly #wishes = new Map<string, Set<Wish>>();

  /** Adds a wish. Returns a function that ends it. */
  wish(peerId: string, wish: Wish) {
    const wishes = this.#wishes.get(peerId) ?? new Set();
    this.#wishes.set(peerId, wishes.add(wish));
    this.#redraw();
    return () => {
      setTimeout(() => {
        if (!wishes.delete(wish)) return;
        if (!wishes.size) this.#wishes.delete(peerId);
        this.#redraw();
      }, patience);
    };
  }

  /** `isSeen`: whether somebody looks at this page. Otherwise only wishes count that leave it. */
  isWanted(peerId: string, picture: "camera" | "screen", isSeen: boolean) {
    return this.#of(peerId, isSeen).some((wish) => wish[picture] !== undefined);
  }

  cameraOf(peerId: string, isSeen: boolean) {
    return Math.max(0, ...this.#of(peerId, isSeen).map(({ camera = 0 }) => camera));
  }

  goesOut(peerId: string) {
    return this.#of(peerId, false).length > 0;
  }

  #of(peerId: string, isSeen: boolean) {
    return [...(this.#wishes.get(peerId) ?? [])].filter(({ goesOut }) => isSeen || goesOut);
  }

  /** Redraws the page, as only then what comes in is compared with the wishes. */
  #redraw() {
    this.#zone.run(() => {
      queueMicrotask(() => {});
    });
  }
}
