import { PicturePipeline } from "../../room/media/picture-pipeline.ts";

export interface Stamp {
  text: string;
}

/** Writes a text into the corner of each picture, so that it stays there if somebody passes the film on. */
export class TextStamp {
  static readonly isSupported = PicturePipeline.isSupported;

  readonly #pictures = new PicturePipeline<Stamp>(
    new Worker(new URL("./text-stamp.worker", import.meta.url), { type: "module" }),
  );
  readonly track = this.#pictures.track;
  /** Resolves if that fails, so that the picture stands still. */
  readonly failure = this.#pictures.failure;

  /** Resolves with the first stamped picture. */
  start(track: MediaStreamTrack, text: string) {
    return this.#pictures.start([track], { text });
  }

  stop() {
    this.#pictures.stop();
  }
}
