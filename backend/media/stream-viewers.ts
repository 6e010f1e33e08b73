/*
 * Serves pages that watch a live stream over a WebSocket. StreamViewers groups the viewers by
 * stream name and tells them when a stream of that name comes or goes. Each Viewer answers its
 * page's requests one by one, in the order a page needs them: capabilities, transport, connection,
 * consumers, and then their start. Sound starts at once, while pictures need a place from the
 * shared Forwarding and may have to wait or give theirs up. A change of stream closes the
 * transport, and the page has to begin again.
 */
import { on } from "node:events";
import { setImmediate } from "node:timers/promises";
import type { DtlsParameters, RtpCapabilities } from "mediasoup-client/types";
import * as v from "valibot";
import type { WebSocket } from "ws";
import { type ViewerMessage, viewerPulse, type ViewerRequest, viewerRequest } from "../../protocol/stream-viewing.ts";
import { contained } from "../listeners.ts";
import { Refusal } from "../refusal.ts";
import type { SocketKind } from "../upgrades.ts";
import { expectPage } from "./expect-page.ts";
import { type Forwarding, rank } from "./forwarding.ts";
import type { LiveStream, LiveStreams } from "./live-streams.ts";
import type { MediaConsumer, MediaTransport } from "./media-engine.ts";

/** Milliseconds until a picture is asked for again while the engine is full. */
const askAgain = 10_000;

/** The sockets of pages that watch a live stream, or wait for it to begin. */
export class StreamViewers implements SocketKind {
  readonly longestMessage = 64_000;
  readonly #streams: LiveStreams;
  readonly #forwarding: Forwarding;
  /**
   * Also holds names under which nothing is streamed yet, for pages that wait.
   */
  readonly #viewers = new Map<string, Set<Viewer>>();

