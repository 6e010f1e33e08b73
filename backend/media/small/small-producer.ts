/*
 * Takes in the packets of one microphone, camera or screen and hands them to its receivers. The
 * transport finds the layer with layerOf and calls receive, which keeps a ReceivedStream per layer
 * and prepares each packet once, however many receivers there are. The transport also calls report
 * at intervals, which yields the loss reports, tells a changed score and lets the receivers choose
 * their layer anew. Requests for key frames go the other way, to the page through sendFeedback.
 */
import { randomUUID } from "node:crypto";
import type { MediaKind, RtpCodecCapability, RtpParameters } from "mediasoup-client/types";
import { PictureLossIndication, RtcpPayloadSpecificFeedback, type RtcpSenderInfo } from "werift";
import { forwardedExtensions, routerCodec } from "./codecs.ts";
import { Listeners } from "../../listeners.ts";
import type { MediaProducer, SendOptions } from "../media-engine.ts";
import { startsKeyFrame, withoutPictureNumbers } from "./picture-payload.ts";
import { ReceivedStream } from "./received-stream.ts";
import { writeExtensions, type RtpPacket } from "./rtp-packet.ts";

/** A packet made ready once for all who receive it. */
export interface SharedPacket {
  layer: number;
  place: number;
  timestamp: number;
  marker: boolean;
  startsKeyFrame: boolean;
  /**
   * Already written out with the router's numbers for the extensions, not the page's.
   */
  extensions: Buffer;
  payload: Buffer;
}

export interface Receiver {
  /**
   * The same object goes to the other receivers too, so it must not be changed.
   */
  forward(packet: SharedPacket, now: number): void;
  forwardSenderInfo(layer: number, info: RtcpSenderInfo): void;
  chooseLayer(): void;
  /** Called if packets will be missing. The picture goes on with a key frame. */
  interrupt(): void;
  close(): void;
}

/**
 * Milliseconds that must pass between two key frame requests for one layer.
 */
const keyFrameInterval = 250;
/**
 * Milliseconds without a filled packet on any layer after which the score falls to 0.
 */
const silentAfter = 3000;

/** A microphone, camera or screen that a page sends. */
export class SmallProducer implements MediaProducer {
  readonly id = randomUUID();
  readonly kind: MediaKind;
  /** The same for all streams of one page. */
  readonly source: string;
  readonly codec: RtpCodecCapability;
  readonly rtpParameters: RtpParameters;
  /** The layers by quality, the lowest first. Each is there once its first packet came. */
  readonly layers: { lastPacketAt: number; stream?: ReceivedStream; keyFrameAskedAt: number }[];
  readonly receivers = new Set<Receiver>();
  readonly #payloadType: number;
  readonly #extensions: Map<number, number>;
  readonly #sendFeedback: (packet: Buffer) => void;
  readonly scored = new Listeners<[score: number]>();
  readonly closed = new Listeners();
  #paused = false;
  /** 0 until its first packets have come: the score is told with them. */
  #score = 0;
  #isClosed = false;

  constructor({ kind, rtpParameters }: SendOptions, source: string, sendFeedback: (packet: Buffer) => void) {
    // The first codec alone decides: packets with another payload type are ignored in receive.
    const [sent] = rtpParameters.codecs;
    const codec = sent && routerCodec(sent);
    if (!sent || codec?.kind !== kind) throw new Error(`No ${kind} codec in common`);
    this.kind = kind;
    this.source = source;
    this.codec = codec;
    this.rtpParameters = rtpParameters;
    // The value -Infinity means that nothing has come yet, and it lets the first key frame request
    // through at once, since the time passed is then infinite.
    this.layers = (rtpParameters.encodings ?? [{}]).map(() => ({
      lastPacketAt: -Infinity,
      keyFrameAskedAt: -Infinity,
    }));
    this.#payloadType = sent.payloadType;
    this.#extensions = forwardedExtensions(rtpParameters, kind);
    this.#sendFeedback = sendFeedback;
  }

  get paused() {
    return this.#paused;
  }

  pause() {
    this.#paused = true;
    for (const receiver of this.receivers) receiver.interrupt();
  }

  resume() {
    this.#paused = false;
    for (const receiver of this.receivers) receiver.chooseLayer();
  }

  /** The layer of an unknown stream, by the name it carries or the number told beforehand. */
  layerOf({ ssrc, rid }: { ssrc: number; rid?: string | undefined }) {
    const encodings = this.rtpParameters.encodings ?? [];
    // A name in the packet outweighs its number: with a rid, the ssrc isn't compared.
    const named = encodings.findIndex((encoding) => (rid ? encoding.rid === rid : encoding.ssrc === ssrc));
    // A lone stream needs neither name nor number and is layer 0. With two encodings, an unknown
    // number gives -1, and so does an unknown rid in either case.
    return named === -1 && encodings.length <= 1 && !rid ? 0 : named;
  }

