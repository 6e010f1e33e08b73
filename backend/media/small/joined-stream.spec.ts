/*
 * Checks how packets are numbered across layer changes, skips and late arrivals. Each test builds
 * its own stream and passes the time in milliseconds by hand, and the order of calls matters
 * because places build on what left before.
 */
import { describe, expect, it } from "vitest";
import { clockStep, JoinedStream } from "./joined-stream.ts";

const clockRate = 90_000;

describe("packets of several streams leave as one", () => {
  it("goes on where the other layer ended, by the clock that both layers share", () => {
    const stream = new JoinedStream(clockRate);
    stream.continueWith(70_000, 5000, 0, undefined);
    expect(stream.renumber(70_000, 5000, 0)).toEqual({ place: 1, timestamp: 5000 });
    expect(stream.renumber(70_001, 8000, 33)).toEqual({ place: 2, timestamp: 8000 });

    // NTP time keeps whole seconds in its upper 32 bits, hence the shift.
    const second = (seconds: number, rtpTimestamp: number) => ({ ntpTimestamp: BigInt(seconds) << 32n, rtpTimestamp });
    // One second is 90,000 ticks, so the step is 5000 + 90,000 + 65,536 = 160,536, counted across
    // the 32-bit wrap.
    const step = clockStep(second(100, 5000), second(101, 0xffff_0000), clockRate);
    stream.continueWith(90_000, (0xffff_0000 - 84_000) >>> 0, 66, step);
    // The incoming timestamp equals -149,536, and adding 160,536 gives 11,000, which is 3000 after
    // the last one.
    expect(stream.renumber(90_000, (0xffff_0000 - 84_000) >>> 0, 66)).toEqual({ place: 3, timestamp: 11_000 });
  });

  it("goes by the time that passed where the clocks are unknown", () => {
    const stream = new JoinedStream(clockRate);
    stream.renumber(0, 1000, 0);
    stream.continueWith(500, 7, 100, undefined);
    // 100 ms are 9000 ticks, added to the last timestamp of 1000.
    expect(stream.renumber(500, 7, 100)).toEqual({ place: 2, timestamp: 10_000 });
  });

  it("leaves no gap for skipped packets, also for one that comes late", () => {
    const stream = new JoinedStream(clockRate);
    const place = (incoming: number) => stream.renumber(incoming, 0, 0)?.place;
    expect(place(0)).toBe(1);
    expect(stream.skip(1)).toBe(true);
    expect(place(3)).toBe(3);
    expect(stream.skip(4)).toBe(true);
    expect(place(5)).toBe(4);
    // Of the skips 1 and 4 only the first lies before 2, so it takes the place kept for it.
    expect(place(2)).toBe(2);
    expect(stream.skip(2), "its number is awaited").toBe(false);
  });

  it("drops what belongs before a change", () => {
    const stream = new JoinedStream(clockRate);
    stream.continueWith(100, 0, 0, undefined);
    expect(stream.renumber(99, 0, 0)).toBeUndefined();
  });
});
