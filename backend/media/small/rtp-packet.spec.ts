/*
 * Checks the RTP reader and the payload helpers on packets written out as hex, and then on random
 * bytes. The extension block is built with `writeExtensions`, so the first test covers writing and
 * reading together.
 */
import { randomBytes } from "node:crypto";
import { expect, it } from "vitest";
import { startsKeyFrame, withoutPictureNumbers } from "./picture-payload.ts";
import { readRtp, writeExtensions } from "./rtp-packet.ts";

const bytes = (hex: string) => Buffer.from(hex.replaceAll(" ", ""), "hex");

it("reads extensions and payload, without the padding", () => {
  const extensions = writeExtensions([{ id: 10, value: bytes("7f") }]);
  // 0xb0 sets version 2, padding and extensions, and 0xe5 is the marker plus type 101. The last
  // byte, 03, counts the padding including itself, so only aabb remains as payload.
  const packet = Buffer.concat([bytes("b0 e5 0102 00000003 00000004"), extensions, bytes("aabb 0003 03")]);
  expect(readRtp(packet)).toEqual({
    marker: true,
    payloadType: 101,
    sequenceNumber: 0x0102,
    timestamp: 3,
    ssrc: 4,
    extensions: [{ id: 10, value: bytes("7f") }],
    payload: bytes("aabb"),
  });
});

it.each([
  { case: "VP8 key frame", codec: "video/VP8", payload: "90 80 1234 10 02", starts: true },
  { case: "VP8 key frame, later packet", codec: "video/VP8", payload: "80 80 12 10 02", starts: false },
  { case: "VP8 in-between frame", codec: "video/VP8", payload: "90 80 12 11 02", starts: false },
  { case: "H264 parameters alone", codec: "video/H264", payload: "67 42e0", starts: true },
  { case: "H264 parameters in a group", codec: "video/H264", payload: "78 0002 0910 0003 6742e0", starts: true },
  { case: "H264 slice", codec: "video/H264", payload: "61 00", starts: false },
])("$case", ({ codec, payload, starts }) => {
  expect(startsKeyFrame(codec, bytes(payload))).toBe(starts);
});

it("cuts the numbers from a VP8 payload and keeps where a picture starts", () => {
  // The descriptor takes six bytes here: flags, extension bits, a two-byte picture number and two
  // more fields. One byte stays, 0x90 without its top bit, which is 0x10.
  expect(withoutPictureNumbers(bytes("90 e0 8123 05 40 10 02"))).toEqual(bytes("10 10 02"));
});

it("takes any bytes without failing", () => {
  for (let round = 0; round < 5000; round++) {
    const packet = randomBytes(round % 60);
    // Forces version 2, since most random packets would otherwise be turned away before their
    // lengths are read.
    if (packet.length) packet[0] = 0x80 | ((packet[0] ?? 0) & 0x3f);
    // Where the header can't be read, the raw bytes still go through the payload helpers.
    const payload = readRtp(packet)?.payload ?? packet;
    withoutPictureNumbers(payload);
    for (const codec of ["video/VP8", "video/H264"]) startsKeyFrame(codec, payload);
  }
});
