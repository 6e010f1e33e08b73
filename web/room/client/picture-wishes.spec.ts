/*
 * Checks that the largest current wish sets the size, and that ended wishes stop counting after a
 * delay.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { PictureWishes } from "./picture-wishes.ts";

it("wants the largest picture that anybody wishes, a smaller one when that wish ends, and then none", async () => {
  const wishes = TestBed.inject(PictureWishes);
  const ends = [1, 3, 2].map((camera) => wishes.wish("ana00000", { camera }));
  const wanted = (isSeen = true) =>
    wishes.isWanted("ana00000", "camera", isSeen) && wishes.cameraOf("ana00000", isSeen);
  expect([wanted(), wanted(false)]).toEqual([3, false]);
  // Ends the wish for 3, which lapses only a second later, hence the polling.
  ends[1]?.();
  await expect.poll(() => wanted()).toBe(2);
  const endStream = wishes.wish("ana00000", { camera: 1, goesOut: true });
  // Ending the wish for 3 again changes nothing.
  for (const end of ends) end();
  await expect.poll(() => wanted()).toBe(1);
  endStream();
  await expect.poll(() => wanted()).toBe(false);
});
