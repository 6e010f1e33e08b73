import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { PartyPlayer } from "./party-player.ts";

it("plays as fast as its menu says, the next film too", () => {
  const { componentInstance: player } = TestBed.createComponent(PartyPlayer);
  const speeds = () => [player.playBackId, player.video.playbackRate];
  player.setPlayBackSpeed(1.5);
  player.video.load();
  expect(speeds()).toEqual([1.5, 1.5]);
  player.resetView();
  expect(speeds()).toEqual([1, 1]);
});
