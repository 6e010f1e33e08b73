/*
 * Checks the party player on a real component: its speed, its loudness and its message where films
 * can't play. The static view queries set the video element at creation, so the first test needs
 * no change detection.
 */
import { TestBed } from "@angular/core/testing";
import Hls from "hls.js";
import { expect, it, vi } from "vitest";
import { PartyPlayer } from "./party-player.ts";

it("plays as fast as its menu says, the next film too", () => {
  const { componentInstance: player } = TestBed.createComponent(PartyPlayer);
  const speeds = () => [player.playBackId, player.video.playbackRate];
  player.setPlayBackSpeed(1.5);
  // Loading sets playbackRate back to defaultPlaybackRate, so 1.5 survives only if the player has
  // set both.
  player.video.load();
  expect(speeds()).toEqual([1.5, 1.5]);
  player.resetView();
  expect(speeds()).toEqual([1, 1]);
});

it("is as loud as its page says, also later", () => {
  const fixture = TestBed.createComponent(PartyPlayer);
  // Both rounds use one fixture, so the second shows that a later change gets through.
  const volumes = [0, 1].map((volume) => {
    fixture.componentRef.setInput("volumeLevel", volume);
    fixture.detectChanges();
    return [fixture.componentInstance.video.volume, fixture.componentInstance.video.muted];
  });
  expect(volumes).toEqual([
    [0, true],
    [1, false],
  ]);
});

it("tells the phones that can't play films what to do", () => {
  // This must come before the component is created, as its film source reads isSupported once,
  // when it is built.
  vi.spyOn(Hls, "isSupported").mockReturnValue(false);
  const fixture = TestBed.createComponent(PartyPlayer);
  fixture.componentRef.setInput("link", "https://films.test/film.m3u8");
  fixture.detectChanges();
  const { textContent } = fixture.nativeElement as HTMLElement;
  expect(textContent).toContain("update this phone to iOS 17.1");
  expect(fixture.nativeElement.querySelector("mat-spinner")).toBeNull();
});
