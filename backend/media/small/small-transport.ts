/*
 * Joins one socket, one encrypted channel and the streams of a page that run over them. Packets
 * from the socket are sorted by their first bytes into handshake, RTCP and RTP; RTP is decrypted
 * and led to the producer and layer that its stream number belongs to, while RTCP mostly leads to
 * consumers. Until connect has made the channel and its handshake is done, streams can be opened
 * but nothing readable arrives. Two timers run beside this, one for reports, floods and liveness,
 * the other for asking again for lost packets. Closing ends the streams, the channel and the
 * socket together.
 */
import { randomUUID } from "node:crypto";
import type { DtlsParameters, RtpCapabilities } from "mediasoup-client/types";
import {
  FullIntraRequest,
  GenericNack,
  PictureLossIndication,
  ReceiverEstimatedMaxBitrate,
  RtcpPacketConverter,
  RtcpPayloadSpecificFeedback,
  RtcpRrPacket,
  RtcpSrPacket,
  RtcpTransportLayerFeedback,
  type RtcpPacket,
} from "werift";
import { extension } from "./codecs.ts";
import { DataAssociation, sctpParameters } from "./data-association.ts";
import { DataProducer } from "./data-producer.ts";
import { IceLiteSocket } from "./ice-lite-socket.ts";
import { Listeners } from "../../listeners.ts";
import {
  type DataOptions,
  type MediaAddresses,
  type MediaTransport,
  mostBitrate,
  mostPackets,
  type SendOptions,
} from "../media-engine.ts";
import { SmallConsumer } from "./small-consumer.ts";
import { SmallProducer } from "./small-producer.ts";
import { readRtp, type RtpPacket } from "./rtp-packet.ts";
import { SecureChannel, localDtlsParameters } from "./secure-channel.ts";

/**
 * Milliseconds between reports, and so also between checks for floods and for a silent socket.
 */
const reportInterval = 500;
/**
 * Milliseconds from noticing a gap to asking for it, and between further requests.
 */
const lossInterval = 30;
/**
 * Bits per second that a sending page is told it may use.
 */
const allowedBitrate = 20_000_000;

/** One connection of a page, for what it sends or for what it receives. */
export class SmallTransport implements MediaTransport {
  readonly id = randomUUID();
  readonly direction: "send" | "recv";
  readonly #dtlsParameters: DtlsParameters;
  readonly #socket: IceLiteSocket;
  readonly #producers = new Set<SmallProducer>();
  readonly #consumers = new Set<SmallConsumer>();
  readonly #dataProducers = new Set<DataProducer>();
  /**
   * Leads from a stream's number to its place. A layer has at most one number here, as #recognise
   * removes the earlier one.
   */
  readonly #streams = new Map<number, { producer: SmallProducer; layer: number }>();
  readonly closed = new Listeners();
  readonly lost = new Listeners();
  readonly flooded = new Listeners();
  readonly #reportTimer = setInterval(() => this.#report(), reportInterval);
  #lossTimer: NodeJS.Timeout | undefined;
  #wasConnected = false;
  #channel: SecureChannel | undefined;
  #data: DataAssociation | undefined;
  /**
   * Counts up without going back, so that a closed consumer's mid isn't used again on this
   * connection.
   */
  #usedMids = 0;
  /** What came since the last report, including what nobody can read. */
  readonly #received = { bytes: 0, packets: 0 };
  #reportedAt = performance.now();
  #isClosed = false;

  static async open(direction: "send" | "recv", addresses: MediaAddresses) {
    return new SmallTransport(direction, await IceLiteSocket.open(addresses), await localDtlsParameters());
  }

  constructor(direction: "send" | "recv", socket: IceLiteSocket, dtlsParameters: DtlsParameters) {
    this.direction = direction;
    this.#socket = socket;
    this.#dtlsParameters = dtlsParameters;
    socket.onPacket = (packet) => this.#receive(packet);
    socket.onSilent = () => this.close();
  }

  get isReached() {
    return this.#channel?.ready ?? false;
  }

  get parameters() {
    return {
      id: this.id,
      iceParameters: this.#socket.parameters,
      iceCandidates: this.#socket.candidates,
      dtlsParameters: this.#dtlsParameters,
      sctpParameters,
    };
  }

