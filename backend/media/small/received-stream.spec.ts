/*
 * Feeds sequence numbers into a fresh stream per test and checks the places, the repeat requests
 * and the loss reports that result.
 */
import { expect, it } from "vitest";
import { ReceivedStream } from "./received-stream.ts";

/**
 * Packets arrive at time 0, so a first request for a gap is due from 60 ms on.
 */
const receive = (stream: ReceivedStream, ...numbers: number[]) =>
  numbers.map((number) => stream.receive(number, 0, 100, 0));

it("keeps counting when sequence numbers start anew, and asks for what is missing", () => {
  const stream = new ReceivedStream(1, 90_000);
  const [before = 0, after = 0] = receive(stream, 65_534, 1);
  expect(after - before).toBe(3);
  expect(stream.takeMissing(100)).toEqual([65_535, 0]);
  expect(stream.takeMissing(110), "not twice in a row").toEqual([]);
  receive(stream, 0);
  expect(stream.takeMissing(200)).toEqual([65_535]);
});

it("reports the share that was lost since the last report", () => {
  const stream = new ReceivedStream(1, 90_000);
  receive(stream, 1, 2, 4);
  // Four packets were expected and three came, so the share is 1 * 256 / 4 = 64.
  expect(stream.report(0)).toMatchObject({ packetsLost: 1, fractionLost: 64 });
  receive(stream, 5, 6);
  expect(stream.report(0)).toMatchObject({ packetsLost: 1, fractionLost: 0 });
});

it("asks for the latest of what a page leaves out again and again", () => {
  const stream = new ReceivedStream(1, 90_000);
  receive(stream, ...Array.from({ length: 100 }, (_, time) => time * 400));
  const missing = stream.takeMissing(100);
  // Each step of 400 leaves 399 gaps, still under the jump limit, and only the newest 500 are
  // kept.
  expect([missing.length, missing.at(-1)]).toEqual([500, 39_599]);
});

it("gives up on what nobody resends", () => {
  const stream = new ReceivedStream(1, 90_000);
  receive(stream, 1, 3);
  // These are 19 rounds: eight ask for packet 2, and the ninth drops it.
  for (let now = 100; now < 2000; now += 100) stream.takeMissing(now);
  expect(stream.hasMissing).toBe(false);
});
