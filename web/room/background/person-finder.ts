import { ImageSegmenter } from "@mediapipe/tasks-vision";
import { canvasContext } from "./canvas-context.ts";
import { withDescription } from "./model-description.ts";

const width = 256;
const height = 144;

/** Finds out where in a picture the person is. */
export class PersonFinder {
  readonly #segmenter: ImageSegmenter;
  readonly #small = new OffscreenCanvas(width, height);
  readonly #context = canvasContext(this.#small);
  readonly #mask = new OffscreenCanvas(width, height);
  readonly #maskContext = canvasContext(this.#mask);
  readonly #pixels = new ImageData(width, height);
  readonly #surely = new Float32Array(width * height);
  readonly #soft = new Float32Array(width * height);
  readonly #softer = new Float32Array(width * height);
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

  /** A small picture that is opaque where the person is. The next call changes it. */
  find(picture: OffscreenCanvas) {
    this.#context.drawImage(picture, 0, 0, width, height);
    this.#last = Math.max(this.#last + 1, performance.now());
    this.#segmenter.segmentForVideo(this.#small, this.#last, ({ confidenceMasks }) => {
      const confidence = confidenceMasks?.[0]?.getAsFloat32Array();
      if (!confidence) return;
      for (let point = 0; point < confidence.length; point++) {
        const before = this.#surely[point] ?? 0;
        this.#surely[point] = before + (sharpened(confidence[point] ?? 0) - before) * steadiness; // or the outline flickers
      }
      // Softened, as the mask is drawn five times as large, where single points would show as stairs.
      soften(this.#surely, this.#soft, 1);
      soften(this.#soft, this.#softer, width);
      soften(this.#softer, this.#soft, 1);
      soften(this.#soft, this.#softer, width);
      for (let point = 0; point < confidence.length; point++)
        this.#pixels.data[4 * point + 3] = (this.#softer[point] ?? 0) * 255;
    });
    this.#maskContext.putImageData(this.#pixels, 0, 0);
    return this.#mask;
  }
}

const steadiness = 0.7;

/**
 * Mixes each point with its neighbours in its row (`step` 1) or column (`step` width). Plain loops, as this runs for
 * each picture and takes a fortieth of what `map` does.
 */
function soften(mask: Float32Array, softened: Float32Array, step: number) {
  for (let point = 0; point < mask.length; point++) {
    const share = mask[point] ?? 0;
    const place = step === 1 ? point % width : point;
    const end = step === 1 ? width : mask.length;
    const before = place >= step ? (mask[point - step] ?? 0) : share;
    const after = place + step < end ? (mask[point + step] ?? 0) : share;
    softened[point] = (before + 2 * share + after) / 4;
  }
}

/** Makes unsure points surer, or the room would shine through the person. */
function sharpened(confidence: number) {
  const share = Math.min(1, Math.max(0, (confidence - 0.35) / 0.5));
  return share * share * (3 - 2 * share);
}
