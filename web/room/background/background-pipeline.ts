import { PicturePipeline } from "../media/picture-pipeline.ts";
import type { BackgroundEffect } from "./background-effect.ts";

const largestPicture = 1920;

/** Gives a camera's track another background, on this machine alone. */
export class BackgroundPipeline {
  static #isSupported: boolean | undefined;

  readonly #pictures = new PicturePipeline<BackgroundEffect<ImageBitmap>>(
    new Worker(new URL("./background.worker", import.meta.url), { type: "module" }),
  );
  #changes = 0;

  /** Whether the browser can do it. Finding people in pictures needs WebGL. */
  static get isSupported() {
    return (this.#isSupported ??= PicturePipeline.isSupported && !!new OffscreenCanvas(1, 1).getContext("webgl2"));
  }

  /** Starts it. Rejects where the browser can't do it, and leaves the camera's own track as it is. */
  static async start(camera: MediaStreamTrack, effect: BackgroundEffect<string>) {
    if (!BackgroundPipeline.isSupported) throw new Error("This browser can't change the background");
    const pipeline = new BackgroundPipeline();
    try {
      const loaded = await load(effect);
      await pipeline.#pictures.start([camera], loaded, transferred(loaded));
      return pipeline;
    } catch (error) {
      pipeline.stop();
      throw error;
    }
  }

  /** The picture with its new background. It ends with the camera's track, or with `stop`. */
  get track() {
    return this.#pictures.track;
  }

  /** Resolves if the background can't be changed any more, so that the picture stands still. */
  get failure() {
    return this.#pictures.failure;
  }

  /** Resolves once the picture is loaded. Of two changes in a row, the later one holds. */
  async setEffect(effect: BackgroundEffect<string>) {
    const change = ++this.#changes;
    const loaded = await load(effect);
    if (change === this.#changes) this.#pictures.order(loaded, transferred(loaded));
  }

  stop() {
    this.#pictures.stop();
  }
}

const transferred = (effect: BackgroundEffect<ImageBitmap>) => ("picture" in effect ? [effect.picture] : []);

async function load(effect: BackgroundEffect<string>): Promise<BackgroundEffect<ImageBitmap>> {
  if ("blur" in effect) return effect;
  const image = new Image();
  image.src = effect.picture;
  await image.decode();
  const shrink = Math.min(1, largestPicture / Math.max(image.naturalWidth, image.naturalHeight));
  const picture = await createImageBitmap(image, {
    resizeWidth: Math.round(image.naturalWidth * shrink),
    resizeHeight: Math.round(image.naturalHeight * shrink),
    resizeQuality: "high",
  });
  return { picture };
}
