import type { BackgroundEffect } from "./background-effect.ts";
import { canvasContext } from "./canvas-context.ts";

/** The widest blur, in pixels, as its cost grows with that. Wider ones are made on a smaller picture. */
const widestRadius = 2;

/** Whether a canvas can blur. Safari's can't: there the picture is drawn so small that it is blurred once it is large. */
const hasFilter = "filter" in OffscreenCanvasRenderingContext2D.prototype;

/** Puts a person in front of another background. */
export class BackgroundPainter {
  readonly #canvas = new OffscreenCanvas(1, 1);
  readonly #context = canvasContext(this.#canvas);
  readonly #blurred = new OffscreenCanvas(1, 1);
  readonly #blurredContext = canvasContext(this.#blurred);
  #effect: BackgroundEffect<ImageBitmap> = { blur: 5 };

  setEffect(effect: BackgroundEffect<ImageBitmap>) {
    if ("picture" in this.#effect) this.#effect.picture.close();
    this.#effect = effect;
  }

  /** `find` gives a picture of any size that is opaque where the person is. */
  paint(frame: VideoFrame, find: (picture: OffscreenCanvas) => OffscreenCanvas) {
    const { displayWidth: width, displayHeight: height } = frame;
    resize(this.#canvas, width, height);
    const draw = (operation: GlobalCompositeOperation, image: CanvasImageSource, margin = { x: 0, y: 0 }) => {
      this.#context.globalCompositeOperation = operation;
      this.#context.drawImage(image, -margin.x, -margin.y, width + 2 * margin.x, height + 2 * margin.y);
    };
    draw("copy", frame);
    if ("blur" in this.#effect) this.#blur(this.#effect.blur);
    draw("destination-in", find(this.#canvas));
    if ("blur" in this.#effect) draw("destination-over", this.#blurred);
    else draw("destination-over", this.#effect.picture, overlap(this.#effect.picture, width, height));
    return new VideoFrame(this.#canvas, { timestamp: frame.timestamp, alpha: "discard" });
  }

  #blur(radius: number) {
    const shrink = hasFilter ? Math.min(1, widestRadius / radius) : 1 / (2 * radius);
    resize(this.#blurred, Math.round(this.#canvas.width * shrink), Math.round(this.#canvas.height * shrink));
    this.#blurredContext.imageSmoothingQuality = hasFilter ? "low" : "high";
    this.#blurredContext.filter = `blur(${String(radius * shrink)}px)`;
    const { width, height } = this.#blurred;
    // Larger than the frame, as a blur fades at its edges.
    const margin = 2 * radius * shrink;
    this.#blurredContext.drawImage(this.#canvas, -margin, -margin, width + 2 * margin, height + 2 * margin);
  }
}

/** How far a picture reaches over each side when it covers an area and keeps its proportions. */
function overlap(picture: ImageBitmap, width: number, height: number) {
  const scale = Math.max(width / picture.width, height / picture.height);
  return { x: (picture.width * scale - width) / 2, y: (picture.height * scale - height) / 2 };
}

function resize(canvas: OffscreenCanvas, width: number, height: number) {
  if (canvas.width === width && canvas.height === height) return;
  canvas.width = width;
  canvas.height = height;
}
