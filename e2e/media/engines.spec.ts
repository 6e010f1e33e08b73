/*
 * Runs the media engines in this process and lets real pages send and receive through a
 * `MediaRoom`. The tests steer the server's side through the room's consumers, producers and
 * transports, and read the effect in the pages as picture width, frame count, loudness or packet
 * count. Since media takes time to react, nearly all expectations poll. Each test closes the room
 * before its engine, also when it fails.
 */
import { expect } from "@playwright/test";
import { isNativeHere, startMedia } from "../../backend/media/start-media.ts";
import { test } from "../turns.ts";
import { MediaRoom } from "./media-room.ts";

for (const name of ["small", "native"] as const)
  test(`what one page sends, another sees and hears: ${name} engine`, async () => {
    test.skip(name === "native" && !isNativeHere, "The native engine is not here");
    const engine = await startMedia({ engine: name, processes: 1 });
    const room = await MediaRoom.open(engine);
    try {
      const sender = await room.join();
      const { person: ana } = sender;
      const { person: ben } = await room.join();

      const [camera = ""] = await ana.sendCamera({ width: 1280, height: 720, layers: 3 });
      const microphone = await ana.sendMicrophone();
      const seen = await ben.receive(camera);
      const heard = await ben.receive(microphone);
      const picture = room.consumers.get(seen);
      const width = () => ben.watch(seen).then(({ width }) => width);
      // Takes the count of frames now and waits for a higher one, so a picture that merely stands
      // doesn't pass.
      const moves = async () => {
        const { frames } = await ben.watch(seen);
        await expect.poll(async () => (await ben.watch(seen)).frames, "the picture moves").toBeGreaterThan(frames);
      };

      await expect.poll(width, "all of the picture").toBe(1280);
      await expect.poll(() => ben.listen(heard), "sound").toBeGreaterThan(0.001);

      // The index is the spatial layer: 0 is a quarter of the camera's 1280, 1 is half of it and 2
      // is the whole.
      for (const [spatialLayer, expected] of [320, 640, 1280].entries()) {
        picture?.setPreferredLayers({ spatialLayer });
        await expect.poll(width, `layer ${String(spatialLayer)}`).toBe(expected);
        await moves();
      }

      picture?.pause();
      const packets = async () =>
        Number(
          (await ben.stats("recv")).find(({ type, kind }) => type === "inbound-rtp" && kind === "video")?.[
            "packetsReceived"
          ],
        );
      let sentBefore: number | undefined;
      // The left side is read before the new count is awaited and stored, so this compares the
      // last two counts. With 500, 520 and 520 it gives false, false, true, as the first has
      // nothing to match. It leaves the settled count in `sentBefore` for the check after the
      // restarts.
      const stands = async () => sentBefore === (sentBefore = await packets());
      await expect.poll(stands, { intervals: [1000] }).toBe(true);
      await ana.restartIce();
      await ben.restartIce();
      await expect.poll(() => ben.listen(heard), "sound on the new path").toBeGreaterThan(0.001);
      // A few that were on their way may still come, while a picture that flows brings hundreds.
      expect((await packets()) - (sentBefore ?? 0), "a paused picture costs nothing").toBeLessThan(30);
      picture?.resume();
      await moves();

      const messages = room.messages.get(await ana.openMessages());
      await ana.say("Hello Ben");
      // "Hello Ben" is nine characters of one byte each.
      await expect.poll(() => messages?.stats()).toMatchObject({ messages: 1, bytes: 9 });

      // Listens before the transport closes, as the consumer may close along with it at once.
      const gone = new Promise<void>((done) => picture?.closed.add(done));
      sender.transports.get("send")?.close(); // as a room does for somebody who has left
      await gone;
    } finally {
      await room.close();
      engine.close();
    }
  });

test("a camera of five pictures a second is seen in a quiet room, and again after a pause", async () => {
  test.skip(!isNativeHere, "The native engine is not here");
  const engine = await startMedia({ engine: "native", processes: 1 });
  const room = await MediaRoom.open(engine);
  try {
    const { person: ana } = await room.join();
    const { person: ben } = await room.join();
    const [camera = ""] = await ana.sendCamera({ width: 1280, height: 720, layers: 3 });
    await ana.sendSmallest(camera);
    const seen = await ben.receive(camera);
    const frames = async () => (await ben.watch(seen)).frames;
    await expect.poll(frames).toBeGreaterThan(5);

    // Pauses both ends: the engine's producer here, and the page's own camera next.
    room.producers.get(camera)?.pause();
    await ana.pauseCamera(camera);
    await new Promise((done) => setTimeout(done, 4000)); // until the engine has measured nothing for a while
    // Counted only after the wait, so frames from before the pause can't satisfy the last poll.
    const before = await frames();
    room.producers.get(camera)?.resume();
    await ana.resumeCamera(camera);
    await expect.poll(frames).toBeGreaterThan(before + 5);
  } finally {
    await room.close();
    engine.close();
  }
});
