/*
 * Plays an unsteady presenter connection on fake timers: the slide's track stops and is taken away
 * during a first absence, and the page has to hold on to it through a short return and a second
 * absence.
 */
import { TestBed } from "@angular/core/testing";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { Presentation } from "../room/client/presentation.ts";
import { idOf, roomWith } from "../room/room-fixture.ts";

beforeEach(() => void vi.useFakeTimers());
// Gives the real clock back, so that no later test waits on a frozen one.
afterEach(() => void vi.useRealTimers());

it("keeps the last slide while a presenter's connection comes and goes", () => {
  const { room, tell } = roomWith("Elena");
  const peerId = idOf("elena");
  const presentation = TestBed.inject(Presentation);
  const [slide] = document.createElement("canvas").captureStream().getVideoTracks();
  presentation.receivePresentation(slide ?? null);
  for (const peer of room.PS_peers) peer.isProducingPresentationVideo = true;
  tell("presenterAway", { peerId, isAway: true });
  slide?.stop();
  presentation.receivePresentation(null);
  tell("presenterAway", { peerId, isAway: false });
  // One second back is too short for the slide to be dropped, and the 60 seconds of the second
  // absence must not count towards that either.
  vi.advanceTimersByTime(1000);
  tell("presenterAway", { peerId, isAway: true });
  vi.advanceTimersByTime(60_000);
  expect(room.ME_presentationVideoTrack).toBe(slide);
  tell("presenterAway", { peerId, isAway: false });
  // Five seconds without another absence are enough: the missing track is now believed.
  vi.advanceTimersByTime(5000);
  expect(room.ME_presentationVideoTrack).toBeNull();
});
