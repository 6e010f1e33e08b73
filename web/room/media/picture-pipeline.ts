import { givePictures, type PicturePort, takePictures } from "./picture-ports.ts";

/** A track's pictures on their way to a worker. */
export type SentPictures = ReadableStream<VideoFrame> | PicturePort;

/** A message to the worker. The first one also has the pictures, and where the results go. */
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

/** Makes one video track from others, picture by picture, in a worker that runs `makePictures`. */
export class PicturePipeline<Order> {
  static readonly isSupported =
    hasStreams || ("VideoFrame" in globalThis && "requestVideoFrameCallback" in HTMLVideoElement.prototype);

  /** Whether transparent parts stay transparent. */
  static readonly keepsTransparency = hasStreams;

  readonly #made = newTrack();
  readonly #end = new AbortController();
  readonly #worker: Worker;
  readonly #started: Promise<void>;
  /** Resolves if making pictures fails, even after a while. From then on the last one stands still. */
  readonly failure: Promise<Error>;
  /** The new track. It ends when the worker says so, or with `stop`. */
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
    this.#started.catch(() => {}); // `start` rejects with it
  }

  /** Begins to make pictures, and resolves when it does. The source tracks are left to whoever opened them. */
  async start(tracks: readonly MediaStreamTrack[], order: Order, transfer: Transferable[] = []) {
    if (!this.#end.signal.aborted) {
      const pictures = tracks.map((track) => this.picturesOf(track));
      const streams = { pictures, made: this.#made.port };
      this.#send({ order, streams }, [...transfer, ...pictures, streams.made]);
    }
    await this.#started;
  }

  /** A track's pictures for the worker, as later orders may bring more. */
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
