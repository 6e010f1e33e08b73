/*
 * Shows that each end is exclusive: -44.1 is level 2, but -44 already 3.
 */
import { expect, it } from "vitest";
import { voiceLevel } from "./voice-level.ts";

it.each([
  [-Infinity, 0],
  [-60, 2],
  [-44.1, 2],
  [-44, 3],
  [-20, 5],
  [-3, 9],
  [0, 0],
  [3, 0],
])("shows %d dB as level %d", (decibels, level) => expect(voiceLevel(decibels)).toBe(level));
