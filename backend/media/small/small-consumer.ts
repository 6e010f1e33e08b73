/*
 * Forwards one producer's packets to one page as a single stream, whichever layer they come from.
 * A layer is first wanted, which asks the producer for a key frame, and becomes current only when
 * that key frame arrives. Until then the old layer goes on. Packets of the current layer get new
 * numbers from the joined stream, are encrypted by the page's channel and kept for a while, so
 * that lost ones can be sent again.
 */
import { randomInt, randomUUID } from "node:crypto";
import type { MediaKind, RtpCapabilities, RtpParameters } from "mediasoup-client/types";
import { RtcpSenderInfo, RtcpSrPacket } from "werift";
import { consumerParameters } from "./codecs.ts";
import { JoinedStream, clockStep } from "./joined-stream.ts";
import { chooseLayer } from "./layer-choice.ts";
import { Listeners } from "../../listeners.ts";
import type { MediaConsumer } from "../media-engine.ts";
import type { SmallProducer, Receiver, SharedPacket } from "./small-producer.ts";
import type { SecureChannel } from "./secure-channel.ts";

/**
 * Has to divide 65,536, so that a place and its 16-bit sequence number fall into the same slot.
 */
const keptPackets = 256;

/** What one page receives of a producer. */
export class SmallConsumer implements MediaConsumer, Receiver {
  readonly id = randomUUID();
  readonly kind: MediaKind;
  readonly producerId: string;
  readonly rtpParameters: RtpParameters;
  readonly type: "simple" | "simulcast";
  readonly ssrc = randomInt(1, 0xffffffff);
  readonly #producer: SmallProducer;
  /**
   * A function, because the channel may not exist yet when the consumer is made. It is asked anew
   * for each packet.
   */
  readonly #channel: () => SecureChannel | undefined;
  readonly #stream: JoinedStream;
  readonly #sent: { place: number; packet: Buffer }[] = [];
  readonly closed = new Listeners();
  /**
   * Nothing is forwarded before the first `resume`.
   */
  #paused = true;
  /**
   * No limit, so the highest layer that flows is chosen.
   */
  #preferredLayer = Infinity;
  #wantedLayer: number | undefined;
  /** Undefined until a key frame of the wanted layer came. */
  #currentLayer: number | undefined;
  /**
   * Unlike the current layer this survives an interruption, so that the clocks can be compared
   * when sending goes on.
   */
  #lastLayer: number | undefined;
  #packets = 0;
  #bytes = 0;
  #isClosed = false;

  constructor(
    producer: SmallProducer,
    capabilities: RtpCapabilities,
    mid: string,
    channel: () => SecureChannel | undefined,
  ) {
    this.rtpParameters = consumerParameters(producer.rtpParameters, producer.codec, capabilities, {
      ssrc: this.ssrc,
      mid,
      source: producer.source,
    });
    this.kind = producer.kind;
    this.producerId = producer.id;
    this.type = producer.layers.length > 1 ? "simulcast" : "simple";
    this.#producer = producer;
    this.#channel = channel;
    this.#stream = new JoinedStream(producer.codec.clockRate);
    producer.receivers.add(this);
  }

  get paused() {
    return this.#paused;
  }

  pause() {
    this.#paused = true;
    this.interrupt();
  }

