import type { MovingPicture } from "../../mix/moving-picture.ts";
import { analyseAnimations, sampleTimelines } from "./css-tracks.ts";
import { type Layout, layeredPicture } from "./layered-picture.ts";
import { layOut, overlayPage } from "./layout-frame.ts";
import { mayMove, seesWindow } from "./overlay-html.ts";
import { SampledPicture, samplesAtRest, samplesOf, stillSamples } from "./sampled-picture.ts";

/** Milliseconds for taking a picture apart into layers. */
const patience = 15_000;
/** Milliseconds after which it is shown anyway, as well as a busy computer can. */
const wait = 1000;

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
      this.#sample(samplesAtRest(overlayPage(source)));
    });
  }

  /** Whether it is drawn for each moment, so that somebody has to ask for it again and again. */
  get isSampled() {
    return this.#sampled?.isMoving ?? false;
  }

  get isReady() {
    return this.moving !== null || !!this.#sampled?.shown;
  }

  /** Whether there will be something to show. */
  get isComing() {
    return !this.isReady && !this.#sampled?.hasFailed;
  }

  /** The newest picture, if they are drawn one by one. */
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
    let meanwhile: ReturnType<typeof setTimeout> | undefined;
    try {
      const signal = AbortSignal.any([this.#end.signal, closing.signal]);
      const inside = await layOut(page, width / scale, height / scale, signal);
      const samples = samplesOf(inside);
      meanwhile = setTimeout(() => this.#sample(samples), wait);
      const layers = await this.#layersOf(inside);
      if (this.#end.signal.aborted) return;
      if (layers) {
        this.moving = { ...layers, name: `moving ${String(++made)}` };
        this.#sampled = null;
        this.#onChange();
      } else if (!this.#sampled) this.#sample(samples);
    } finally {
      clearTimeout(meanwhile);
      closing.abort();
    }
  }

  /** The layers; null when it can't be taken apart, or not soon. */
  async #layersOf(inside: Document) {
    const signal = AbortSignal.any([this.#end.signal, AbortSignal.timeout(patience)]);
    try {
      const moving = seesWindow(this.source) ? null : analyseAnimations(inside);
      const tracks = moving && (await sampleTimelines(moving, signal));
      return tracks && (await layeredPicture(inside, tracks, this.layout));
    } catch (error) {
      if (!this.#end.signal.aborted) console.warn("An HTML layer is drawn picture by picture", error);
      return null;
    }
  }

  #sample(samples: ReturnType<typeof stillSamples>) {
    this.#sampled = new SampledPicture(samples, this.layout, this.#onChange);
    this.#sampled.at(0);
  }
}
