/*
 * Runs the layer choice on lists of last arrival times, where a layer counts as silent once it is
 * 1500 ms or more behind the latest one.
 */
import { expect, it } from "vitest";
import { chooseLayer } from "./layer-choice.ts";

/**
 * A `ReceivedStream` also starts with this value, before its first packet.
 */
const never = -Infinity;

it.each([
  { case: "the preferred one", last: [9000, 9010, 9005], preferred: 1, layer: 1 },
  { case: "the best below a silent one", last: [9000, 9010, 4000], preferred: 2, layer: 1 },
  { case: "one above, when nothing lower flows", last: [never, 9000, 9010], preferred: 0, layer: 1 },
  { case: "the same while all pause together", last: [100, 110, 105], preferred: 2, layer: 2 },
  { case: "none before the first packet", last: [never, never], preferred: 1, layer: undefined },
])("chooses $case", ({ last, preferred, layer }) => {
  const layers = last.map((lastPacketAt) => ({ lastPacketAt }));
  expect(chooseLayer(layers, preferred)).toBe(layer);
});
