import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { peer } from "../room-fixture.ts";
import { RoomClient } from "../room-client.ts";
import { TileSight } from "./tile-sight.ts";

it("pauses a participant whom no tile shows, and brings them back with the first that does", async () => {
  const room = TestBed.inject(RoomClient);
  room.PS_peers.push(peer("Ana"));
  const isPaused = () => room.PS_peersVideoDisabledLocallyStatus["ana00000"] ?? false;
  const [grid, large] = [document.createElement("div"), document.createElement("div")];
  for (const tile of [grid, large]) tile.style.height = "50px";
  document.body.append(grid, large);
  const unwatch = [grid, large].map((tile) => TestBed.inject(TileSight).watch(tile, "ana00000"));

  grid.hidden = true;
  await new Promise((later) => setTimeout(later, 1300));
  expect(isPaused()).toBe(false);
  large.hidden = true;
  await expect.poll(() => isPaused()).toBe(true);
  grid.hidden = false;
  await expect.poll(() => isPaused()).toBe(false);

  for (const stop of unwatch) stop();
  grid.remove();
  large.remove();
});
