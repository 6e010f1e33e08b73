/*
 * Leads one studio picture through its life, with tracks made in the browser and a clock that the
 * spec can move: sound without a picture, the first picture, a change of camera, and an absence
 * that lasts too long. Each look at the result calls `follow()` first and then reads the stream.
 * The steps build on one another, so their order matters.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { roomWith } from "../../room/room-fixture.ts";
import { StudioPicture } from "./studio-picture.ts";

/** A track without a picture until it is told to show one. */
function silentCamera() {
  const canvas = document.createElement("canvas");
  const context = canvas.getContext("2d");
  // At a rate of 0 the canvas captures nothing by itself, so a frame comes only with
  // `requestFrame()`.
  const [track] = canvas.captureStream(0).getVideoTracks() as [CanvasCaptureMediaStreamTrack];
  const begin = () => {
    context?.fillRect(0, 0, 9, 9);
    track.requestFrame();
  };
  return { track, begin };
}

it("keeps the last picture until the next one begins, and no sound waits long for its picture", async () => {
  const { room } = roomWith("Hanna");
  const studio = TestBed.runInInjectionContext(() => new StudioPicture());
  const [first, second] = [silentCamera(), silentCamera()];
  const sound = new AudioContext().createMediaStreamDestination().stream.getAudioTracks()[0] as MediaStreamTrack;
  // Bound before `now` is mocked, so that the mock can add to the real time without calling
  // itself.
  const clock = performance.now.bind(performance);
  const played = () => {
    studio.follow();
    return studio.stream?.getTracks().map(({ kind }) => kind);
  };

  room.sharedTracks = { studioVideo: first.track, studioAudio: sound };
  expect(played()).toBeUndefined();
  // 2500 ms is more than the 2000 that a sound waits, so it plays alone.
  const later = vi.spyOn(performance, "now").mockImplementation(() => clock() + 2500);
  expect(played()).toEqual(["audio"]);
  later.mockRestore();
  const beginsWith = (camera: typeof first) => {
    camera.begin();
    return played();
  };
  // Each try draws again, as the picture is taken over asynchronously and a later `follow()` has
  // to play it.
  await expect.poll(() => beginsWith(first)).toHaveLength(2);

  const shown = () => studio.stream?.getVideoTracks()[0];
  const last = shown();
  room.sharedTracks = {};
  played();
  room.sharedTracks = { studioVideo: second.track, studioAudio: sound };
  played();
  await new Promise((done) => setTimeout(done, 200));
  played();
  expect([shown() === last, studio.isStill]).toEqual([true, true]);
  const late = vi.spyOn(performance, "now").mockImplementation(() => clock() + 2500);
  expect(played()).toHaveLength(2);
  expect([shown() === last, studio.isStill], "its sound is heard").toEqual([true, false]);
  late.mockRestore();
  await expect.poll(() => beginsWith(second) && [shown() === last, studio.isStill]).toEqual([false, false]);

  room.PS_peers = []; // a reload looks the same as leaving
  room.sharedTracks = {};
  played();
  expect(studio.isStill).toBe(true);
  // The 30 s of patience count from the last `follow()` that had a picture, so 31 s later the
  // stream is given up.
  vi.spyOn(performance, "now").mockImplementation(() => clock() + 31_000);
  await expect.poll(played).toBeUndefined();
  expect(studio.isStill).toBe(false);
  studio.ngOnDestroy();
});
