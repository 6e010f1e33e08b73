/*
 * Builds SCTP packets byte by byte and checks which of them `isReadable` lets through.
 */
import { expect, it } from "vitest";
import { isReadable } from "./sctp-packet.ts";

/**
 * The twelve zeros stand in for the common header, which isn't looked at.
 */
const packet = (...chunks: number[][]) => Buffer.from([...Array<number>(12).fill(0), ...chunks.flat()]);
/**
 * The chunk says 17 bytes, and three of padding bring it to the 20 after which the next one
 * starts.
 */
const data = [0, 3, 0, 17, ...Array<number>(16).fill(1), 0, 0, 0].slice(0, 20);
const acknowledgement = (...ranges: [number, number][]) => {
  const chunk = Buffer.alloc(16 + 4 * ranges.length);
  chunk.writeUInt8(3, 0);
  chunk.writeUInt16BE(chunk.length, 2);
  chunk.writeUInt16BE(ranges.length, 12);
  // First and last go into one 32-bit word, 16 bits each. Two ranges from 0 to 65,535 sum up to
  // 131,072, over the limit of 65,535.
  ranges.forEach(([first, last], index) => chunk.writeUInt32BE(first * 0x10000 + last, 16 + 4 * index));
  return [...chunk];
};

it.each([
  ["a message and an acknowledgement", true, packet(data, acknowledgement([2, 3], [5, 90]))],
  ["a heartbeat with its time", true, packet([4, 0, 0, 12, 0, 1, 0, 8, 1, 2, 3, 4])],
  ["a chunk without length", false, packet([0, 3, 0, 0])],
  ["a chunk that ends after the packet", false, packet([0, 3, 0, 200, 1, 2, 3, 4])],
  ["a parameter without length", false, packet([6, 0, 0, 8, 0, 1, 0, 0])],
  ["an acknowledgement of millions", false, packet(acknowledgement([0, 65535], [0, 65535]))],
  ["more than a browser would send at once", false, packet(...Array<number[]>(100).fill(data))],
])("%s: %s", (_, readable, sent) => {
  expect(isReadable(sent)).toBe(readable);
});
