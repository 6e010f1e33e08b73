/*
 * These tests check how SoundGate keeps refused elements waiting and how a press on the page,
 * caught by SoundButton, plays them. A refusal is simulated by letting "play" reject with
 * NotAllowedError, the one error that makes an element wait. The gate keeps apart what waits, what
 * should be playing and what is silent on purpose, and the tests follow elements as they move
 * between these.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { SoundButton, SoundGate } from "./sound-gate.ts";

it("offers one button for all sounds that the browser refuses", async () => {
  const button = TestBed.createComponent(SoundButton);
  const shown = async () => {
    await button.whenStable();
    button.detectChanges();
    return (button.nativeElement as HTMLElement).querySelector("button");
  };
  const gate = TestBed.inject(SoundGate);
  const sounds = [new Audio(), new Audio(), new Audio()];
  // Refuses only the first call for each sound, so that the call after the press succeeds.
  const plays = sounds.map((sound) =>
    vi
      .spyOn(sound, "play")
      .mockRejectedValueOnce(new DOMException("No click yet", "NotAllowedError"))
      .mockResolvedValue(),
  );
  expect(await shown()).toBeNull();
  await Promise.all(sounds.map((sound) => gate.play(sound)));
  for (const gone of sounds.slice(2)) gate.forget(gone);
  (await shown())?.click();
  // The first two were refused once and played again by the press. The third was forgotten while
  // it waited, so its count stays at 1.
  expect(plays.map((play) => play.mock.calls.length)).toEqual([2, 2, 1]);
  expect(await shown()).toBeNull();
});

it("offers the sound of a stream again that has stopped and come back before anybody pressed", async () => {
  const gate = TestBed.inject(SoundGate);
  const stream = document.createElement("video");
  // Acts like a browser before any press: muted playback is allowed, and sound is refused each
  // time.
  vi.spyOn(stream, "play").mockImplementation(() =>
    stream.muted ? Promise.resolve() : Promise.reject(new DOMException("No click yet", "NotAllowedError")),
  );
  await gate.playOn(stream);
  expect([stream.muted, gate.isClosed]).toEqual([true, true]);
  // Forgetting also unmutes the stream. If it stayed muted, the next "play" would succeed, nothing
  // would wait, and the button for its sound would never come back.
  gate.forget(stream);
  expect(gate.isClosed).toBe(false);
  await gate.playOn(stream);
  expect([stream.muted, gate.isClosed]).toEqual([true, true]);
});

it("doesn't pause a video by the press on it that turns its sound on", async () => {
  const button = TestBed.createComponent(SoundButton);
  const gate = TestBed.inject(SoundGate);
  const canvas = document.createElement("canvas");
  // A canvas stream gets new frames only when something is drawn, so this keeps the film supplied
  // until the test ends.
  const painting = setInterval(() => canvas.getContext("2d")?.fillRect(0, 0, 300, 150), 50);
  const film = Object.assign(document.createElement("video"), { controls: true, srcObject: canvas.captureStream() });
  document.body.append(film);
  // Only the first call is refused. The muted second one inside "playOn" reaches the real "play",
  // so that "paused" tells the truth below.
  vi.spyOn(film, "play").mockRejectedValueOnce(new DOMException("No click yet", "NotAllowedError"));
  await gate.playOn(film);
  button.detectChanges();
  expect([film.muted, film.paused]).toEqual([true, false]);
  // The video has its own controls, which would pause it on a click. While the gate is closed,
  // that default is prevented and the press only restores the sound. The next press finds the gate
  // open and pauses as usual.
  await userEvent.click(film);
  expect([film.muted, film.paused]).toEqual([false, false]);
  await userEvent.click(film);
  expect(film.paused, "by the next press").toBe(true);
  clearInterval(painting);
  film.remove();
});

it("plays pictures on a phone that saves power, and silences there what its system alone makes loud", async () => {
  const button = TestBed.createComponent(SoundButton);
  const gate = TestBed.inject(SoundGate);
  const [picture, film] = [document.createElement("video"), document.createElement("video")];
  for (const video of [picture, film]) {
    // Imitates a phone that ignores volume: it reads 1 whatever is set, so only "muted" can
    // silence the element.
    Object.defineProperty(video, "volume", { get: () => 1, set: () => {} });
    vi.spyOn(video, "play").mockRejectedValueOnce(new DOMException("Low power", "NotAllowedError")).mockResolvedValue();
  }
  gate.setVolume(picture, 0);
  gate.setVolume(film, 0.5);
  await Promise.all([gate.play(picture), gate.play(film)]);
  button.detectChanges();
  const pressed = (button.nativeElement as HTMLElement).querySelector("button");
  // The picture waits although it is silent by choice, so more than sound is missing and the label
  // says so.
  expect(pressed?.textContent).toContain("Tap to see and hear");
  pressed?.click();
  // The press unmutes only what has a volume: the picture was set to 0 and stays muted, the film
  // at 0.5 is heard.
  expect([picture.muted, film.muted]).toEqual([true, false]);
  gate.setVolume(film, 0);
  expect(film.muted).toBe(true);
});

it("goes on with what a phone has paused for a call, once its page is seen again", async () => {
  const gate = TestBed.inject(SoundGate);
  const [voice, gone, film] = [new Audio(), new Audio(), new Audio()];
  // The film gets no stream. Only elements with a "srcObject" are resumed by the gate, so its
  // count stays at 1 below.
  for (const sound of [voice, gone]) sound.srcObject = new MediaStream();
  const plays = [voice, gone, film].map((sound) => vi.spyOn(sound, "play").mockResolvedValue());
  for (const sound of [voice, gone, film]) await gate.play(sound);
  gate.pause(gone);
  // As "play" is mocked, all three still report being paused, as if a call had stopped them. Only
  // the voice is resumed, since "pause" has taken the second one off the list.
  document.dispatchEvent(new Event("visibilitychange"));
  expect(plays.map((play) => play.mock.calls.length)).toEqual([2, 1, 1]);

  voice.controls = true; // its user has paused it
  const hidden = vi.spyOn(document, "hidden", "get");
  // The order matters: on hiding, the gate notes which paused elements have controls, and on
  // showing it leaves those alone. The voice therefore stays at two calls.
  for (const isHidden of [true, false]) {
    hidden.mockReturnValue(isHidden);
    document.dispatchEvent(new Event("visibilitychange"));
  }
  expect(plays[0]).toHaveBeenCalledTimes(2);
});
