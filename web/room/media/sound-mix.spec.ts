/*
 * Runs SoundMix in a real browser on generated sine tones. One test compares the loudness it
 * reports with calculated values, the other records its track after the last sound is gone. Levels
 * are polled, as volumes glide and a gauge starts measuring only when first asked. Closing the mix
 * leaves the tone's own context open, so each test closes that too.
 */
import { beforeEach, expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import { SoundMix } from "./sound-mix.ts";

beforeEach(() => userEvent.click(document.body)); // browsers play no sound before someone has touched the page

/** A tone of this loudness, as somebody's microphone gives it. */
function toneOf(gain: number) {
  const context = new AudioContext();
  const target = context.createMediaStreamDestination();
  const tone = new OscillatorNode(context);
  tone.connect(new GainNode(context, { gain })).connect(target);
  tone.start();
  const [track] = target.stream.getAudioTracks() as [MediaStreamTrack];
  return { context, track };
}

it("tells how loud each sound and the whole are, at their volumes", async () => {
  const { context, track } = toneOf(0.2);
  const mix = new SoundMix();
  const [loud, soft] = [mix.add(track), mix.add(track, 0.5)];
  const levels = () => [loud.level, soft.level, mix.level].map((level) => Math.round(level * 100));
  // A sine of amplitude 0.2 has a loudness of 0.2 / √2 = 0.14, and half of that at volume 0.5.
  // Both sounds come from one track, so they are in phase and add up: 0.3 / √2 = 0.21.
  await expect.poll(() => levels()).toEqual([14, 7, 21]);
  loud.volume = 0;
  await expect.poll(() => levels()).toEqual([0, 7, 7]);
  mix.volume = 0;
  // Single sounds are measured before the master gain, so the soft one still shows 7.
  await expect.poll(() => levels()).toEqual([0, 7, 0]);
  mix.close();
  await context.close();
});

it("goes on after its last sound, as a recorder holds back the pictures of what makes none", async () => {
  const { context, track } = toneOf(0.2);
  const canvas = document.createElement("canvas");
  // A canvas stream gives new pictures only while something is painted.
  const painting = setInterval(() => canvas.getContext("2d")?.fillRect(0, 0, Math.random() * 100, 10), 30);
  const mix = new SoundMix();
  const sound = mix.add(track);
  await expect.poll(() => mix.level).toBeGreaterThan(0);
  const recorder = new MediaRecorder(new MediaStream([...canvas.captureStream().getTracks(), mix.track]));
  let pieces = 0;
  recorder.ondataavailable = ({ data }) => (pieces += Math.sign(data.size));
  recorder.start(100);
  await expect.poll(() => pieces).toBeGreaterThan(0);
  sound.remove();
  pieces = 0;
  // At one piece per 100 ms, 50 pieces take about five seconds.
  await expect.poll(() => pieces, { message: "for longer than the limiter's echo" }).toBeGreaterThan(50);
  recorder.stop();
  clearInterval(painting);
  mix.close();
  await context.close();
});
