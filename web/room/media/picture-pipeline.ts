import { givePictures, type PicturePort, takePictures } from "./picture-ports.ts";

/** Those of one track, on their way to a worker. */
export type SentPictures = ReadableStream<VideoFrame> | PicturePort;

/** What its worker gets: with the first order the pictures that come in, and where those go that are made of them. */
export interface PictureMessage<Order> {
  order: Order;
  streams?: { pictures: SentPictures[]; made: WritableStream<VideoFrame> | PicturePort };
}
export type PictureAnswer = { started: true } | { failure: string };

const hasStreams = "MediaStreamTrackProcessor" in globalThis && "MediaStreamTrackGenerator" in globalThis;

function newTrack() {
  if (!hasStreams) return takePictures();
  const track = new MediaStreamTrackGenerator({ kind: "video" });
  return { track: track as MediaStreamTrack, port: track.writable };
}

/** Makes one video track of others, picture by picture, in a worker that `makePictures` runs. */
export class PicturePipeline<Order> {
  static readonly isSupported =
    hasStreams || ("VideoFrame" in globalThis && "requestVideoFrameCallback" in HTMLVideoElement.prototype);

  /** Whether what is seen through stays so. */
  static readonly keepsTransparency = hasStreams;

  readonly #made = newTrack();
  readonly #end = new AbortController();
  readonly #worker: Worker;
  readonly #started: Promise<void>;
  /** Resolves when making pictures fails, also after it has started: from then on the last one stands still. */
  readonly failure: Promise<Error>;
  /** Ends when the worker says so, or with `stop`. */
  readonly track = this.#made.track;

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
      const pictures = tracks.map((track) => this.picturesOf(track));
      const streams = { pictures, made: this.#made.port };
      this.#send({ order, streams }, [...transfer, ...pictures, streams.made]);
    }
    await this.#started;
  }

  /** For the worker: an order may bring further ones. */
  picturesOf(track: MediaStreamTrack): SentPictures {
    if (!hasStreams) return givePictures(track, this.#end.signal);
    return new MediaStreamTrackProcessor({ track: track as MediaStreamVideoTrack, maxBufferSize: 1 }).readable;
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
