import { CanvasMixer } from "./canvas-mixer.ts";
import { bitmapOf, type PaintedItems } from "./painting.ts";
import { type CountListener, type Mixer, PictureMixer } from "./picture-mixer.ts";
import type { Scene } from "./scene.ts";

/** Milliseconds that a mixer must have worked to be replaced, as it would only fail again. */
const leastLife = 30_000;

interface Frame {
  width: number;
  height: number;
  fps: number;
}

/**
 * A scene on a track. Its mixer gets each source and picture once, and loses what isn't needed any more. If it fails,
 * another one goes on with a new track.
 */
export class ShownScene {
  readonly #told: CountListener;
  readonly #renewed: (track: MediaStreamTrack | null) => void;
  #mixer: Mixer;
  readonly #fed = new Map<string, MediaStreamTrack>();
  readonly #painted = new Set<string>();
  #shown = "";
  #isOver = false;

  /** `told` updates and feeds the scene. `renewed` gets a new track, or null when the picture stands still for good. */
  constructor(told: CountListener, renewed: (track: MediaStreamTrack | null) => void) {
    this.#told = told;
    this.#renewed = renewed;
    this.#mixer = this.#newMixer();
  }

  get track() {
    return this.#mixer.track;
  }

  /** Resolves once there are pictures. */
  async start(fps: number) {
    const mixer = this.#mixer;
    await mixer.start(fps);
    const startedAt = performance.now();
    void mixer.failure?.then((error) => this.#replace(mixer, fps, startedAt, error));
  }

  snapshot(scene: Scene) {
    return this.#mixer.snapshot(scene);
  }

  stop() {
    this.#isOver = true;
    this.#mixer.stop();
  }

  /** Updates the tracks, by their names in the scene. Without a track, its last picture stays. */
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

  #newMixer(): Mixer {
    return new (PictureMixer.isSupported ? PictureMixer : CanvasMixer)(this.#told);
  }

  async #replace(former: Mixer, fps: number, startedAt: number, error: Error) {
    if (this.#isOver) return;
    console.error("[mixer]", error);
    if (performance.now() - startedAt < leastLife) {
      this.#renewed(null);
      return;
    }
    this.#mixer = this.#newMixer();
    this.#fed.clear();
    this.#painted.clear();
    this.#shown = "";
    this.#told({ made: 0, painted: 0, seen: [] });
    const isRunning = await this.start(fps).then(
      () => true,
      () => false,
    );
    if (!this.#isOver) this.#renewed(isRunning ? this.track : null);
    former.stop();
  }
}
