/*
 * Checks the crop geometry with a 640 by 360 frame: the zoom is computed first, then the placement
 * made from it, then the crop read from that placement.
 */
import { describe, expect, it } from "vitest";
import { clamped, coverZoomOf, cropOf, fitZoomOf, zoomed } from "./crop-geometry.ts";

const frame = { width: 640, height: 360 };
const square = { width: 1000, height: 1000 };

describe("a square picture in a banner's frame", () => {
  it("fills it", () => {
    // The zoom is the larger of 640/1000 and 360/1000, so 0.64. The height of 640 exceeds the
    // frame by 280, half of it above: y is -140.
    const zoom = coverZoomOf(square, frame);
    const placement = zoomed(square, zoom, frame, null);
    expect(placement).toEqual({ width: 640, height: 640, x: 0, y: -140 });
    expect(cropOf(square, frame, placement)).toMatchObject({ width: 1000, height: 563 });
  });

  it("fits into it, with bars", () => {
    // Here the smaller ratio, 0.36, counts. One screen pixel is 1000/360 picture pixels, so the
    // crop is 640 × 2.78, about 1778 wide, bars included.
    const placement = zoomed(square, fitZoomOf(square, frame), frame, null);
    expect(placement).toEqual({ width: 360, height: 360, x: 140, y: 0 });
    expect(cropOf(square, frame, placement)).toMatchObject({ width: 1778, height: 1000 });
  });

  it("keeps what lies in the middle while it is zoomed, and covers the frame", () => {
    const before = { width: 640, height: 640, x: 0, y: 0 };
    // The size doubles, so the frame's middle, 320 from the picture's left edge, comes to lie 640
    // from it: x is 320 - 640.
    expect(zoomed(square, 1.28, frame, before)).toEqual({ width: 1280, height: 1280, x: -320, y: -180 });
    // The lowest offset that still covers the frame is 360 - 640.
    expect(clamped({ ...before, y: -500 }, frame).y).toBe(-280);
  });
});

it("makes no banner wider than 1920 pixels", () => {
  const photo = { width: 4000, height: 3000 };
  const placement = zoomed(photo, coverZoomOf(photo, frame), frame, null);
  expect(cropOf(photo, frame, placement)).toMatchObject({ width: 1920, height: 1080 });
});
