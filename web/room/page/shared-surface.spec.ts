/*
 * One test runs for three ways of sharing: screen, presentation and film. Each puts the same video
 * track in another field of a bare room object, and the track's mocked settings say what kind of
 * surface it shows. The last part checks that stopping ends just the way in use.
 */
import { afterEach, expect, it, vi } from "vitest";
import type { DesktopBridge } from "../../../protocol/bridge.ts";
import type { RoomClient } from "../room-client.ts";
import { isNoticeBelow, isWholeScreenShared, stopSharingWholeScreen } from "./shared-surface.ts";

// Otherwise later tests would still find a desktop bridge on the window.
afterEach(() => (window.vimo = undefined));

it.each<[as: string, end: "disableShare" | "endPresentation" | "endFilm", show: (track: MediaStreamTrack) => object]>([
  ["a screen", "disableShare", (track) => ({ ME_secondVideoTrack: track })],
  [
    "a presentation",
    "endPresentation",
    (track) => ({ ME_presentationVideoTrack: track, ME_me: { isProducingPresentation: true } }),
  ],
  ["a party's film", "endFilm", (track) => ({ shownFilm: new MediaStream([track]) })],
])("what I share as %s is known by what others see of this computer", async (_as, end, show) => {
  const [track] = document.createElement("canvas").captureStream().getVideoTracks() as [MediaStreamTrack];
  const settings = vi.spyOn(track, "getSettings");
  const ends = { disableShare: vi.fn(), endPresentation: vi.fn(), endFilm: vi.fn() };
  const room = { ...ends, ...show(track) } as unknown as RoomClient;
  window.vimo = {} as DesktopBridge;
  // Puts the window's lower edge level with the end of the usable screen, within the 56 pixels of
  // the notice. Higher up, isNoticeBelow would be false for every surface.
  vi.spyOn(screen, "availHeight", "get").mockReturnValue(screenY + outerHeight);
  const seenAs = (displaySurface: string) => {
    settings.mockReturnValue({ displaySurface });
    return [isWholeScreenShared(room), isNoticeBelow(room)];
  };
  expect(["browser", "window", "monitor"].map(seenAs)).toEqual([
    [false, false],
    [false, true],
    [true, true],
  ]);
  // The settings still say "monitor" from the last round above, which is what makes the track
  // count as a whole screen here.
  await stopSharingWholeScreen(room);
  expect(Object.values(ends).flatMap(({ mock }) => mock.calls)).toHaveLength(1);
  expect(ends[end]).toHaveBeenCalledOnce();
});