  constructor(streams: LiveStreams, forwarding: Forwarding) {
    this.#streams = streams;
    this.#forwarding = forwarding;
    streams.changed.add((name) => {
      for (const viewer of this.#viewers.get(name) ?? []) viewer.show(streams.named(name));
    });
  }

  admit(name: string) {
    // Takes 1 to 64 letters, digits, underscores or hyphens. A name with a slash or a space is
    // refused with null.
    return /^[\w-]{1,64}$/.test(name) ? this.watch(name) : null;
  }

  /** Takes the socket of somebody who may watch this stream. */
  watch(name: string) {
    return (socket: WebSocket, network: string) => {
      // Places are taken under the stream and the viewer's network, so the forwarding can tell
      // both apart.
      const viewer = new Viewer(socket, network, (end) =>
        this.#forwarding.take([`stream ${name}`, network], { rank: () => rank.show, end }),
      );
      const all = this.#viewers.get(name) ?? new Set();
      this.#viewers.set(name, all.add(viewer));
      socket.once("close", () => {
        all.delete(viewer);
        // The set is removed with its last viewer, so that names that nobody watches don't pile
        // up.
        if (!all.size && this.#viewers.get(name) === all) this.#viewers.delete(name);
      });
      // Comes after the viewer has joined the set, so no change is missed between this first
      // message and later ones.
      viewer.show(this.#streams.named(name));
    };
  }
}

/**
 * Returns a function that gives the place back, or null if there is none now. The given end is
 * called when the place is taken away again.
 */
type TakePlace = (end: () => void) => (() => void) | null;

class Viewer {
  readonly #socket: WebSocket;
  readonly #network: string;
  readonly #takePlace: TakePlace;
  /**
   * Undefined until the first show and null while nothing is on air. The difference makes the
   * first show tell the page even that there is nothing.
   */
  #stream: LiveStream | null | undefined;
  #transport: MediaTransport | undefined;
  /** Consumers that are open. */
  readonly #consumers = new Set<MediaConsumer>();
  /** Consumers that the page is ready for. */
  readonly #wanted = new WeakSet<MediaConsumer>();

  constructor(socket: WebSocket, network: string, takePlace: TakePlace) {
    this.#socket = socket;
    this.#network = network;
    this.#takePlace = takePlace;
    let isThere = true;
    const timer = setInterval(() => {
      // No pong has come since the last pulse. A page that vanishes is thus cut off at the second
      // pulse after its last pong.
      if (!isThere) socket.terminate();
      isThere = false;
      socket.ping();
      // Scripts in a page can't see pings, so a message lets the page notice a dead connection
      // too.
      void this.#tell({ isThere: true });
    }, viewerPulse);
    socket.on("pong", () => (isThere = true));
    socket.on("error", () => {}); // too long a message, for one: it closes the socket
    socket.on("close", () => {
      clearInterval(timer);
      this.#transport?.close();
    });
    void this.#listen().catch(() => {}); // the same error
  }

  /** Answers one request after another, and lets others have their turn between two. A fast sender has to wait. */
  async #listen() {
    // The socket is paused while messages wait here, which holds a fast sender back, and its close
    // ends the loop.
    const messages = on(this.#socket, "message", { close: ["close"], highWaterMark: 1, lowWaterMark: 1 });
    for await (const [data] of messages as AsyncIterable<[Buffer]>) {
      await contained("A viewer", () => this.#take(data.toString()));
      await setImmediate();
    }
  }

  /** Tells the page whether there is something to see. */
  show(stream: LiveStream | undefined) {
    const shown = stream?.isOnAir ? stream : null;
    if (shown === this.#stream) return;
    this.#stream = shown;
    // The transport belongs to the former stream's router and can't carry the new one.
    this.#transport?.close();
    this.#transport = undefined;
    void this.#tell({ isOnAir: shown !== null });
  }

  async #take(text: string) {
    const request = v.safeParse(v.pipe(v.string(), v.parseJson(), viewerRequest), text);
    if (!request.success) {
      this.#socket.close(1007, "Not understood");
      return;
    }
    const { id } = request.output;
    try {
      // JSON leaves out undefined, so an empty answer is sent as null.
      await this.#tell({ id, data: (await this.#answer(request.output)) ?? null });
    } catch (error) {
      // The words of a Refusal are meant for the page. Other errors are replaced by a general
      // sentence.
      await this.#tell({ id, error: error instanceof Refusal ? error.message : "This stream can't be shown" });
    }
  }

  async #answer({ name, data }: ViewerRequest) {
    // Kept for the whole request, because show may put another stream in its place during a wait.
    const stream = this.#stream;
    if (!stream) throw new Refusal("Nothing is streamed here now", 404);
    switch (name) {
      case "getRouterRtpCapabilities":
        return stream.router.rtpCapabilities;
      case "createWebRtcTransport": {
        const transport = await stream.router.createTransport("recv");
        this.#transport?.close();
        this.#transport = transport;
        // The stream may have changed or the socket closed during the wait. Neither could close
        // this transport, as it wasn't known here yet.
        if (stream !== this.#stream || this.#socket.readyState !== this.#socket.OPEN) transport.close();
        return transport.parameters;
      }
      case "connectWebRtcTransport":
        await this.#connect(stream, data.dtlsParameters as DtlsParameters);
        break;
      case "connectConsumers":
        return this.#consume(stream, data.rtpCapabilities as RtpCapabilities);
      case "resumeConsumers":
        // Skips those already asked for, since a repeated request would otherwise take a second
        // place for the same picture.
        for (const consumer of this.#consumers) if (!this.#wanted.has(consumer)) this.#resume(consumer);
    }
    return null;
  }

  async #connect({ router }: LiveStream, dtlsParameters: DtlsParameters) {
    const transport = this.#transport;
    await transport?.connect(dtlsParameters);
    if (transport) expectPage(router, transport, this.#network, this);
  }

  async #consume({ producers }: LiveStream, capabilities: RtpCapabilities) {
    const transport = this.#transport;
    if (!transport) throw new Refusal("Connect first", 400);
    // A new request replaces the earlier consumers, which leave the set through their closed
    // listeners.
    for (const consumer of this.#consumers) consumer.close();
    const consumers = await Promise.all(producers.map((producer) => transport.consume(producer, capabilities)));
    for (const consumer of consumers) {
      this.#consumers.add(consumer);
      consumer.closed.add(() => this.#consumers.delete(consumer));
    }
    return consumers.map(({ id, producerId, kind, rtpParameters }) => ({ id, producerId, kind, rtpParameters }));
  }

  /** Starts sound at once, and a picture once the engine has a place for it. */
  #resume(consumer: MediaConsumer) {
    this.#wanted.add(consumer);
    if (consumer.kind === "audio") {
      consumer.resume();
      return;
    }
    // Gives back the place that this picture holds. It stays null until the first place is found.
    let leave: (() => void) | null = null;
    let timer: NodeJS.Timeout | undefined;
    // Asks again every 10 seconds until there is a place, so the page needn't repeat its request.
    const ask = () => {
      leave = this.#takePlace(giveWay);
      if (leave) consumer.resume();
      else timer = setTimeout(ask, askAgain);
    };
    // Called by the forwarding when it wants the place for another. The picture pauses and queues
    // again after the same 10 seconds.
    const giveWay = () => {
      leave?.();
      consumer.pause();
      timer = setTimeout(ask, askAgain);
    };
    // Covers both states: a waiting picture stops asking, and a shown one frees its place.
    consumer.closed.add(() => {
      clearTimeout(timer);
      leave?.();
    });
    ask();
  }

  /** Sends a message. A page that doesn't read the last answer gets no other. */
  #tell(message: ViewerMessage) {
    // Resolves once the message is written, which holds up the next request. A failed send passes
    // its error to the same callback, so the promise resolves then too and callers need no catch.
    return new Promise<unknown>((sent) => this.#socket.send(JSON.stringify(message), sent));
  }
}
