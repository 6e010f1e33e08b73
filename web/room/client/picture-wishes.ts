import { inject, NgZone, Service } from "@angular/core";

const patience = 1000; // a short scroll past a tile doesn't stop its picture

/** What of somebody is to be seen. */
export interface Wish {
  /** In which size, from 1, the smallest, to 3; 0 takes it as it comes. */
  camera?: number | undefined;
  screen?: true;
  /** It leaves this page, by a stream or a programme: whom its user switches off here stays in it, and heard. */
  goesOut?: boolean;
}

/** Stands for whoever shows something to all, in a wish that goes out. */
export const everyone = "everyone";

/** Who is to be seen on this page, and how large. The largest wish counts; whom nobody wishes to see doesn't come in. */
@Service()
export class PictureWishes {
  readonly #zone = inject(NgZone);
  readonly #wishes = new Map<string, Set<Wish>>();

  /** Returns what ends the wish. */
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

  /** `isSeen`: who looks at this page counts. */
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

  /** What comes in is compared with the wishes when the page is drawn, which a wish alone doesn't bring about. */
  #redraw() {
    this.#zone.run(() => {
      queueMicrotask(() => {});
    });
  }
}
