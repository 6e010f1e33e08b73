/*
 * Feeds a producer of two layers by hand, with made-up times, and checks that a layer with nothing
 * but empty packets counts as silent.
 */
import { expect, it } from "vitest";
import { chooseLayer } from "./layer-choice.ts";
import { SmallProducer } from "./small-producer.ts";

const picture = Buffer.from([0x10, 0, 0, 0]);

it("has no picture in a size for which a slow page only sends empty packets", () => {
  const codecs = [{ mimeType: "video/VP8", payloadType: 96, clockRate: 90_000 }];
  const encodings = [{ rid: "r0" }, { rid: "r1" }];
  const producer = new SmallProducer({ kind: "video", rtpParameters: { codecs, encodings } }, "page", () => {});
  const send = (layer: number, payload: Buffer, now: number) => {
    const packet = { marker: false, payloadType: 96, sequenceNumber: now, timestamp: 0, extensions: [], payload };
    // Each layer has a stream number of its own, as a page's simulcast layers do.
    producer.receive(layer, { ...packet, ssrc: layer + 1 }, now);
  };
  for (const layer of [0, 1]) send(layer, picture, 1000);
  expect(chooseLayer(producer.layers, 1)).toBe(1);
  send(0, picture, 4000);
  // The empty packet leaves layer 1 at its last picture from 1000, while layer 0 has one from
  // 4000.
  send(1, Buffer.alloc(0), 4000);
  expect(chooseLayer(producer.layers, 1)).toBe(0);
});
