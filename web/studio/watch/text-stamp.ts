import { PicturePipeline } from "../../room/media/picture-pipeline.ts";

export interface Stamp {
  text: string;
}

/** Writes a text into the corner of each picture: whoever passes the film on passes it on too. */
export class TextStamp {
  static readonly isSupported = PicturePipeline.isSupported;

  readonly #pictures = new PicturePipeline<Stamp>(
    new Worker(new URL("./text-stamp.worker", import.meta.url), { type: "module" }),
  );
  readonly track = this.#pictures.track;
  /** Resolves when the picture stands still, because nothing can be written into it any more. */
  readonly failure = this.#pictures.failure;

  /** Resolves with the first stamped picture. */
  start(track: MediaStreamTrack, text: string) {
    return this.#pictures.start([track], { text });
  }

  stop() {
    this.#pictures.stop();
  }
}
