/*
 * Checks SampleStreamer with real sockets and connections: that it sends nothing to an address in
 * an offer, and that its limited places are shared out between networks.
 */
import { createSocket } from "node:dgram";
import { once } from "node:events";
import { setTimeout } from "node:timers/promises";
import { expect, it } from "vitest";
import { RTCPeerConnection } from "werift";
import { SampleStreamer } from "./sample-streamer.ts";

it.each(["\r\n", "\r\r\n", "\u2028\r\n", ""])(
  "sends nothing to an address in an offer, followed by %j",
  async (end) => {
    const other = createSocket("udp4");
    const heard: Buffer[] = [];
    other.on("message", (packet) => heard.push(packet));
    await once(other.bind(0, "127.0.0.1"), "listening");
    const page = new RTCPeerConnection();
    page.addTransceiver("video", { direction: "recvonly" });
    const { sdp } = await page.createOffer();
    const candidate = `a=candidate:1 1 udp 2130706431 127.0.0.1 ${String(other.address().port)} typ host generation 0`;
    await new SampleStreamer().answer(sdp + candidate + end, "10.0.0.1");
    // Gives packets time to arrive, as silence only shows after a wait.
    await setTimeout(300);
    expect(heard).toEqual([]);
    other.close();
    await page.close();
  },
);

it("has places for others, however often one network asks to watch", async () => {
  const streamer = new SampleStreamer();
  let refused = 0;
  const ask = async (payer: string) => {
    for (let time = 0; time < 30; time++) streamer.answer("v=0\r\n", payer).catch(() => refused++);
    await setTimeout(10);
    return refused;
  };
  // The count runs on: the first network gets 20 of the 40 places, the second 10 of the 20 left. A
  // page that doesn't connect keeps its place for 10 seconds, so none comes free in between.
  expect([await ask("10.0.0.1"), await ask("10.9.0.1")]).toEqual([10, 10 + 20]);
});
