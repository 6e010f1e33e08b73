/*
 * Checks how `sharePlace` and `shareStage` divide a room between content and people, with and
 * without a side panel. Exact sizes cover typical windows, and a sweep over shapes and rooms
 * checks that the smallest space for people is left.
 */
import { describe, expect, it } from "vitest";
import { sharePlace, shareStage } from "./place-shares.ts";

const screen = 16 / 9;
/**
 * As wide as the comfortable column of people, so that a panel can replace it without shrinking
 * the content.
 */
const panel = 364;

describe("people and a shared screen", () => {
  it.each([
    ["1440x900", 1416, 752, 0, "beside", 1052],
    ["1440x900 with a panel", 1416, 752, panel, "in a row", 1052],
    ["1920x1080", 1896, 932, 0, "beside", 1532],
    ["1024x700", 1000, 552, 0, "beside", 700],
    ["1024x700 with a panel", 1000, 552, panel, "in a row", 636],
    ["a phone", 374, 640, 0, "in a row", 374],
    ["a phone on its side", 828, 250, 0, "beside", 444],
  ])("%s", (_, whole, height, taken, people, width) => {
    // The room's width is what the panel leaves, and `sharePlace` adds `taken` back. At 1440x900
    // the content is 1052 wide both ways: 1416 less a column of 364, or all that the panel leaves.
    const shares = sharePlace({ width: whole - taken, height, taken }, screen);
    expect([shares.isBeside ? "beside" : "in a row", shares.width]).toEqual([people, width]);
  });

  it("never leave the room, whatever shape the screen has", () => {
    for (const shape of [9 / 16, 1, screen, 32 / 9])
      for (const taken of [0, panel])
        for (const [width, height] of [
          [374, 640],
          [1000, 552],
          [1416, 752],
          [2536, 1300],
        ] as const) {
          const shares = sharePlace({ width, height, taken }, shape);
          // 176 and 96 are the smallest column and row that people get.
          expect(shares.width).toBeLessThanOrEqual(shares.isBeside ? width - 176 : width);
          expect(shares.height).toBeLessThanOrEqual(shares.isBeside ? height : height - 96);
        }
  });

  it("part as the user wishes, and keep to it beside a panel", () => {
    expect(sharePlace({ width: 1416, height: 752, taken: 0 }, screen, 0, 0.5)).toMatchObject({ width: 708 });
    // Half of the whole 1416, not of the remaining 1052. The 344 pixels left still hold a column.
    expect(sharePlace({ width: 1052, height: 752, taken: panel }, screen, 0, 0.5)).toMatchObject({
      isBeside: true,
      width: 708,
    });
  });
});

it("the audience stands beside the stage, and makes way for a panel", () => {
  expect(shareStage({ width: 1416, height: 752, taken: 0 })).toEqual({ isBeside: true, width: 991, height: 752 });
  // Beside a stage of 991 only 53 pixels would remain, too few for a column, so a row of 160 and a
  // gap of 8 come off the height.
  expect(shareStage({ width: 1052, height: 752, taken: panel })).toEqual({ isBeside: false, width: 1052, height: 584 });
});
