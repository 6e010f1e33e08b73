/*
 * Checks that showing a screen warns about missing sound only when the chosen stream has no audio
 * track.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { ScreenCapture } from "../../room/client/screen-capture.ts";
import { roomWith } from "../../room/room-fixture.ts";
import { FilmStage } from "./film-stage.ts";

it("tells who shows a film without its sound that nobody hears it", async () => {
  const { room } = roomWith();
  // Sends nothing, but has to set shownFilm, because showScreen warns only while a film is shown.
  vi.spyOn(room, "showFilm").mockImplementation(async (film) => void (room.shownFilm = film));
  const toast = vi.spyOn(TestBed.inject(ToastService), "toast").mockReturnValue();
  // Gives a real audio track without asking for a microphone.
  const sound = new AudioContext().createMediaStreamDestination().stream;
  const [picture] = document.createElement("canvas").captureStream().getTracks() as [MediaStreamTrack];
  const stage = TestBed.createComponent(FilmStage).componentInstance;
  const choose = vi.spyOn(TestBed.inject(ScreenCapture), "choose");
  choose.mockResolvedValueOnce(new MediaStream([picture, ...sound.getTracks()]));
  await stage.showScreen();
  expect(toast).not.toHaveBeenCalled();
  choose.mockResolvedValueOnce(new MediaStream([picture]));
  await stage.showScreen();
  // This wording is wayToSound's answer for a browser that can share a tab's sound, so the test
  // depends on the browser it runs in.
  expect(toast.mock.lastCall?.[0]).toBe(
    "The others don't hear this film. Share a browser tab with its sound, or play the file here.",
  );
});
