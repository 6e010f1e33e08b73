import { TextStamp } from "./text-stamp.ts";

/** The programme's picture for one viewer, with their address in it if the event is protected. */
export class ViewersPicture {
  /** A copy, as the room may end the received track before its last picture is kept, which would turn it black. */
  readonly #received: MediaStreamTrack;
  #stamp: TextStamp | null = null;
  #isOver = false;
  /** The viewer's address, if the browser can't write it into the picture. */
  textAbove = "";

  constructor(received: MediaStreamTrack) {
    this.#received = received.clone();
  }

  get track() {
    return this.#stamp?.track ?? this.#received;
  }

  /** Resolves when there is something to see. */
  async begin(text: string) {
    if (!text) {
      await this.#firstReceived();
      return;
    }
    try {
      if (!TextStamp.isSupported) throw new Error("This browser can't write into pictures");
      this.#stamp = new TextStamp();
      void this.#stamp.failure.then((error) => this.#writeAbove(text, error));
      await this.#stamp.start(this.#received, text);
    } catch (error) {
      this.#writeAbove(text, error);
    }
  }

  stop() {
    this.#isOver = true;
    this.#stamp?.stop();
    this.#received.stop();
  }

  #writeAbove(text: string, error: unknown) {
    if (this.#isOver || this.textAbove) return;
    console.error("[studio] no address in the picture:", error);
    this.#stamp?.stop();
    this.#stamp = null;
    this.textAbove = text;
  }

  async #firstReceived() {
    const video = document.createElement("video");
    Object.assign(video, { muted: true, playsInline: true, srcObject: new MediaStream([this.#received]) });
    await video.play().catch(() => {}); // another one has started
    video.srcObject = null;
  }
}
