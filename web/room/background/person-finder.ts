import { ImageSegmenter } from "@mediapipe/tasks-vision";
import { canvasContext } from "./canvas-context.ts";
import { withDescription } from "./model-description.ts";

const width = 256;
const height = 144;

/** Tells for each point of a picture how surely a person is there. */
export class PersonFinder {
  readonly #segmenter: ImageSegmenter;
  readonly #small = new OffscreenCanvas(width, height);
  readonly #context = canvasContext(this.#small);
  readonly #mask = new OffscreenCanvas(width, height);
  readonly #maskContext = canvasContext(this.#mask);
  readonly #pixels = new ImageData(width, height);
  #last = 0;

  static async load() {
    const files = new URL("/assets/background/", location.origin).href;
    const model = await fetch(`${files}selfie_segmentation_landscape.tflite`);
    if (!model.ok) throw new Error("The model that finds people in pictures can't be loaded");
    const segmenter = await ImageSegmenter.createFromOptions(
      {
        wasmLoaderPath: `${files}vision_wasm_module_internal.js`,
        wasmBinaryPath: `${files}vision_wasm_module_internal.wasm`,
      },
      {
        baseOptions: { modelAssetBuffer: withDescription(new Uint8Array(await model.arrayBuffer())), delegate: "CPU" },
        runningMode: "VIDEO",
        outputConfidenceMasks: true,
        outputCategoryMask: false,
      },
    );
    return new PersonFinder(segmenter);
  }

  constructor(segmenter: ImageSegmenter) {
    this.#segmenter = segmenter;
  }

  /** A small picture, opaque where the person is. It is drawn anew at the next call. */
  find(picture: OffscreenCanvas) {
    this.#context.drawImage(picture, 0, 0, width, height);
    this.#last = Math.max(this.#last + 1, performance.now());
    this.#segmenter.segmentForVideo(this.#small, this.#last, ({ confidenceMasks }) => {
      const confidence = confidenceMasks?.[0]?.getAsFloat32Array();
      if (!confidence) return;
      const { data } = this.#pixels;
      for (let point = 0; point < confidence.length; point++) {
        const now = sharpened(confidence[point] ?? 0) * 255;
        const before = data[4 * point + 3] ?? 0;
        data[4 * point + 3] = before + (now - before) * steadiness; // else the outline flickers
      }
    });
    this.#maskContext.putImageData(this.#pixels, 0, 0);
    return this.#mask;
  }
}

const steadiness = 0.7;

/** Unsure points would let the room shine through the person. */
function sharpened(confidence: number) {
  const share = Math.min(1, Math.max(0, (confidence - 0.35) / 0.5));
  return share * share * (3 - 2 * share);
}
