import type { MovingPicture } from "../../mix/moving-picture.ts";
import { analyseAnimations, sampleTimelines } from "./css-tracks.ts";
import { type Layout, layeredPicture } from "./layered-picture.ts";
import { layOut, overlayPage } from "./layout-frame.ts";
import { mayMove, seesWindow } from "./overlay-html.ts";
import { SampledPicture, samplesOf, stillSamples } from "./sampled-picture.ts";

const patience = 15_000;

let made = 0;

/** Pictures of one HTML element in one size. */
export class HtmlPicture {
  readonly source: string;
  readonly layout: Layout;
  readonly #onChange: () => void;
  readonly #end = new AbortController();
  /** Layers that move by themselves. */
  moving: MovingPicture | null = null;
  #sampled: SampledPicture | null = null;

  constructor(source: string, layout: Layout, onChange: () => void) {
    this.source = source;
    this.layout = layout;
    this.#onChange = () => {
      if (!this.#end.signal.aborted) onChange();
    };
    this.#prepare().catch((error: unknown) => {
      if (this.#end.signal.aborted) return;
      console.warn("An HTML layer is shown without its animations", error);
      this.#sample(stillSamples(overlayPage(source)));
    });
  }

  /** Somebody has to ask for it again and again, because it is drawn for each moment. */
  get isSampled() {
    return this.#sampled?.isMoving ?? false;
  }

  get isReady() {
    return this.moving !== null || !!this.#sampled?.shown;
  }

  /** There will be something to see. */
  get isComing() {
    return !this.isReady && !this.#sampled?.hasFailed;
  }

  /** The newest of those that are drawn one by one. */
  at(elapsed: number) {
    return this.#sampled?.at(elapsed) ?? null;
  }

  stop() {
    this.#end.abort();
  }

  async #prepare() {
    const page = overlayPage(this.source);
    if (!mayMove(this.source)) {
      this.#sample(stillSamples(page));
      return;
    }
    const { width, height, scale } = this.layout;
    const closing = new AbortController();
    const signal = AbortSignal.any([this.#end.signal, closing.signal, AbortSignal.timeout(patience)]);
    try {
      const inside = await layOut(page, width / scale, height / scale, signal);
      signal.throwIfAborted();
      const moving = seesWindow(this.source) ? null : analyseAnimations(inside);
      const tracks = moving && (await sampleTimelines(moving, signal));
      const samples = samplesOf(inside); // taking it apart stops its animations
      const layers = tracks && (await layeredPicture(inside, tracks, this.layout));
      if (this.#end.signal.aborted) return;
      if (layers) {
        this.moving = { ...layers, name: `moving ${String(++made)}` };
        this.#onChange();
      } else this.#sample(samples);
    } finally {
      closing.abort();
    }
  }

  #sample(samples: ReturnType<typeof stillSamples>) {
    this.#sampled = new SampledPicture(samples, this.layout, this.#onChange);
    this.#sampled.at(0);
  }
}