  receive(layer: number, packet: RtpPacket, now: number) {
    const entry = this.layers[layer];
    if (!entry || packet.payloadType !== this.#payloadType) return;
    // A new number means a new stream, whose sequence numbers don't continue the old ones, so the
    // counting starts afresh.
    if (entry.stream?.ssrc !== packet.ssrc) entry.stream = new ReceivedStream(packet.ssrc, this.codec.clockRate);
    const place = entry.stream.receive(packet.sequenceNumber, packet.timestamp, packet.payload.length, now);
    if (packet.payload.length) entry.lastPacketAt = now; // empty ones try out the line, also where no picture is sent
    // Comes after the counting, so that loss reports stay right while the producer is paused or
    // nobody receives.
    if (this.#paused || !this.receivers.size) return;

    const vp8 = this.codec.mimeType === "video/VP8";
    // Translates the page's extension numbers to the router's. Those without a counterpart and
    // empty ones are dropped.
    const extensions = packet.extensions.flatMap(({ id, value }) => {
      const ours = this.#extensions.get(id);
      return ours && value.length ? { id: ours, value } : [];
    });
    // Sound can be joined at any packet, so each counts as a key frame. For pictures the original
    // payload is examined, before the VP8 numbers are taken out.
    const shared: SharedPacket = {
      layer,
      place,
      timestamp: packet.timestamp,
      marker: packet.marker,
      startsKeyFrame: this.kind === "audio" || startsKeyFrame(this.codec.mimeType, packet.payload),
      extensions: writeExtensions(extensions),
      payload: vp8 ? withoutPictureNumbers(packet.payload) : packet.payload,
    };
    for (const receiver of this.receivers) receiver.forward(shared, now);
  }

  receiveSenderInfo(ssrc: number, info: RtcpSenderInfo, now: number) {
    this.layers.forEach(({ stream }, layer) => {
      if (stream?.ssrc !== ssrc) return;
      stream.receiveSenderInfo(info, now);
      for (const receiver of this.receivers) receiver.forwardSenderInfo(layer, info);
    });
  }

  requestKeyFrame(layer: number) {
    const entry = this.layers[layer];
    const now = performance.now();
    // Many receivers may ask at once, but one key frame serves them together. Of requests at 1000,
    // 1100 and 1260 ms, the second is dropped and the third goes out.
    if (this.kind === "audio" || !entry?.stream || now - entry.keyFrameAskedAt < keyFrameInterval) return;
    entry.keyFrameAskedAt = now;
    const feedback = new PictureLossIndication({ senderSsrc: 1, mediaSsrc: entry.stream.ssrc });
    this.#sendFeedback(new RtcpPayloadSpecificFeedback({ feedback }).serialize());
  }

  /** Returns the report that the sender's page wants of each stream, and tells the room how much arrives. */
  report(now: number) {
    const reports = this.layers.flatMap(({ stream }) => stream?.report(now) ?? []);
    // The newest packet of any layer counts, so a page that stops only its large layer isn't
    // silent.
    const latest = Math.max(...this.layers.map(({ lastPacketAt }) => lastPacketAt));
    const lost = Math.max(0, ...reports.map(({ fractionLost }) => fractionLost));
    // The worst stream decides. The loss is in 256ths: 64 means a quarter, which gives 7.5 and is
    // rounded to 8.
    const score = now - latest > silentAfter ? 0 : Math.round(10 * (1 - lost / 256));
    // Before the first filled packet the score would be 0 without meaning anything, so nothing is
    // told then, nor during a pause.
    if (!this.#paused && latest > -Infinity && score !== this.#score) {
      this.#score = score;
      this.scored.call(score);
    }
    // Done without waiting for packets, because a layer that fell silent brings none that could
    // prompt the change.
    for (const receiver of this.receivers) receiver.chooseLayer();
    return reports;
  }

  async stats() {
    return {
      id: this.id,
      kind: this.kind,
      codec: this.codec.mimeType,
      paused: this.#paused,
      score: this.#score,
      layers: this.layers.map(({ stream }) => ({ packets: stream?.packets ?? 0, bytes: stream?.bytes ?? 0 })),
    };
  }

  close() {
    if (this.#isClosed) return;
    this.#isClosed = true;
    // Walks a copy, since receivers may leave the set as they close.
    for (const receiver of [...this.receivers]) receiver.close();
    this.closed.call();
  }
}
