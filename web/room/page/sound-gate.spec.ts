import { TestBed } from "@angular/core/testing";
import { expect, it, vi } from "vitest";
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
  expect(plays.map((play) => play.mock.calls.length)).toEqual([2, 2, 1]);
  expect(await shown()).toBeNull();
});
