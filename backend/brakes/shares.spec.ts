/*
 * Checks how `Shares` divides a fixed whole, by letting payers take until `fits` says no and then
 * measuring what a newcomer could still get. The expected numbers follow from one rule: what a
 * payer holds afterwards may not exceed what is then left, or twice that for neighbours together.
 */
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
  // Growth isn't refused: 87,500 + 40,000 is more than the whole, so nothing is free until the
  // part ends.
  room.grow(40_000); // what is there already counts, too
  expect(shares.fits("di", 1)).toBe(false);
  room.end();
  expect(shares.fits("di", 6250)).toBe(true);
});

const fill = (shares: Shares, payers: string[]) => {
  for (const payer of payers) while (shares.fits(payer, 1)) shares.take(payer, 1);
};

it("leaves a third of what is there when accounts that were made together take what they can", () => {
  const shares = new Shares(3000);
  fill(
    shares,
    Array.from({ length: 12 }, (_, id) => `account ${String(id)} of 8f3a`),
  );
  // Together the twelve stop at 2000, twice the 1000 they leave. A stranger may then take half of
  // that.
  expect([shares.fits("account 20 of 77e1", 500), shares.fits("account 20 of 77e1", 501)]).toEqual([true, false]);
});

it("counts the networks of one line together, and gives a few to each that comes", () => {
  const numbers = Array.from({ length: 256 }, (_, number) => number);
  for (const networks of [
    numbers.map((number) => `10.0.0.${String(number)}`),
    numbers.map((number) => `2001:db8:1:${(number * 256).toString(16)}::/56`),
  ]) {
    const shares = new Shares(3000);
    fill(shares, networks);
    expect(shares.fits("10.0.1.1", 500)).toBe(true);
  }
  const places = new Shares(3000, 10);
  fill(
    places,
    numbers.map((number) => `10.0.${String(number)}.1`),
  );
  // Ten for each of 256 networks overruns the 3000, so nothing is free and only the guaranteed 10
  // decides.
  expect([places.fits("10.9.1.1", 10), places.fits("10.9.1.1", 11)]).toEqual([true, false]);
});
