/*
 * Checks the arithmetic of the view with plain numbers: fitting a box, zooming at a point, moving
 * within limits, resizing and flying. A sight maps a content point to the screen as point * scale
 * + offset, which the expected values can be recalculated with.
 */
import { describe, expect, it } from "vitest";
import { between, moved, resized, sightOf, zoomed } from "./sight.ts";

const area = { width: 1000, height: 500 };

describe("the sight of the ground", () => {
  it("shows a box as a whole, in the middle", () => {
    // The scale is min(1000 / 500, 500 / 500, 4) = 1, and x is (1000 - 500) / 2 - 300 = -50. The
    // wide box below gets 0.5, is 250 high on the screen, and leaves 125 above and below.
    expect(sightOf({ x: 300, y: 0, width: 500, height: 500 }, area)).toEqual({ x: -50, y: 0, scale: 1 });
    expect(sightOf({ x: 0, y: 0, width: 2000, height: 500 }, area)).toEqual({ x: 0, y: 125, scale: 0.5 });
  });

  it("leaves no empty band beside a box while others are cut off", () => {
    const content = { x: 10, y: 10, width: 1000, height: 1000 };
    const yOf = (y: number) => sightOf({ x: 10, y, width: 1000, height: 250 }, area, content).y;
    // At scale 1, y may go from 500 - 1010 = -510 to -10. Centring alone would give 115, -385 and
    // -635, so the first and last are clamped.
    expect([yOf(10), yOf(510), yOf(760)]).toEqual([-10, -385, -510]);
  });

  it("keeps what is under the pointer while it zooms", () => {
    const at = { x: 400, y: 100 };
    const sight = zoomed({ x: 20, y: -30, scale: 1 }, 2, at);
    expect([(at.x - sight.x) / sight.scale, (at.y - sight.y) / sight.scale]).toEqual([380, 130]);
    expect(zoomed(sight, 100, at).scale).toBe(4);
  });

  it("is led to what has the focus, and not past the last group, however far away that is dragged", () => {
    const content = { width: 800, height: 2000 };
    const led = (sight: { x: number; y: number }, x: number, y: number) =>
      moved({ ...sight, scale: 1 }, { x, y }, area, content);
    expect(led({ x: 100, y: 0 }, -700, -300)).toEqual({ x: 100, y: -300, scale: 1 });
    // The lowest y is 500 - 2000 = -1500. The width of 800 fits into 1000, so x keeps its 100
    // whatever the way.
    expect(led({ x: 100, y: 0 }, 0, -9000)).toEqual({ x: 100, y: -1500, scale: 1 });
    expect(led({ x: -700, y: 0 }, 700, 0)).toEqual({ x: 0, y: 0, scale: 1 });
  });

  it("shows as much as before when its area shrinks", () => {
    const half = { width: 500, height: 400 };
    // The change is min(500 / 1000, 400 / 500) = 0.5; the smaller ratio makes sure that neither
    // axis shows less than before.
    expect(resized({ x: -100, y: 50, scale: 2 }, area, half)).toEqual({ x: -50, y: 100, scale: 1 });
  });

  it("flies from one to the other", () => {
    const [from, to] = [
      { x: 0, y: 0, scale: 1 },
      { x: -300, y: 60, scale: 4 },
    ];
    // Halfway the scale is 1 * 4 ** 0.5 = 2, which is a third of the way from 1 to 4, so the
    // position has also covered a third.
    expect([between(from, to, 0), between(from, to, 0.5), between(from, to, 1)]).toEqual([
      from,
      { x: -100, y: 20, scale: 2 },
      to,
    ]);
  });
});
