import { bitmapOf, type PaintedItems } from "./painting.ts";
import type { Mixer } from "./picture-mixer.ts";

interface Frame {
  width: number;
  height: number;
  fps: number;
}

/** Keeps a mixer in line with a scene: it gets each track and picture once, and loses what nothing needs any more. */
export class ShownScene {
  readonly #mixer: Mixer;
  readonly #fed = new Map<string, MediaStreamTrack>();
  readonly #painted = new Set<string>();
  #shown = "";

  constructor(mixer: Mixer) {
    this.#mixer = mixer;
  }

  /** By their names in the scene. Where the track is missing for a while, its last picture stays. */
  feed(tracks: ReadonlyMap<string, MediaStreamTrack | null>) {
    for (const name of this.#fed.keys()) {
      if (tracks.has(name)) continue;
      this.#mixer.drop(name);
      this.#fed.delete(name);
    }
    for (const [name, track] of tracks) {
      if (!track || this.#fed.get(name) === track) continue;
      this.#fed.set(name, track);
      this.#mixer.feed(name, track);
    }
  }

  show({ items, paintings, isSampled = false }: PaintedItems, { width, height, fps }: Frame) {
    const key = JSON.stringify([width, height, fps, items]);
    if (key === this.#shown) return;
    this.#shown = key;
    for (const [name, painting] of paintings) {
      if (this.#painted.has(name)) continue;
      this.#painted.add(name);
      this.#mixer.paint(name, "paint" in painting ? bitmapOf(painting) : painting);
    }
    this.#mixer.show({ width, height, items, isSampled }, fps);
    for (const name of this.#painted) {
      if (paintings.has(name)) continue;
      this.#painted.delete(name);
      this.#mixer.drop(name);
    }
  }
}
