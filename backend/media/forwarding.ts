import { monitorEventLoopDelay } from "node:perf_hooks";
import { again } from "../listeners.ts";
import type { MediaEngine } from "./media-engine.ts";

/** Milliseconds that the thread may be late, on average of a second, before it has too much to do. */
const mostLate = 50;
/** Pictures that are forwarded however late the thread is. */
const fewest = 50;

/** Which pictures are the last to give way: what is shown to all, such as a screen, and then whoever speaks to all. */
export const rank = { camera: 0, speaker: 1, show: 2 };

/** A picture that is forwarded. */
interface Picture {
  /** Its `rank` at this moment: people come onto a stage with their camera on. */
  readonly rank: () => number;
  /** Called when others need its place. */
  readonly end: () => void;
}

/** Everybody whose pictures count together: those of one host, within that of one event, and of one viewer. */
class Circle {
  size = 0;
  readonly within = new Map<string, Circle>();
  /** In the order in which they came. */
  readonly pictures = new Set<Picture>();

  get largest() {
    return [...this.within.values()].reduce((one, other) => (other.size > one.size ? other : one));
  }
}

/**
 * The pictures that an engine forwards at a time. When it is full, whoever has most gives one up, so somebody who is
 * alone may have all. Voices aren't counted.
 */
export class Forwarding {
  readonly #engine: Pick<MediaEngine, "mostPictures" | "isInThread">;
  readonly #all = new Circle();
  readonly #stop: () => void;
  #most: number;

  constructor(engine: Pick<MediaEngine, "mostPictures" | "isInThread">) {
    this.#engine = engine;
    this.#most = engine.mostPictures;
    this.#stop = engine.isInThread ? this.#followThread() : () => {};
  }

  close() {
    this.#stop();
  }

  /** Whether there is a place for one more. `owners` go from the widest circle to the one who sees the picture. */
  fits(owners: readonly string[], ownRank: number) {
    return this.#all.size < this.#most || this.#spare(owners, ownRank) !== undefined;
  }

  /** Takes a place. Returns a function that gives it back, or null if there is none. */
  take(owners: readonly string[], picture: Picture) {
    const ownRank = picture.rank();
    if (!this.fits(owners, ownRank)) return null;
    if (this.#all.size >= this.#most) this.#spare(owners, ownRank)?.end();
    let circle = this.#all;
    const circles = [circle];
    for (const owner of owners) {
      const next = circle.within.get(owner) ?? new Circle();
      circle.within.set(owner, next);
      circles.push((circle = next));
    }
    circle.pictures.add(picture);
    for (const one of circles) one.size++;
    return () => {
      if (!circle.pictures.delete(picture)) return;
      for (const one of circles) one.size--;
      for (const [depth, owner] of owners.entries())
        if (!circles[depth + 1]?.size) circles[depth]?.within.delete(owner);
    };
  }

  /**
   * Which picture has to give up its place: of whoever has most, the lowest in rank, and of these the last that came.
   * One who asks gets it only from others who have at least two more, or both would take the last place from each other
   * without end. For a picture of a higher rank, a lower one of the same viewer makes room.
   */
  #spare(asking?: readonly string[], ownRank = rank.camera) {
    let circle = this.#all;
    let isOthers = asking === undefined;
    for (let depth = 0; circle.within.size; depth++) {
      const own = circle.within.get(asking?.[depth] ?? "");
      const { largest } = circle;
      isOthers ||= largest.size >= (own?.size ?? 0) + 2;
      const next = isOthers ? largest : own;
      if (!next) return undefined;
      circle = next;
    }
    const pictures = [...circle.pictures].map((picture) => ({ picture, rank: picture.rank() }));
    const lowest = pictures.reduceRight((one, other) => (other.rank < one.rank ? other : one));
    return isOthers || lowest.rank < ownRank ? lowest.picture : undefined;
  }

  /** Allows fewer pictures each second while the thread that forwards them is late. */
  #followThread() {
    const delay = monitorEventLoopDelay({ resolution: 20 });
    delay.enable();
    const stop = again("Measuring the thread", 1000, () => {
      const { mostPictures } = this.#engine;
      const isLate = delay.mean / 1e6 > mostLate;
      delay.reset();
      this.#most = isLate ? Math.max(fewest, 0.9 * this.#most) : Math.min(mostPictures, this.#most + 1);
      for (let { size } = this.#all; size > this.#most; size--) this.#spare()?.end();
    });
    return () => {
      stop();
      delay.disable();
    };
  }
}
