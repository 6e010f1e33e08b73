/*
 * Runs the native engine with two real worker processes and checks how a room spreads its
 * receivers over them and how it goes on after they are killed. One engine serves all the tests,
 * and each closes its room at the end, which gives the seats back for the next.
 */
import { observer } from "mediasoup";
import { afterAll, beforeAll, describe, expect, it } from "vitest";
import { thisMachineAlone } from "../media-engine.ts";
import { isNativeHere } from "../start-media.ts";
import { NativeMedia } from "./native-media.ts";

describe.skipIf(!isNativeHere)("the native engine", () => {
  const pids: number[] = [];
  let media: NativeMedia;
  beforeAll(async () => {
    // Registered before the start, or the pids of the first two workers would be missed.
    observer.on("newworker", ({ pid }) => pids.push(pid));
    media = await NativeMedia.start(2, thisMachineAlone);
  });
  afterAll(() => media.close());

  const camera = {
    kind: "video" as const,
    rtpParameters: {
      mid: "0",
      codecs: [{ mimeType: "video/VP8" as const, payloadType: 96, clockRate: 90_000 }],
      encodings: [{ ssrc: 1 }],
      rtcp: {},
    },
  };

  // The last number is 240 pictures divided by those that each page watches: 240 / 15, the
  // default, is 16, and 240 / 5 is 48.
  it.each([
    ["a small room", undefined, 16],
    ["many who watch little", 5, 48],
  ])("keeps %s in one process, and all receive each other beyond it", async (_, picturesEach, together) => {
    const room = media.openRoom(picturesEach);
    const sender = await room.createTransport("send");
    const producer = await sender.produce(camera);
    const ports = [];
    for (let seat = 1; seat <= together + 2; seat++) {
      const viewer = await room.createTransport("recv");
      ports.push(viewer.parameters.iceCandidates[0]?.port);
      expect(await viewer.consume(producer, room.rtpCapabilities)).toMatchObject({
        producerId: producer.id,
        kind: "video",
      });
    }
    // Each process listens on a port of its own, so equal ports mean the same process.
    expect(new Set(ports.slice(0, together)).size).toBe(1);
    expect(new Set(ports.slice(together))).toEqual(new Set([ports[together]]));
    expect(ports[together]).not.toBe(ports[0]);
    room.close();
  });

  it("closes what a dead process carried, and carries it in a new one", async () => {
    const room = media.openRoom();
    const before = await room.createTransport("send");
    const producer = await before.produce(camera);
    // The listeners are added before the kill, so neither event can be missed.
    const closed = Promise.all([before.lost, producer.closed].map((end) => new Promise<void>((done) => end.add(done))));
    // `splice` empties the list, to which the restarted workers add their own pids.
    for (const pid of pids.splice(0)) process.kill(pid, "SIGKILL");
    await closed;
    const after = await room.createTransport("send");
    expect(await after.produce(camera)).toMatchObject({ paused: false });
    room.close();
  });
});
