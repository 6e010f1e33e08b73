/*
 * Follows one person's picture through two tiles that both show them, using real elements with a
 * real layout. The wish must outlast the first hidden tile, end with the last, and return with
 * either.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { PictureWishes } from "../client/picture-wishes.ts";
import { TileSight } from "./tile-sight.ts";

it("wants nobody's picture whom no tile shows, and anew with the first that does", async () => {
  const isWanted = () => TestBed.inject(PictureWishes).isWanted("ana00000", "camera", true);
  const [grid, large] = [document.createElement("div"), document.createElement("div")];
  for (const tile of [grid, large]) tile.style.height = "50px";
  document.body.append(grid, large);
  const unwatch = [grid, large].map((tile) => TestBed.inject(TileSight).watch(tile, "ana00000"));

  grid.hidden = true;
  // The pause gives a wrongly ended wish time to show up before the check.
  await new Promise((later) => setTimeout(later, 1300));
  expect(isWanted()).toBe(true);
  large.hidden = true;
  await expect.poll(() => isWanted()).toBe(false);
  grid.hidden = false;
  await expect.poll(() => isWanted()).toBe(true);

  for (const stop of unwatch) stop();
  grid.remove();
  large.remove();
});
