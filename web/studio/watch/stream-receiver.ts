/*
 * Keeps a socket open to the platform and builds a mediasoup transport whenever it hears that the
 * stream is on air. Requests and answers are matched by number, while messages about the stream
 * come unasked. Each failure takes the same way back: the socket is closed, and a new one opens
 * after a pause and starts from the beginning. `#socket` and `#connection` name the current ones,
 * and handlers compare themselves with these so that a replaced one can't disturb its successor.
 */
import { Device } from "mediasoup-client";
import type { types } from "mediasoup-client";
import { longestWay } from "../../room/client/media-connection.ts";
import { type ViewerMessage, viewerPulse, type ViewerRequest } from "../../../protocol/stream-viewing.ts";

const comeBackAfter = 2000;
/** Milliseconds for the first answer on a new connection. */
const patience = 10_000;
/** Milliseconds without a sign of life after which it is lost, though the browser doesn't say so. */
const longestSilence = 2 * viewerPulse;

type Ask = <T>(name: ViewerRequest["name"], data?: unknown) => Promise<T>;

/** Receives what is streamed under an address, now or later, and comes back after a lost connection. */
export class StreamReceiver {
  readonly #address: string;
  readonly #shown: (tracks: MediaStreamTrack[]) => void;
  #socket: WebSocket | undefined;
  #connection: types.Transport | undefined;
  /** Whether something is streamed, but doesn't arrive here. */
  isBlocked = false;
  /** Connects again. */
  #again: ReturnType<typeof setTimeout> | undefined;

  /** `shown` gets the tracks, or none while there is nothing to see. */
  constructor(address: string, shown: (tracks: MediaStreamTrack[]) => void) {
    this.#address = address;
    this.#shown = shown;
    this.#open();
  }

  close() {
    clearTimeout(this.#again);
    this.#connection?.close();
    const socket = this.#socket;
    // Cleared before closing, so that `onclose` doesn't take it for a lost connection and open
    // another.
    this.#socket = undefined;
    socket?.close();
  }

  #open() {
    const socket = (this.#socket = new WebSocket(this.#address));
    const answers = new Map<number, { done: (data: unknown) => void; failed: (error: Error) => void }>();
    let asked = 0;
    const ask: Ask = (name, data = null) =>
      new Promise((done, failed) => {
        // The function given to a promise runs at once, so the number stored here is also the one
        // sent below.
        answers.set(++asked, { done: done as (data: unknown) => void, failed });
        socket.send(JSON.stringify({ id: asked, name, data }));
      });
    // Counts from before the socket is open, so one that never opens is given up, too.
    this.#openAfter(patience);
    socket.onmessage = ({ data }: MessageEvent<string>) => {
      if (socket !== this.#socket) return;
      // Any message counts as a sign of life, answers included.
      this.#openAfter(longestSilence);
      const message = JSON.parse(data) as ViewerMessage;
      if ("isThere" in message) return;
      if ("isOnAir" in message) {
        // A failed set-up closes the socket, and `onclose` then brings a fresh attempt after two
        // seconds.
        if (message.isOnAir) this.#receive(ask).catch(() => socket.close());
        else this.#stop();
      } else {
        const answer = answers.get(message.id);
        answers.delete(message.id);
        if ("error" in message) answer?.failed(new Error(message.error));
        else answer?.done(message.data);
      }
    };
    socket.onclose = () => {
      // Without this, a `#receive` waiting for an answer would wait for ever.
      for (const { failed } of answers.values()) failed(new Error("The connection was lost"));
      if (socket === this.#socket) this.#openAfter(comeBackAfter);
    };
  }

  #stop() {
    this.#connection?.close();
    this.isBlocked = false;
    this.#shown([]);
  }

  #openAfter(pause: number) {
    // There is one timer for patience, silence and coming back. Whoever sets it last replaces what
    // was planned before.
    clearTimeout(this.#again);
    this.#again = setTimeout(() => {
      this.#socket?.close();
      // Replaces `#socket` at once. The old socket's `onclose` comes later, sees that it is no
      // longer current and plans nothing.
      this.#open();
    }, pause);
  }

  async #receive(ask: Ask) {
    const [device, routerRtpCapabilities, parameters] = await Promise.all([
      Device.factory(),
      ask<types.RtpCapabilities>("getRouterRtpCapabilities"),
      ask<types.TransportOptions>("createWebRtcTransport"),
    ]);
    // The device must know the router's capabilities before it can make a transport.
    await device.load({ routerRtpCapabilities });
    const connection = device.createRecvTransport(parameters);
    // The former transport lives until here. A lost socket alone therefore doesn't take the
    // picture away while a new one is being set up.
    this.#connection?.close();
    this.#connection = connection;
    // mediasoup calls this when the first track is consumed, and goes on only after `done` or
    // `failed`.
    connection.on("connect", ({ dtlsParameters }, done, failed) => {
      setTimeout(() => {
        // Checked after `longestWay`. A transport closed or replaced by then says nothing about
        // the present one.
        if (connection === this.#connection && !connection.closed && connection.connectionState !== "connected")
          this.isBlocked = true;
      }, longestWay);
      ask("connectWebRtcTransport", { dtlsParameters }).then(() => done(), failed);
    });
    connection.on("connectionstatechange", (state) => {
      if (state === "connected") this.isBlocked = false;
      // Closing the socket starts everything anew, as there is no repair of a single transport
      // here.
      if (state === "failed" && connection === this.#connection) this.#socket?.close();
    });
    const { recvRtpCapabilities: rtpCapabilities } = device;
    const offered = await ask<types.ConsumerOptions[]>("connectConsumers", { rtpCapabilities });
    const consumers = await Promise.all(
      offered.map((one) => connection.consume({ ...one, streamId: "stream" })), // sound and picture in step
    );
    // Asked after `consume`, so that the receiving ends exist before the other side is told to
    // resume.
    await ask("resumeConsumers");
    // The stream may have started anew during the waits above. Then the later run shows its own
    // tracks.
    if (connection === this.#connection) this.#shown(consumers.map(({ track }) => track));
  }
}
