/** What its worker gets: with the first order the pictures that come in, and where those go that are made of them. */
export interface PictureMessage<Order> {
  order: Order;
  streams?: PictureStreams;
}
export interface PictureStreams {
  pictures: ReadableStream<VideoFrame>[];
  made: WritableStream<VideoFrame>;
}
export type PictureAnswer = { started: true } | { failure: string };

/** For a worker: an order may bring further ones. */
export const picturesOf = (track: MediaStreamTrack): ReadableStream<VideoFrame> =>
  new MediaStreamTrackProcessor({ track: track as MediaStreamVideoTrack, maxBufferSize: 1 }).readable;

/** Makes one video track of others, picture by picture, in a worker that `makePictures` runs. */
export class PicturePipeline<Order> {
  static readonly isSupported = "MediaStreamTrackProcessor" in globalThis && "MediaStreamTrackGenerator" in globalThis;

  readonly #made = new MediaStreamTrackGenerator({ kind: "video" });
  readonly #end = new AbortController();
  readonly #worker: Worker;
  readonly #started: Promise<void>;
  /** Resolves when making pictures fails, also after it has started: from then on the last one stands still. */
  readonly failure: Promise<Error>;
  /** Ends when the worker says so, or with `stop`. */
  readonly track: MediaStreamTrack = this.#made;

  constructor(worker: Worker) {
    this.#worker = worker;
    this.failure = new Promise((failed) => {
      worker.addEventListener("message", ({ data }: MessageEvent<PictureAnswer>) => {
        if ("failure" in data) failed(new Error(data.failure));
      });
    });
    this.#started = new Promise((done, failed) => {
      worker.addEventListener("message", ({ data }: MessageEvent<PictureAnswer>) => {
        if ("started" in data) done();
      });
      void this.failure.then(failed);
      worker.onerror = () => failed(new Error("Pictures can't be drawn here"));
      this.#end.signal.addEventListener("abort", () => failed(new DOMException("Stopped", "AbortError")));
    });
    this.#started.catch(() => {}); // told by `start`
  }

  /** Resolves when pictures are being made. The tracks go on; who opened them ends them. */
  async start(tracks: readonly MediaStreamTrack[], order: Order, transfer: Transferable[] = []) {
    if (!this.#end.signal.aborted) {
      const pictures = tracks.map(picturesOf);
      const streams = { pictures, made: this.#made.writable };
      this.#send({ order, streams }, [...transfer, ...pictures, streams.made]);
    }
    await this.#started;
  }

  /** Changes how the pictures are made. */
  order(order: Order, transfer: Transferable[] = []) {
    if (!this.#end.signal.aborted) this.#send({ order }, transfer);
  }

  stop() {
    this.#end.abort();
    this.track.stop();
    this.#worker.terminate();
  }

  #send(message: PictureMessage<Order>, transfer: Transferable[]) {
    this.#worker.postMessage(message, transfer);
  }
}