  async connect(dtlsParameters: DtlsParameters) {
    if (this.#wasConnected || this.#isClosed) throw new Error("The transport is connected or closed");
    // Set before the wait below, so that a second call in the meantime is refused.
    this.#wasConnected = true;
    const channel = await SecureChannel.create(this.direction, dtlsParameters, (packet) => this.#socket.send(packet));
    channel.onData = (data) => this.#openData()?.receive(data);
    // Consumers may be opened before the handshake is done, so they choose again once the channel
    // can carry packets.
    channel.onReady = () => this.#consumers.forEach((consumer) => consumer.chooseLayer());
    channel.onFailed = () => this.close();
    this.#channel = channel;
    // If the transport closed during the wait, its close found no channel to end.
    if (this.#isClosed) channel.close();
  }

  async restartIce() {
    return this.#socket.restart();
  }

  async produce(options: SendOptions) {
    this.#expect("send");
    // The transport's id serves as the source that the page's streams share. Feedback is dropped
    // as long as there is no channel.
    const producer = new SmallProducer(options, this.id, (packet) => this.#channel?.sendRtcp(packet));
    this.#producers.add(producer);
    producer.closed.add(() => {
      this.#producers.delete(producer);
      // Otherwise packets that still come would be led to the closed producer.
      for (const [ssrc, stream] of this.#streams) if (stream.producer === producer) this.#streams.delete(ssrc);
    });
    return producer;
  }

  async consume(producer: SmallProducer, rtpCapabilities: RtpCapabilities) {
    this.#expect("recv");
    // The channel is handed over as a function because it may not exist yet.
    const consumer = new SmallConsumer(producer, rtpCapabilities, String(this.#usedMids++), () => this.#channel);
    this.#consumers.add(consumer);
    consumer.closed.add(() => this.#consumers.delete(consumer));
    return consumer;
  }

  async produceData(options: DataOptions) {
    this.#expect("send");
    const producer = new DataProducer(options);
    this.#dataProducers.add(producer);
    producer.closed.add(() => this.#dataProducers.delete(producer));
    return producer;
  }

  async stats() {
    const streams = [...this.#producers, ...this.#consumers].map((stream) => stream.stats());
    const connected = this.#channel?.ready ?? false;
    return { id: this.id, direction: this.direction, connected, streams: await Promise.all(streams) };
  }

  close() {
    if (this.#isClosed) return;
    // Set first, so that a close that comes back here through a listener ends at once.
    this.#isClosed = true;
    clearInterval(this.#reportTimer);
    clearTimeout(this.#lossTimer);
    for (const open of [this.#producers, this.#consumers, this.#dataProducers])
      for (const stream of [...open]) stream.close();
    this.#data?.close();
    this.#channel?.close();
    // After the channel, which sends through this socket.
    this.#socket.close();
    this.closed.call();
  }

  #expect(direction: "send" | "recv") {
    if (this.#isClosed) throw new Error("The transport is closed");
    if (this.direction !== direction) throw new Error(`The transport is not for what a page would ${direction}`);
  }

  /**
   * Makes the data association when the first data comes. Data that comes before the channel is
   * ready or after the close is dropped.
   */
  #openData() {
    if (this.#isClosed || !this.#channel?.ready) return undefined;
    if (!this.#data) {
      this.#data = new DataAssociation(this.#channel);
      this.#data.onMessage = (streamId, data) => {
        for (const producer of this.#dataProducers)
          if (producer.sctpStreamParameters.streamId === streamId) producer.receive(data);
      };
    }
    return this.#data;
  }

  /**
   * The first byte tells the protocols apart: 20 to 63 is DTLS, 128 to 191 is RTP or RTCP, and
   * others are dropped, as is an empty packet, which reads as 0. The second byte is 192 to 223 for
   * RTCP. RTP keeps its marker bit and payload type there, so type 96 with the marker set gives
   * 224 and just stays RTP.
   */
  #receive(packet: Buffer) {
    this.#received.bytes += packet.length;
    this.#received.packets++;
    const [first = 0, second = 0] = packet;
    if (first >= 20 && first < 64) this.#channel?.receiveHandshake(packet);
    else if (first < 128 || first > 191) return;
    else if (second >= 192 && second < 224) this.#receiveRtcp(packet);
    else this.#receiveRtp(packet);
  }

  #receiveRtp(encrypted: Buffer) {
    const opened = this.#channel?.openRtp(encrypted);
    const packet = opened && readRtp(opened);
    if (!packet) return;
    const stream = this.#streams.get(packet.ssrc) ?? this.#recognise(packet);
    stream?.producer.receive(stream.layer, packet, performance.now());
    // A single timer serves all streams, and it renews itself while something is missing.
    if (!this.#lossTimer && stream?.producer.layers[stream.layer]?.stream?.hasMissing) this.#askForLost();
  }

  /** Finds the stream of a packet with an unknown number. The first packets of a camera's layers say whose they are. */
  #recognise({ ssrc, extensions }: RtpPacket) {
    for (const producer of this.#producers) {
      const { mid, headerExtensions = [] } = producer.rtpParameters;
      const text = (uri: string) => {
        const id = headerExtensions.find((known) => known.uri === uri)?.id;
        return extensions.find((sent) => sent.id === id)?.value.toString();
      };
      const sentMid = text(extension.mid);
      const known = producer.rtpParameters.encodings?.some((encoding) => encoding.ssrc === ssrc);
      // Without a known number the packet has to carry this producer's mid. The check for
      // undefined keeps a packet without a mid from matching a producer without one.
      if (!known && (sentMid === undefined || sentMid !== mid)) continue;
      const layer = producer.layerOf({ ssrc, rid: text(extension.streamId) });
      if (layer === -1) continue;
      const stream = { producer, layer };
      // A page may go on with a new number for the same layer. The old one is forgotten, so that
      // no loss is asked for under it.
      for (const [earlier, other] of this.#streams)
        if (other.producer === producer && other.layer === layer) this.#streams.delete(earlier);
      this.#streams.set(ssrc, stream);
      return stream;
    }
    return undefined;
  }

  #askForLost() {
    // The wait gives packets that are merely out of order time to arrive before they are asked
    // for.
    this.#lossTimer = setTimeout(() => {
      this.#lossTimer = undefined;
      let missing = false;
      for (const [ssrc, { producer, layer }] of this.#streams) {
        const stream = producer.layers[layer]?.stream;
        if (!stream?.hasMissing) continue;
        // Noted before the list is taken: even if there is nothing to ask for in this round, the
        // timer has to run again for what is still missing.
        missing = true;
        const lost = stream.takeMissing(performance.now());
        if (!lost.length) continue;
        const feedback = new GenericNack({ senderSsrc: 1, mediaSourceSsrc: ssrc, lost });
        this.#channel?.sendRtcp(new RtcpTransportLayerFeedback({ feedback }).serialize());
      }
      if (missing) this.#askForLost();
    }, lossInterval);
  }

  #receiveRtcp(encrypted: Buffer) {
    const opened = this.#channel?.openRtcp(encrypted);
    if (!opened) return;
    let packets: RtcpPacket[];
    // Content that was decrypted can still be malformed, and an error must not escape into the
    // socket's handler.
    try {
      packets = RtcpPacketConverter.deSerialize(opened);
    } catch {
      return;
    }
    for (const packet of packets)
      if (packet instanceof RtcpSrPacket) {
        const producer = this.#streams.get(packet.ssrc)?.producer;
        producer?.receiveSenderInfo(packet.ssrc, packet.senderInfo, performance.now());
      } else if (packet instanceof RtcpPayloadSpecificFeedback) {
        const { feedback } = packet;
        if (feedback instanceof PictureLossIndication) this.#consumer(feedback.mediaSsrc)?.restorePicture();
        // This kind of request names its streams in a list, unlike the one above, which has a
        // single number.
        if (feedback instanceof FullIntraRequest)
          for (const { ssrc } of feedback.fir) this.#consumer(ssrc)?.restorePicture();
      } else if (packet instanceof RtcpTransportLayerFeedback && packet.feedback instanceof GenericNack) {
        const { mediaSourceSsrc, lost } = packet.feedback;
        // Goes straight to the socket, past the channel, so the consumer has to hand over packets
        // in the form in which they travel.
        this.#consumer(mediaSourceSsrc)?.resend(lost, (sent) => this.#socket.send(sent));
      }
  }

  #consumer(ssrc: number) {
    for (const consumer of this.#consumers) if (consumer.ssrc === ssrc) return consumer;
    return undefined;
  }

  #report() {
    const now = performance.now();
    const { bytes, packets: count } = this.#received;
    // Measured, because a timer can be late: after 600 ms the limits below are 0.6 of those for a
    // second.
    const seconds = (now - this.#reportedAt) / 1000;
    // Emptied before the listeners are called, so that the next report begins at zero whatever
    // they do.
    Object.assign(this.#received, { bytes: 0, packets: 0 });
    this.#reportedAt = now;
    if (8 * bytes > mostBitrate * seconds || count > mostPackets * seconds) this.flooded.call();
    this.#socket.checkLiveness();
    // A listener for floods or a silent socket may have closed the transport just now.
    if (this.#isClosed || !this.#producers.size) return;
    const reports = [...this.#producers].flatMap((producer) => producer.report(now));
    if (!reports.length) return;
    // Without feedback on its bandwidth a browser would start with the lowest layer and climb for half a minute.
    const estimate = new ReceiverEstimatedMaxBitrate({
      senderSsrc: 1,
      mediaSsrc: 0,
      ssrcNum: reports.length,
      ssrcFeedbacks: reports.map(({ ssrc }) => ssrc),
      ...bitrateParts(allowedBitrate),
    });
    // The receiver reports come first, as RTCP wants of a compound packet. For 40 streams there
    // are two, with 31 and 9 reports.
    const packets = [
      // A report has room for 31 streams.
      ...Array.from({ length: Math.ceil(reports.length / 31) }, (_, part) =>
        new RtcpRrPacket({ ssrc: 1, reports: reports.slice(part * 31, part * 31 + 31) }).serialize(),
      ),
      new RtcpPayloadSpecificFeedback({ feedback: estimate }).serialize(),
    ];
    this.#channel?.sendRtcp(Buffer.concat(packets));
  }
}

/**
 * Splits a bitrate into an exponent and a mantissa of 18 bits. For 20,000,000 the logarithm is
 * rounded up to 25, so the exponent is 7 and the mantissa 20,000,000 / 128 = 156,250.
 */
function bitrateParts(bitrate: number) {
  const brExp = Math.max(0, Math.ceil(Math.log2(bitrate)) - 18);
  return { brExp, brMantissa: Math.floor(bitrate / 2 ** brExp) };
}
