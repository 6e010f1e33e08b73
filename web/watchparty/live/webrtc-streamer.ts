/*
 * Negotiates a receive-only WebRTC connection over two HTTP requests: one for the list of films,
 * one that trades an offer for an answer. Tracks are added to `stream` as they arrive. An instance
 * serves one connection, since a closed one can't be reopened.
 */
import * as v from "valibot";
import type { StreamLoader } from "../player/stream-loader.ts";

/**
 * An empty list is refused here, so connect can rely on a first film.
 */
const mediaList = v.pipe(v.array(v.object({ video: v.string(), audio: v.optional(v.string(), "") })), v.minLength(1));
const answer = v.object({ type: v.literal("answer"), sdp: v.string() });

/** Milliseconds to wait for this computer's network addresses. */
const gathering = 1000;
/** Milliseconds to wait for the streamer's answer. */
const patience = 15_000;

/** Receives the first film of a WebRTC streamer at the address `server`. */
export class WebRtcStreamer {
  readonly #streams: StreamLoader;
  readonly #connection = new RTCPeerConnection();
  readonly stream = new MediaStream();

  /** `lost` is called when the picture ends. */
  constructor(streams: StreamLoader, lost: () => void) {
    this.#streams = streams;
    this.#connection.ontrack = ({ track }) => this.stream.addTrack(track);
    this.#connection.onconnectionstatechange = () => {
      // Closing the connection ourselves fires no such event, so disconnect doesn't call `lost`.
      if (["disconnected", "failed"].includes(this.#connection.connectionState)) lost();
    };
  }

  async connect(server: string) {
    const [film] = v.parse(mediaList, await this.#ask(`${server}/api/getMediaList`));
    // Must come before the local description, or the offer would ask for no picture or sound.
    for (const kind of ["video", "audio"]) this.#connection.addTransceiver(kind, { direction: "recvonly" });
    await this.#connection.setLocalDescription();
    await this.#gathered();
    // Read only after gathering, because the addresses found are written into this text and aren't
    // sent separately.
    const offer = { ...film, type: "offer", sdp: this.#connection.localDescription?.sdp };
    await this.#connection.setRemoteDescription(v.parse(answer, await this.#ask(`${server}/api/call`, offer)));
  }

  disconnect() {
    this.#connection.close();
  }

  async #ask(url: string, body?: object): Promise<unknown> {
    const headers = { "Content-Type": "application/json" };
    const request = body ? { method: "POST", headers, body: JSON.stringify(body) } : {};
    const { status, bytes } = await this.#streams.fetch(
      this.#streams.reachable(url),
      request,
      AbortSignal.timeout(patience),
    );
    if (status !== 200) throw new Error("not able to connect webrtc server.");
    return JSON.parse(new TextDecoder().decode(bytes));
  }

  #gathered() {
    // Whichever comes first counts, the end of gathering or one second; a second call of done has
    // no effect. After the timeout the offer goes out with the addresses found so far.
    return new Promise<void>((done) => {
      setTimeout(done, gathering);
      this.#connection.onicegatheringstatechange = () => {
        if (this.#connection.iceGatheringState === "complete") done();
      };
    });
  }
}
