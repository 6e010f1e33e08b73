/*
 * Pins down `chooseLayer` with a table: each row is one tile's situation and the layer expected
 * for it.
 */
import { expect, it } from "vitest";
import { chooseLayer } from "./layer-choice.ts";

// Neighbouring widths mark the borders: 159 and 160, 479 and 480, or 319 and 320 with two sizes.
// The last row shows that `isForCrowd` is looked at before the small number of videos: 3 videos
// alone would give layer 3, but a width of 500 gives 2.
it.each([
  { totalVideoCount: 4, width: 100, isInShownGroup: false, layer: 3 },
  { totalVideoCount: 10, width: 159, isInShownGroup: false, layer: 1 },
  { totalVideoCount: 10, width: 160, isInShownGroup: false, layer: 2 },
  { totalVideoCount: 10, width: 479, isInShownGroup: false, layer: 2 },
  { totalVideoCount: 10, width: 480, isInShownGroup: false, layer: 3 },
  { totalVideoCount: 10, width: 319, sizes: 2, isInShownGroup: false, layer: 1 },
  { totalVideoCount: 10, width: 320, sizes: 2, isInShownGroup: false, layer: 2 },
  { totalVideoCount: undefined, width: 200, isInShownGroup: false, layer: 2 },
  { totalVideoCount: 10, width: 0, isInShownGroup: false, layer: null },
  { totalVideoCount: 28, width: 900, isInShownGroup: true, layer: 2 },
  { totalVideoCount: 28, width: 900, isInShownGroup: false, layer: 1 },
  { totalVideoCount: 28, width: 900, isInShownGroup: false, isOnStage: true, layer: 3 },
  { totalVideoCount: 28, width: 300, isInShownGroup: false, isOnStage: true, layer: 2 },
  { totalVideoCount: 3, width: 500, isInShownGroup: false, isForCrowd: true, layer: 2 },
])("$totalVideoCount videos, $width wide, shown group $isInShownGroup: layer $layer", ({ layer, ...sight }) => {
  expect(chooseLayer(sight)).toBe(layer);
});
