import { expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import { SoundMix } from "./sound-mix.ts";

it("tells how loud each sound and the whole are, at their volumes", async () => {
  await userEvent.click(document.body); // browsers play no sound before someone has touched the page
  const context = new AudioContext();
  const target = context.createMediaStreamDestination();
  const tone = new OscillatorNode(context);
  tone.connect(new GainNode(context, { gain: 0.2 })).connect(target);
  tone.start();
  const [track] = target.stream.getAudioTracks() as [MediaStreamTrack];

  const mix = new SoundMix();
  const [loud, soft] = [mix.add(track), mix.add(track, 0.5)];
  const levels = () => [loud.level, soft.level, mix.level].map((level) => Math.round(level * 100));
  await expect.poll(() => levels()).toEqual([14, 7, 21]);
  loud.volume = 0;
  await expect.poll(() => levels()).toEqual([0, 7, 7]);
  mix.volume = 0;
  await expect.poll(() => levels()).toEqual([0, 7, 0]);
  mix.close();
  await context.close();
});
