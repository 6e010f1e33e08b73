import { expect, it } from "vitest";
import { Part, Shares } from "./shares.ts";

it("leaves half of what is there to the next one, and a little to everybody", () => {
  const shares = new Shares(100_000);
  const most = (payer: string) => {
    let held = 0;
    for (; shares.fits(payer, 100); held += 100) shares.take(payer, 100);
    return held;
  };
  expect(["ana", "bo", "cy"].map(most)).toEqual([50_000, 25_000, 12_500]);
  expect(() => shares.take("ana", 100)).toThrow("too much at once");

  const room = new Part(shares, "ana", 500);
  expect([room.fits(500), room.fits(501)]).toEqual([true, false]);
  expect([shares.fits("di", 6000), shares.fits("di", 6001)], "an empty one takes its place, too").toEqual([
    true,
    false,
  ]);
  room.grow(40_000); // what is there already counts, too
  expect(shares.fits("di", 1)).toBe(false);
  room.end();
  expect(shares.fits("di", 6250)).toBe(true);
});
