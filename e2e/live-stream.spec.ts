/*
 * Sends a film by WHIP from one page and watches it on another, once per media engine. The key
 * comes from a webinar's host; its first part also forms the viewer's address. After each stream
 * the viewer must see that it stopped, whether the sender said goodbye or vanished, before the
 * next one may start.
 */
import type { Page } from "@playwright/test";
import { isNativeHere } from "../backend/media/start-media.ts";
import { Extra } from "./crowd.ts";
import { webinarOf } from "./live-webinar.ts";
import { streamByWhip } from "./media/whip-sender.ts";
import { expect, test } from "./people.ts";

/**
 * Gives zeros while there is no video element, so it can be polled before anything plays.
 */
const watched = (page: Page) =>
  page.evaluate(() => {
    const video = document.querySelector("video");
    return { width: video?.videoWidth ?? 0, frames: video?.getVideoPlaybackQuality().totalVideoFrames ?? 0 };
  });

for (const engine of ["small", "native"] as const)
  test(`who has the link of a stream sees it as long as it is sent: ${engine} engine`, async ({
    backend,
    person,
    visitor,
  }) => {
    // Skips before the restart, which would ask for an engine that is not there.
    test.skip(engine === "native" && !isNativeHere, "The native engine is not here");
    await backend.restart({ VIMO_MEDIA: engine });
    const [sender, viewer] = [await person("Maya Lindqvist"), await visitor()];
    const token = await sender.evaluate(() => localStorage.getItem("jwt"));
    // Joins with the sender's own token, as the host must be the one to ask for the key.
    const host = await Extra.join(backend.url, await webinarOf(sender), 1, token);
    const answer = await host.send("getLiveStreamKey", null);
    const key = answer.success ? String(answer.data) : "";
    // A key `abc.xyz` gives `live-abc`: viewers learn the part before the dot and not the rest.
    const name = `live-${key.split(".")[0] ?? ""}`;
    await viewer.goto(`/${name}`);
    await expect(viewer.getByText("Nothing is live yet")).toBeVisible();

    for (const codec of ["H264", "VP8"] as const) {
      const film = { codec, width: 1920, height: 1080 };
      const { status, session } = await streamByWhip(sender, key, film);
      expect(status).toBe(201);
      await expect.poll(() => watched(viewer).then(({ width }) => width)).toBe(1920);
      const { frames } = await watched(viewer);
      // The width tells only that a picture came; a growing count of frames tells that it still
      // moves.
      await expect.poll(async () => (await watched(viewer)).frames).toBeGreaterThan(frames);
      expect((await streamByWhip(sender, key, film)).status, "nobody takes its place").toBe(409);

      await sender.evaluate((address) => fetch(address, { method: "DELETE" }), session);
      await expect(viewer.getByText("The stream has stopped")).toBeVisible();
    }

    await streamByWhip(sender, key);
    await expect(viewer.getByText("The stream has stopped")).toBeHidden();
    await sender.reload(); // without a goodbye
    await expect(viewer.getByText("The stream has stopped")).toBeVisible();

    const offer = (body: string, sent = key) =>
      sender.request.post("/api/whip", { headers: { authorization: `Bearer ${sent}` }, data: body });
    expect((await offer("v=0\r\nno offer")).status()).toBe(400);
    expect((await offer("")).status()).toBe(400);
    // Among these are the viewer's address, the public part of the key alone, and the true key
    // with one character too many.
    for (const made of ["somebody", "live-abc123", name, name.replace("live-", ""), `${key}0`])
      expect((await offer("v=0", made)).status(), "who watches can't stream in its place").toBe(401);
  });
