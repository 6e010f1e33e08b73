const rememberedSkips = 1000;

/**
 * Numbers the packets of several streams, one after the other, as one, so that receivers see no gap and no step back.
 * Places are sequence numbers that never start anew.
 */
export class JoinedStream {
  readonly clockRate: number;
  #start = { incoming: 0, outgoing: 1 };
  #highest = { incoming: -1, outgoing: 0 };
  #skipped: number[] = [];
  #forgottenSkips = 0;
  #timestampOffset = 0;
  #last: { timestamp: number; at: number } | undefined;

  constructor(clockRate: number) {
    this.clockRate = clockRate;
  }

  /**
   * Goes on with packets of another stream, or of the same after a pause. `clockStep` is how far its timestamps lie
   * behind the earlier one's, if that is known.
   */
  continueWith(place: number, timestamp: number, now: number, clockStep: number | undefined) {
    this.#start = { incoming: place, outgoing: this.#highest.outgoing + 1 };
    this.#highest.incoming = place - 1;
    this.#skipped = [];
    this.#forgottenSkips = 0;
    if (!this.#last) return;
    const elapsed = Math.max(1, Math.round(((now - this.#last.at) * this.clockRate) / 1000));
    if (clockStep !== undefined) {
      const offset = this.#timestampOffset + clockStep;
      const ahead = (timestamp + offset - this.#last.timestamp) | 0;
      if (ahead > 0 && ahead < elapsed + this.clockRate) {
        this.#timestampOffset = offset;
        return;
      }
    }
    this.#timestampOffset = this.#last.timestamp + elapsed - timestamp;
  }

  /** Leaves a packet out without a gap. Returns false if later ones have left already, and it has to follow them. */
  skip(place: number) {
    if (place <= this.#highest.incoming) return false;
    this.#highest.incoming = place;
    this.#skipped.push(place);
    if (this.#skipped.length > 2 * rememberedSkips) {
      this.#skipped = this.#skipped.slice(rememberedSkips);
      this.#forgottenSkips += rememberedSkips;
    }
    return true;
  }

  /** The packet's new numbers, or undefined if it comes too late to have any. */
  renumber(place: number, timestamp: number, now: number) {
    const [oldestSkip = 0] = this.#skipped;
    if (place < this.#start.incoming || (this.#forgottenSkips && place < oldestSkip)) return undefined;
    const skipped = this.#forgottenSkips + this.#skipped.findLastIndex((skip) => skip < place) + 1;
    const outgoing = {
      place: place - this.#start.incoming + this.#start.outgoing - skipped,
      timestamp: this.timestamp(timestamp),
    };
    if (place > this.#highest.incoming) {
      this.#highest = { incoming: place, outgoing: outgoing.place };
      this.#last = { timestamp: outgoing.timestamp, at: now };
    }
    return outgoing;
  }

  timestamp(incoming: number) {
    return (incoming + this.#timestampOffset) >>> 0;
  }
}

/** How far the second stream's timestamps lie behind the first's, as both tell the time of the same clock. */
export function clockStep(
  from: { ntpTimestamp: bigint; rtpTimestamp: number } | undefined,
  to: { ntpTimestamp: bigint; rtpTimestamp: number } | undefined,
  clockRate: number,
) {
  if (!from || !to) return undefined;
  const elapsed = Number(((to.ntpTimestamp - from.ntpTimestamp) * BigInt(clockRate)) >> 32n);
  return (from.rtpTimestamp + elapsed - to.rtpTimestamp) | 0;
}
