import type { Page } from "@playwright/test";
import { isNativeHere } from "../backend/media/start-media.ts";
import { ownToken } from "../backend/media/whip.ts";
import { streamByWhip } from "./media/whip-sender.ts";
import { expect, test } from "./people.ts";

const watched = (page: Page) =>
  page.evaluate(() => {
    const video = document.querySelector("video");
    return { width: video?.videoWidth ?? 0, frames: video?.getVideoPlaybackQuality().totalVideoFrames ?? 0 };
  });

for (const engine of ["small", "native"] as const)
  test(`who has the link of a stream sees it as long as it is sent: ${engine} engine`, async ({ backend, visitor }) => {
    test.skip(engine === "native" && !isNativeHere, "The native engine is not here");
    await backend.restart({ VIMO_MEDIA: engine });
    const [sender, viewer] = [await visitor(), await visitor()];
    const name = ownToken("live-abc123") ?? "";
    expect(ownToken(name), "who watches can't stream in its place").not.toBe(name);
    await viewer.goto(`/${name}`);
    await expect(viewer.getByText("Nothing is live yet")).toBeVisible();

    await sender.goto("/login");
    for (const codec of ["H264", "VP8"] as const) {
      const film = { codec, width: 1920, height: 1080 };
      const { status, session } = await streamByWhip(sender, "live-abc123", film);
      expect(status).toBe(201);
      await expect.poll(() => watched(viewer).then(({ width }) => width), { timeout: 30_000 }).toBe(1920);
      const { frames } = await watched(viewer);
      await expect.poll(async () => (await watched(viewer)).frames).toBeGreaterThan(frames);
      expect((await streamByWhip(sender, "live-abc123", film)).status, "nobody takes its place").toBe(409);

      await sender.evaluate((address) => fetch(address, { method: "DELETE" }), session);
      await expect(viewer.getByText("The stream has stopped")).toBeVisible();
    }

    await streamByWhip(sender, "live-abc123");
    await expect(viewer.getByText("The stream has stopped")).toBeHidden({ timeout: 20_000 });
    await sender.reload(); // without a goodbye
    await expect(viewer.getByText("The stream has stopped")).toBeVisible({ timeout: 20_000 });

    const offer = (body: string, key = "live-abc123") =>
      sender.request.post("/api/whip", { headers: { authorization: `Bearer ${key}` }, data: body });
    expect((await offer("v=0\r\nno offer")).status()).toBe(400);
    expect((await offer("")).status()).toBe(400);
    expect((await offer("v=0", "somebody")).status()).toBe(401);
  });
