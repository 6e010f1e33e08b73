/*
 * Checks which first and last byte, both inclusive, a Range header yields for 1000 bytes, where
 * the last one possible is 999.
 */
import { expect, it } from "vitest";
import { readRange } from "./media-protocol.ts";

it.each([
  [null, null],
  ["bytes=0-99", [0, 99]],
  ["bytes=900-", [900, 999]],
  ["bytes=-100", [900, 999]],
  ["bytes=-5000", [0, 999]],
  ["bytes=990-5000", [990, 999]],
  ["bytes=1-2, 5-6", [1, 2]],
  ["bytes=1000-", "unusable"],
  ["bytes=9-3", "unusable"],
  ["bytes=-0", "unusable"],
  ["bytes=-", "unusable"],
  ["lines=1-2", "unusable"],
])("of 1000 bytes, %j asks for %j", (header, range) => expect(readRange(header, 1000)).toEqual(range));
