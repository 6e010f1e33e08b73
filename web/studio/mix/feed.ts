import type { Picture } from "./scene-painter.ts";
import type { SceneItem } from "./scene.ts";

const patience = 3;

/** The pictures of one track. The last one stays after its end, until another track brings new ones. */
export class Feed {
  #reader: ReadableStreamDefaultReader<VideoFrame> | undefined;
  #frame: VideoFrame | undefined;
  /** How often the last picture was used. */
  #uses = 0;
  /** A picture that stands still, such as a slide, in the size that is needed, as making it smaller costs most. */
  #shrunk: OffscreenCanvas | undefined;

  get hasPicture() {
    return this.#frame !== undefined;
  }

  get isNew() {
    return this.hasPicture && this.#uses === 0;
  }

  async take(pictures: ReadableStream<VideoFrame>) {
    this.#reader?.cancel().catch(() => {}); // it may have ended
    const reader = (this.#reader = pictures.getReader());
    for (;;) {
      const { value: frame } = await reader.read();
      if (!frame) return;
      if (reader === this.#reader) this.#show(frame);
      else frame.close();
    }
  }

  pictureFor({ box, fit }: SceneItem): Picture | undefined {
    const frame = this.#frame;
    if (!frame) return undefined;
    const { displayWidth: width, displayHeight: height } = frame;
    const standsStill = ++this.#uses > patience;
    const scale = Math[fit === "cover" ? "max" : "min"](box.w / width, box.h / height);
    if (!standsStill || fit === "fill" || scale >= 1) return { image: frame, width, height };
    const [w, h] = [Math.round(width * scale), Math.round(height * scale)];
    if (this.#shrunk?.width !== w || this.#shrunk.height !== h) {
      this.#shrunk = new OffscreenCanvas(w, h);
      this.#shrunk.getContext("2d", { alpha: false })?.drawImage(frame, 0, 0, w, h);
    }
    return { image: this.#shrunk, width: w, height: h };
  }

  close() {
    this.#reader?.cancel().catch(() => {});
    this.#reader = undefined;
    this.#frame?.close();
    this.#frame = undefined;
  }

  #show(frame: VideoFrame) {
    this.#frame?.close();
    this.#frame = frame;
    this.#shrunk = undefined;
    this.#uses = 0;
  }
}
