import { monitorEventLoopDelay } from "node:perf_hooks";
import { again } from "../listeners.ts";
import type { MediaEngine } from "./media-engine.ts";

/** In milliseconds, on average of a second: a thread that is so late has too much to do. */
const mostLate = 50;
/** However late it is. */
const fewest = 50;

/** Whose pictures flow: a host's, in it an event's, in it a viewer's. */
class Circle {
  size = 0;
  readonly within = new Map<string, Circle>();
  /** What ends each, the first one first. */
  readonly pictures = new Set<() => void>();

  get largest() {
    return [...this.within.values()].reduce((one, other) => (other.size > one.size ? other : one));
  }
}

/**
 * The pictures that an engine forwards at a time. When it is full, whoever has most gives one up; who is here alone may
 * have all. Voices aren't counted.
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

  /** For `owners`, from the widest circle to the one who sees it. */
  fits(owners: readonly string[]) {
    return this.#all.size < this.#most || this.#spare(owners) !== undefined;
  }

  /** Answers with what gives the place back, and null when there is none. `end` closes the picture once others need it. */
  take(owners: readonly string[], end: () => void) {
    if (!this.fits(owners)) return null;
    if (this.#all.size >= this.#most) this.#spare(owners)?.();
    let circle = this.#all;
    const circles = [circle];
    for (const owner of owners) {
      const next = circle.within.get(owner) ?? new Circle();
      circle.within.set(owner, next);
      circles.push((circle = next));
    }
    circle.pictures.add(end);
    for (const one of circles) one.size++;
    return () => {
      if (!circle.pictures.delete(end)) return;
      for (const one of circles) one.size--;
      for (const [depth, owner] of owners.entries())
        if (!circles[depth + 1]?.size) circles[depth]?.within.delete(owner);
    };
  }

  /**
   * The first picture of whoever has most. Who asks gets it from others who have at least two more: else both would take
   * the last place from each other without end.
   */
  #spare(asking?: readonly string[]) {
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
    const [first] = circle.pictures;
    return isOthers ? first : undefined;
  }

  /** Where everybody waits for the thread that forwards, it takes fewer each second until it is in time again. */
  #followThread() {
    const delay = monitorEventLoopDelay({ resolution: 20 });
    delay.enable();
    const stop = again("Measuring the thread", 1000, () => {
      const { mostPictures } = this.#engine;
      const isLate = delay.mean / 1e6 > mostLate;
      delay.reset();
      this.#most = isLate ? Math.max(fewest, 0.9 * this.#most) : Math.min(mostPictures, this.#most + 1);
      for (let { size } = this.#all; size > this.#most; size--) this.#spare()?.();
    });
    return () => {
      stop();
      delay.disable();
    };
  }
}
