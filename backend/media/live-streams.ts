import { randomBytes } from "node:crypto";
import { Listeners } from "../listeners.ts";
import { Refusal } from "../refusal.ts";
import type { MediaEngine, MediaProducer, MediaRouter } from "./media-engine.ts";
import { readOffer, writeAnswer } from "./whip-offer.ts";

/** Milliseconds without a packet after which a stream has ended, enough to find a new way through the network. */
const longestSilence = 10_000;

/** One picture and sound that somebody sends from outside all rooms. */
export class LiveStream {
  /** The stream's id, which only its sender knows: it ends the stream. */
  readonly id = randomBytes(18).toString("base64url");
  readonly name: string;
  readonly router: MediaRouter;
  readonly producers: readonly MediaProducer[];
  readonly changed = new Listeners();
  readonly #arriving = new Set<MediaProducer>();
  #silence: NodeJS.Timeout | undefined;
  #isClosed = false;

  constructor(name: string, router: MediaRouter, producers: readonly MediaProducer[]) {
    this.name = name;
    this.router = router;
    this.producers = producers;
    this.#waitForMedia();
    for (const producer of producers) {
      producer.scored.add((score) => this.#measured(producer, score));
      producer.closed.add(() => this.close());
    }
  }

  /** Whether anything of it arrives. */
  get isOnAir() {
    return !this.#isClosed && this.#arriving.size > 0;
  }

  get isClosed() {
    return this.#isClosed;
  }

  close() {
    if (this.#isClosed) return;
    this.#isClosed = true;
    clearTimeout(this.#silence);
    this.router.close();
    this.changed.call();
  }

  #measured(producer: MediaProducer, score: number) {
    const wasOnAir = this.isOnAir;
    if (score) this.#arriving.add(producer);
    else this.#arriving.delete(producer);
    if (this.isOnAir === wasOnAir) return;
    if (this.isOnAir) clearTimeout(this.#silence);
    else this.#waitForMedia();
    this.changed.call();
  }

  #waitForMedia() {
    this.#silence = setTimeout(() => this.close(), longestSilence);
  }
}

/** All that is streamed to this platform, by the names under which it is watched. */
export class LiveStreams {
  readonly #media: MediaEngine;
  readonly #streams = new Map<string, LiveStream>();
  readonly changed = new Listeners<[name: string]>();

  constructor(media: MediaEngine) {
    this.#media = media;
  }

  named(name: string) {
    return this.#streams.get(name);
  }

  /** Takes a WHIP offer and resolves with the answer. A stream that is on air under this name stays. */
  async take(name: string, offer: string) {
    if (this.#streams.get(name)?.isOnAir) throw new Refusal("Somebody streams under this name already", 409);
    const router = this.#media.openRoom(1);
    try {
      const read = readOffer(offer, router.rtpCapabilities);
      if (!read) throw new Refusal("This isn't a WHIP offer with a picture or sound that can be forwarded", 400);
      const transport = await router.createTransport("send");
      await transport.connect(read.dtlsParameters);
      const producers = await Promise.all(read.sent.map((sent) => transport.produce(sent)));
      this.#streams.get(name)?.close();
      const stream = new LiveStream(name, router, producers);
      for (const end of [transport.closed, transport.flooded]) end.add(() => stream.close());
      this.#streams.set(name, stream);
      stream.changed.add(() => {
        if (stream.isClosed && this.#streams.get(name) === stream) this.#streams.delete(name);
        this.changed.call(name);
      });
      return { stream, answer: writeAnswer(read, transport) };
    } catch (error) {
      router.close();
      throw error;
    }
  }

  /** Ends a stream by its id, which only its sender knows. */
  end(id: string) {
    for (const stream of this.#streams.values()) if (stream.id === id) stream.close();
  }

  close() {
    for (const stream of [...this.#streams.values()]) stream.close();
  }
}
