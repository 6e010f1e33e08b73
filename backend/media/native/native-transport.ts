import type { types } from "mediasoup";
import type { DtlsParameters, RtpCapabilities } from "mediasoup-client/types";
import { Listeners } from "../../listeners.ts";
import {
  type DataOptions,
  type MediaAddresses,
  type MediaConsumer,
  type MediaData,
  type MediaProducer,
  type MediaTransport,
  mostBitrate,
  type SendOptions,
} from "../media-engine.ts";

const lookEvery = 5000;
/** Milliseconds until the engine should have chosen a size of a camera that flows, and the longest pause between looks. */
const [choosesWithin, longestWait] = [1000, 10_000];

/** One connection of a page, in one process of the engine. */
export class NativeTransport implements MediaTransport {
  readonly direction: "send" | "recv";
  readonly id: string;
  readonly closed: Listeners;
  readonly lost = new Listeners();
  readonly flooded = new Listeners();
  /** Looks at what arrives, from the page's first stream on. */
  #looks: NodeJS.Timeout | undefined;
  readonly #router: types.Router;
  readonly #transport: types.WebRtcTransport;
  readonly #addresses: MediaAddresses;

  constructor(
    direction: "send" | "recv",
    router: types.Router,
    transport: types.WebRtcTransport,
    addresses: MediaAddresses,
  ) {
    this.direction = direction;
    this.#addresses = addresses;
    this.id = transport.id;
    this.closed = closingOf(transport);
    this.#router = router;
    this.#transport = transport;
    transport.on("dtlsstatechange", (state) => {
      if (state === "failed") this.close();
    });
    this.closed.add(() => clearInterval(this.#looks));
  }

  get isReached() {
    return this.#transport.dtlsState !== "new" && this.#transport.dtlsState !== "connecting";
  }

  get parameters() {
    const { id, iceParameters, iceCandidates, dtlsParameters, sctpParameters } = this.#transport;
    return { id, iceParameters, iceCandidates: this.#addresses.told(iceCandidates), dtlsParameters, sctpParameters };
  }

  connect(dtlsParameters: DtlsParameters) {
    return this.#transport.connect({ dtlsParameters });
  }

  restartIce() {
    return this.#transport.restartIce();
  }

  async produce({ kind, rtpParameters }: SendOptions) {
    const producer = new NativeProducer(this.#router, await this.#transport.produce({ kind, rtpParameters }));
    if (!this.#transport.closed) this.#looks ??= setInterval(() => void this.#look(), lookEvery);
    // Once a sender is gone the engine measures nothing any more, so its score is set here.
    let isGone = false;
    const follow = () => {
      const { dtlsState, iceState } = this.#transport;
      if ((dtlsState === "closed" || iceState === "disconnected") === isGone) return;
      isGone = !isGone;
      producer.scored.call(isGone ? 0 : producer.score);
    };
    this.#transport.on("dtlsstatechange", follow);
    this.#transport.on("icestatechange", follow);
    return producer;
  }

  async produceData({ sctpStreamParameters, label = "", protocol = "" }: DataOptions) {
    return new NativeData(await this.#transport.produceData({ sctpStreamParameters, label, protocol }));
  }

  async consume(producer: NativeProducer, rtpCapabilities: RtpCapabilities) {
    await producer.reach(this.#router);
    const consumer = await this.#transport.consume({
      producerId: producer.id,
      rtpCapabilities,
      paused: true,
      enableRtx: true, // for sound, too, of which lost packets are sent again then
    });
    return new NativeConsumer(consumer);
  }

  async stats() {
    return this.#transport.getStats();
  }

  close() {
    this.#transport.close();
  }

  async #look() {
    const [stats] = await this.#transport.getStats().catch(() => []); // closed meanwhile
    if (stats && stats.rtpRecvBitrate > mostBitrate) this.flooded.call();
  }
}

/** A stream that follows at once: the engine works in order, and a request that fails is for one that is gone. */
class Stream<Native extends types.Producer | types.Consumer> {
  readonly id: string;
  readonly kind: types.MediaKind;
  readonly closed: Listeners;
  paused: boolean;
  protected readonly native: Native;

  constructor(native: Native) {
    this.native = native;
    this.id = native.id;
    this.kind = native.kind;
    this.paused = native.paused;
    this.closed = closingOf(native);
  }

  pause() {
    this.paused = true;
    this.native.pause().catch(() => {});
  }

  resume() {
    this.paused = false;
    this.native.resume().catch(() => {});
  }

  async stats() {
    return this.native.getStats();
  }

  close() {
    this.native.close();
  }
}

export class NativeProducer extends Stream<types.Producer> implements MediaProducer {
  readonly scored = new Listeners<[score: number]>();
  readonly #home: types.Router;
  /** The room's parts in other processes that receive this stream, too. */
  readonly #reached = new Map<types.Router, Promise<unknown>>();

  constructor(home: types.Router, producer: types.Producer) {
    super(producer);
    this.#home = home;
    producer.on("score", () => this.scored.call(this.score));
  }

  get score() {
    return Math.max(0, ...this.native.score.map(({ score }) => score));
  }

  async reach(router: types.Router) {
    if (router === this.#home) return;
    let reaching = this.#reached.get(router);
    if (!reaching) {
      reaching = this.#home.pipeToRouter({ producerId: this.id, router });
      this.#reached.set(router, reaching);
      reaching.catch(() => this.#reached.delete(router));
    }
    await reaching;
  }
}

class NativeConsumer extends Stream<types.Consumer> implements MediaConsumer {
  #look: NodeJS.Timeout | undefined;
  #weight = 1;

  constructor(native: types.Consumer) {
    super(native);
    if (this.type === "simple") return;
    const look = () => this.#lookIn(choosesWithin);
    native.observer.on("resume", look).on("score", look);
    this.closed.add(() => clearTimeout(this.#look));
  }

  get producerId() {
    return this.native.producerId;
  }

  get rtpParameters() {
    return this.native.rtpParameters;
  }

  get type() {
    return this.native.type === "simple" ? "simple" : "simulcast";
  }

  setPreferredLayers(layers: types.ConsumerLayers) {
    this.native.setPreferredLayers(layers).catch(() => {});
  }

  setWeight(weight: number) {
    if (weight === this.#weight) return;
    this.#weight = weight;
    this.native.setPriority(weight).catch(() => {});
  }

  /**
   * The engine takes no size of a camera before it has measured one, and a slow camera's first pictures come after it
   * has looked. It looks again when a priority changes.
   */
  #lookIn(wait: number) {
    clearTimeout(this.#look);
    this.#look = setTimeout(() => {
      const { paused, producerPaused, currentLayers } = this.native;
      if (paused || producerPaused || currentLayers) return;
      for (const weight of [this.#weight + 1, this.#weight]) this.setWeight(weight);
      this.#lookIn(Math.min(2 * wait, longestWait));
    }, wait);
  }
}

class NativeData implements MediaData {
  readonly id: string;
  readonly closed: Listeners;
  readonly #producer: types.DataProducer;

  constructor(producer: types.DataProducer) {
    this.id = producer.id;
    this.closed = closingOf(producer);
    this.#producer = producer;
  }

  async stats() {
    const [stats] = await this.#producer.getStats();
    return { id: this.id, label: stats?.label, messages: stats?.messagesReceived, bytes: stats?.bytesReceived };
  }

  close() {
    this.#producer.close();
  }
}

/** Called for every reason: closed by itself, with what it belongs to, or because its process died. */
function closingOf({ observer }: { observer: { once(event: "close", listener: () => void): unknown } }) {
  const closed = new Listeners();
  observer.once("close", () => closed.call());
  return closed;
}