  resume() {
    if (!this.#paused) return;
    this.#paused = false;
    this.chooseLayer();
  }

  setPreferredLayers({ spatialLayer }: { spatialLayer: number; temporalLayer?: number | undefined }) {
    this.#preferredLayer = spatialLayer;
    this.chooseLayer();
  }

  chooseLayer() {
    if (this.#paused || this.#producer.paused) return;
    // If no layer has sent anything yet, the earlier wish stays.
    this.#wantedLayer = chooseLayer(this.#producer.layers, this.#preferredLayer) ?? this.#wantedLayer;
    if (this.#wantedLayer !== undefined && this.#wantedLayer !== this.#currentLayer)
      this.#producer.requestKeyFrame(this.#wantedLayer);
  }

  interrupt() {
    // The next packet to leave must then start a key frame, since the page has missed pictures in
    // between.
    this.#currentLayer = undefined;
  }

  /** Asks for a new key frame, as the page lost the picture. */
  restorePicture() {
    if (this.#currentLayer !== undefined) this.#producer.requestKeyFrame(this.#currentLayer);
  }

  forward(packet: SharedPacket, now: number) {
    const channel = this.#channel();
    if (this.#paused || !channel?.ready) return;
    // Packets of other layers end here, unless one starts the key frame that the wanted layer
    // waits for.
    if (packet.layer !== this.#currentLayer) {
      if (this.#wantedLayer === undefined) this.chooseLayer();
      if (packet.layer !== this.#wantedLayer || !packet.startsKeyFrame) return;
      // Has to come before `#lastLayer` is overwritten, as the clock step is measured from the
      // layer sent before.
      this.#stream.continueWith(packet.place, packet.timestamp, now, this.#clockStep(packet.layer));
      this.#currentLayer = this.#lastLayer = packet.layer;
    }
    // Browsers send empty packets to try out the line.
    if (!packet.payload.length && this.#stream.skip(packet.place)) return;
    const outgoing = this.#stream.renumber(packet.place, packet.timestamp, now);
    // Happens to a packet from before the change of layers, which has no place in the joined
    // stream.
    if (!outgoing) return;

    const header = Buffer.allocUnsafe(12 + packet.extensions.length);
    // 0x80 is RTP version 2, and 0x10 announces the extension block.
    header[0] = packet.extensions.length ? 0x90 : 0x80;
    header[1] = (packet.marker ? 0x80 : 0) | this.#producer.codec.preferredPayloadType;
    header.writeUInt16BE(outgoing.place & 0xffff, 2);
    header.writeUInt32BE(outgoing.timestamp, 4);
    header.writeUInt32BE(this.ssrc, 8);
    packet.extensions.copy(header, 12);
    // Place 65,536 is sent as sequence number 0 with rollover 1, so the encryption can tell the
    // rounds apart.
    const sealed = channel.sendRtp(header, packet.payload, Math.floor(outgoing.place / 0x10000));
    if (!sealed) return;
    // Overwrites the packet from 256 places earlier, which keeps memory bounded.
    this.#sent[outgoing.place % keptPackets] = { place: outgoing.place, packet: sealed };
    this.#packets++;
    this.#bytes += packet.payload.length;
  }

  forwardSenderInfo(layer: number, { ntpTimestamp, rtpTimestamp }: RtcpSenderInfo) {
    // Only the current layer's clock fits the timestamp offset in use.
    if (layer !== this.#currentLayer) return;
    const senderInfo = new RtcpSenderInfo({
      ntpTimestamp,
      rtpTimestamp: this.#stream.timestamp(rtpTimestamp),
      packetCount: this.#packets >>> 0,
      octetCount: this.#bytes >>> 0,
    });
    this.#channel()?.sendRtcp(new RtcpSrPacket({ ssrc: this.ssrc, senderInfo }).serialize());
  }

  resend(sequenceNumbers: number[], send: (packet: Buffer) => void) {
    // The set keeps a number that is asked for twice from being sent twice.
    for (const sequenceNumber of new Set(sequenceNumbers)) {
      const sent = this.#sent[sequenceNumber % keptPackets];
      // The slot may hold a newer packet by now. Sequence number 4 looks into slot 4, where place
      // 65,540 matches but 65,796 doesn't. The encrypted bytes go out unchanged.
      if (sent && (sent.place & 0xffff) === sequenceNumber) send(sent.packet);
    }
  }

  async stats() {
    return {
      id: this.id,
      producerId: this.producerId,
      kind: this.kind,
      paused: this.#paused,
      layer: this.#currentLayer,
      packets: this.#packets,
      bytes: this.#bytes,
    };
  }

  close() {
    // Makes a second call harmless, so the listeners hear of the end once.
    if (this.#isClosed) return;
    this.#isClosed = true;
    this.#paused = true;
    this.#producer.receivers.delete(this);
    this.closed.call();
  }

  #clockStep(next: number) {
    // The same layer keeps its clock, so its timestamps need no shift after a pause.
    if (next === this.#lastLayer) return 0;
    const { layers, codec } = this.#producer;
    const last = this.#lastLayer === undefined ? undefined : layers[this.#lastLayer]?.stream;
    // Undefined while either layer lacks a sender report, and then the joined stream goes by the
    // time that passed.
    return clockStep(last?.senderInfo, layers[next]?.stream?.senderInfo, codec.clockRate);
  }
}
