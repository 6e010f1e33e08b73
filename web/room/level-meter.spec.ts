/*
 * Plays a real tone into a track and checks the decibels that `LevelMeter` reports, first while
 * the tone sounds and then once the track has been stopped.
 */
import { expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import { LevelMeter } from "./level-meter.ts";

it("tells how loud a track is until the track ends", async () => {
  await userEvent.click(document.body); // browsers play no sound before someone has touched the page
  const context = new AudioContext();
  const tone = new OscillatorNode(context, { frequency: 440 });
  const target = context.createMediaStreamDestination();
  tone.connect(new GainNode(context, { gain: 0.5 })).connect(target);
  tone.start();
  const [track] = target.stream.getAudioTracks() as [MediaStreamTrack];
  const readings: number[] = [];
  const meter = new LevelMeter(track, (decibels) => readings.push(decibels));

  // A sine that peaks at 0.5 has a root mean square of 0.5 / √2, about 0.354, and 20 ·
  // log10(0.354) is about -9.03. With 0 digits, anything less than 0.5 away passes.
  await expect.poll(() => readings.at(-1)).toBeCloseTo(-9, 0); // a sine of half the full scale
  track.stop();
  await expect.poll(() => readings.at(-1)).toBe(-Infinity);
  meter.close();
  await context.close();
});
