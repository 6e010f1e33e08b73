import type { BackgroundAnswer, BackgroundEffect, BackgroundOrder } from "./background-effect.ts";

const largestPicture = 1920;

/** Gives a camera's track another background. The work is done in a worker; no picture leaves the machine. */
export class BackgroundPipeline {
  static readonly isSupported = "MediaStreamTrackProcessor" in globalThis && "MediaStreamTrackGenerator" in globalThis;

  /** The processed picture. It ends with the camera's track, or with `stop`. */
  readonly track: MediaStreamTrack;
  readonly #worker: Worker;
  readonly #end = new AbortController();
  #changes = 0;

  /** Rejects where the browser can't do it; the camera's own track stays as it is. */
  static async start(camera: MediaStreamTrack, effect: BackgroundEffect<string>) {
    if (!BackgroundPipeline.isSupported) throw new Error("This browser can't change the background");
    const pipeline = new BackgroundPipeline();
    try {
      await pipeline.#connect(camera, effect);
      return pipeline;
    } catch (error) {
      pipeline.stop();
      throw error;
    }
  }

  readonly #generator = new MediaStreamTrackGenerator({ kind: "video" });

  constructor() {
    this.track = this.#generator;
    this.#worker = new Worker(new URL("./background.worker", import.meta.url), { type: "module" });
  }

  /** Resolves once the picture is loaded; of two changes in a row the later one holds. */
  async setEffect(effect: BackgroundEffect<string>) {
    const change = ++this.#changes;
    const loaded = await load(effect);
    if (change === this.#changes && !this.#end.signal.aborted) this.#order({ effect: loaded });
  }

  /** The camera's track goes on; who opened it ends it. */
  stop() {
    this.#end.abort();
    this.track.stop();
    this.#worker.terminate();
  }

  async #connect(camera: MediaStreamTrack, effect: BackgroundEffect<string>) {
    const started = new Promise<void>((done, failed) => {
      this.#worker.onmessage = ({ data }: MessageEvent<BackgroundAnswer>) =>
        "failure" in data ? failed(new Error(data.failure)) : done();
      this.#worker.onerror = () => failed(new Error("The background can't be drawn here"));
      this.#end.signal.addEventListener("abort", () => failed(new DOMException("Stopped", "AbortError")));
    });
    started.catch(() => {}); // told by the await below, unless the picture fails first
    const loaded = await load(effect);
    const { readable } = new MediaStreamTrackProcessor({ track: camera as MediaStreamVideoTrack, maxBufferSize: 1 });
    this.#order({ effect: loaded, streams: { camera: readable, processed: this.#generator.writable } });
    await started;
  }

  #order(order: BackgroundOrder) {
    const transfer: Transferable[] = [];
    if (order.streams) transfer.push(order.streams.camera, order.streams.processed);
    if ("picture" in order.effect) transfer.push(order.effect.picture);
    this.#worker.postMessage(order, transfer);
  }
}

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
