/*
 * Turns the 16-bit sequence numbers of one incoming stream into places that keep growing, and
 * derives loss, repeat requests and receiver reports from them. Each arriving packet goes through
 * `receive`, which fills or opens gaps. The owner then polls for the gaps that are due and for
 * reports, handing in the time in milliseconds. A report covers the span since the previous one,
 * so building it changes state.
 */
import { RtcpReceiverInfo, type RtcpSenderInfo } from "werift";

const askAgainAfter = 60;
const askAtMost = 8;
/**
 * A larger jump counts as a new beginning, not as loss, and its gap is not asked for.
 */
const jumpLimit = 500;
const mostMissing = 500;

/** One numbered stream of packets from a page: what came, what is missing, what to report. */
export class ReceivedStream {
  readonly ssrc: number;
  readonly clockRate: number;
  packets = 0;
  bytes = 0;
  lastPacketAt = -Infinity;
  senderInfo: RtcpSenderInfo | undefined;
  #senderInfoAt = 0;
  #first: number | undefined;
  #highest = 0;
  #transit: number | undefined;
  #jitter = 0;
  #reported = { expected: 0, packets: 0 };
  /**
   * Keyed by place. Gaps are added in rising order, so the oldest come first.
   */
  readonly #missing = new Map<number, { asked: number; at: number }>();

  constructor(ssrc: number, clockRate: number) {
    this.ssrc = ssrc;
    this.clockRate = clockRate;
  }

  /** Notes a packet and returns its place in the stream: its sequence number, but going on after 65535. */
  receive(sequenceNumber: number, timestamp: number, size: number, now: number) {
    const place = this.#place(sequenceNumber);
    this.packets++;
    this.bytes += size;
    this.lastPacketAt = now;
    // A late or repeated packet closes its gap here, but doesn't move the highest place or the
    // jitter.
    this.#missing.delete(place);
    if (place > this.#highest) {
      if (place - this.#highest > jumpLimit) this.#missing.clear();
      else for (let lost = this.#highest + 1; lost < place; lost++) this.#missing.set(lost, { asked: 0, at: 0 });
      // Drops the oldest gaps until the limit holds, as a `Map` iterates in order of insertion.
      for (const lost of this.#missing.keys())
        if (this.#missing.size > mostMissing) this.#missing.delete(lost);
        else break;
      this.#highest = place;
      this.#measureJitter(timestamp, now);
    }
    return place;
  }

  receiveSenderInfo(info: RtcpSenderInfo, now: number) {
    this.senderInfo = info;
    this.#senderInfoAt = now;
  }

  get hasMissing() {
    return this.#missing.size > 0;
  }

  takeMissing(now: number) {
    const numbers: number[] = [];
    for (const [place, request] of this.#missing) {
      if (now - request.at < askAgainAfter) continue;
      if (request.asked === askAtMost) {
        this.#missing.delete(place);
        continue;
      }
      // Setting an existing key keeps its position, so the loop doesn't meet it again and the
      // order by age stays.
      this.#missing.set(place, { asked: request.asked + 1, at: now });
      numbers.push(place & 0xffff);
    }
    return numbers;
  }

  report(now: number) {
    const expected = this.#highest - (this.#first ?? 0) + 1;
    const expectedNow = expected - this.#reported.expected;
    // Late or repeated packets can make this negative, which the report turns into zero.
    const lostNow = expectedNow - (this.packets - this.#reported.packets);
    this.#reported = { expected, packets: this.packets };
    return new RtcpReceiverInfo({
      ssrc: this.ssrc,
      fractionLost: expectedNow > 0 ? Math.min(255, Math.max(0, Math.floor((lostNow * 256) / expectedNow))) : 0,
      packetsLost: Math.min(0x7fffff, Math.max(0, expected - this.packets)),
      highestSequence: this.#highest >>> 0,
      jitter: Math.round(this.#jitter) >>> 0,
      lsr: this.senderInfo ? Number((this.senderInfo.ntpTimestamp >> 16n) & 0xffffffffn) : 0,
      dlsr: this.senderInfo ? Math.round(((now - this.#senderInfoAt) / 1000) * 65536) >>> 0 : 0,
    });
  }

  #place(sequenceNumber: number) {
    if (this.#first === undefined) {
      // Counting begins one round ahead, so that a packet from before the first one still has a place above zero.
      this.#first = this.#highest = 0x10000 + sequenceNumber;
      return this.#first;
    }
    // The shifts read the difference as a signed 16-bit number, so the nearest place wins. With
    // 131,070 as the highest, sequence number 1 is 3 ahead and gets 131,073.
    return this.#highest + (((sequenceNumber - this.#highest) << 16) >> 16);
  }

  #measureJitter(timestamp: number, now: number) {
    const transit = (now * this.clockRate) / 1000 - timestamp;
    const change = Math.abs(transit - (this.#transit ?? transit));
    this.#transit = transit;
    // A change of a second or more, as when the timestamp wraps, would spoil the average and is
    // left out. Otherwise a sixteenth of the difference goes in.
    if (change < this.clockRate) this.#jitter += (change - this.#jitter) / 16;
  }
}
