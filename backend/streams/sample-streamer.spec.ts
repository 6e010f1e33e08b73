import { setTimeout } from "node:timers/promises";
import { expect, it } from "vitest";
import { SampleStreamer } from "./sample-streamer.ts";

it("has places for others, however often one network asks to watch", async () => {
  const streamer = new SampleStreamer();
  let refused = 0;
  const ask = async (payer: string) => {
    for (let time = 0; time < 30; time++) streamer.answer("v=0\r\n", payer).catch(() => refused++);
    await setTimeout(10);
    return refused;
  };
  expect([await ask("10.0.0.1"), await ask("10.9.0.1")]).toEqual([10, 10 + 20]);
});
