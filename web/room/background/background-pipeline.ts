import { PicturePipeline } from "../media/picture-pipeline.ts";
import type { BackgroundEffect } from "./background-effect.ts";

const largestPicture = 1920;

/** Gives a camera's track another background. No picture leaves the machine. */
export class BackgroundPipeline {
  static #isSupported: boolean | undefined;

  readonly #pictures = new PicturePipeline<BackgroundEffect<ImageBitmap>>(
    new Worker(new URL("./background.worker", import.meta.url), { type: "module" }),
  );
  #changes = 0;

  /** Whoever finds people in pictures draws with WebGL. */
  static get isSupported() {
    return (this.#isSupported ??= PicturePipeline.isSupported && !!new OffscreenCanvas(1, 1).getContext("webgl2"));
  }

  /** Rejects where the browser can't do it; the camera's own track stays as it is. */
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

  /** The processed picture. It ends with the camera's track, or with `stop`. */
  get track() {
    return this.#pictures.track;
  }

  /** Resolves when the picture stands still, because the background can't be changed any more. */
  get failure() {
    return this.#pictures.failure;
  }

  /** Resolves once the picture is loaded; of two changes in a row the later one holds. */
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
