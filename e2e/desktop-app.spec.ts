import { once } from "node:events";
import { request } from "node:http";
import { text } from "node:stream/consumers";
import { expect, type Page } from "@playwright/test";
import { test } from "./desktop-app.ts";

test.describe.configure({ timeout: 120_000 });

async function signUp(dashboard: Page) {
  await dashboard
    .getByRole("link", { name: /sign up|create/i })
    .first()
    .click();
  await dashboard.getByLabel("Full name").fill("Maya Lindqvist");
  await dashboard.getByLabel("Email").fill("maya@example.com");
  await dashboard.getByLabel("Password").fill("a good password");
  await dashboard.getByRole("button", { name: "Create account" }).click();
}

test("an event opens in a window of its own, and closing it leads back to the dashboard", async ({ app }) => {
  const dashboard = await app.start();
  await signUp(dashboard);
  await dashboard.getByRole("button", { name: "Create event" }).click();
  await dashboard.getByRole("button", { name: /^Rapid/ }).click();
  await dashboard.getByRole("button", { name: "Create And Start Event" }).click();

  const room = await app.window("room");
  await room.getByRole("button", { name: "Start event" }).click();
  await expect(room).toHaveURL(/\/room\/\d+/);
  await expect(dashboard).toHaveURL(/\/dashboard/);

  const [help] = await Promise.all([
    dashboard.context().waitForEvent("page"),
    dashboard.evaluate(() => void window.open("/dashboard", "_blank", "noopener")),
  ]);
  await expect(help.getByText("Maya Lindqvist")).toBeVisible();
  await help.close();

  const second = app.spawn();
  expect(await text(second.stdout)).toContain("Vimo is already open.");

  await Promise.all([room.waitForEvent("close"), room.close({ runBeforeUnload: true })]);
  await dashboard.close({ runBeforeUnload: true });
  expect(await app.ended()).toBe(0);
  expect(app.processes()).toEqual([]);
});

test("a recording that was cut off plays after the next start", async ({ app }) => {
  const page = await app.start();
  await page.evaluate(async () => {
    const canvas = document.createElement("canvas");
    const context = canvas.getContext("2d");
    setInterval(() => {
      if (context) context.fillStyle = `hsl(${String(performance.now() / 5)} 50% 50%)`;
      context?.fillRect(0, 0, canvas.width, canvas.height);
    }, 30);
    const file = await window.vimo?.startRecordingFile({
      fileName: "Planning",
      extension: "webm",
      eventName: "Planning",
    });
    document.body.append(canvas);
    await window.vimo?.getRecordingSource();
    const ownPage = await navigator.mediaDevices.getDisplayMedia({ video: true, audio: true });
    const recorder = new MediaRecorder(ownPage, { mimeType: "video/webm;codecs=vp8,opus" });
    let chunks = 0;
    await new Promise<void>((enough) => {
      recorder.ondataavailable = async ({ data }) => {
        await window.vimo?.writeRecordingChunk(file?.sessionId ?? "", new Uint8Array(await data.arrayBuffer()));
        if (++chunks === 4) enough();
      };
      recorder.start(1000);
    });
  });
  await app.kill();

  const again = await app.start();
  const recordings = () => again.evaluate(() => window.vimo?.listRecordings());
  await expect.poll(async () => (await recordings())?.[0]?.status).toBe("ready");
  await expect.poll(async () => (await recordings())?.[0]?.thumbnailUrl).toBeTruthy();
  const [recording] = (await recordings()) ?? [];
  expect(recording).toMatchObject({ title: "Planning", fileExists: true });
  expect(recording?.fileName).toMatch(/^Planning \(\ds\)\.webm$/);
  const played = await again.evaluate(
    async ({ videoUrl, thumbnailUrl }) => {
      const picture = new Image();
      picture.src = thumbnailUrl;
      await picture.decode();
      const video = document.createElement("video");
      video.src = videoUrl;
      video.currentTime = 2;
      await video.play();
      await new Promise((ended) => (video.onended = ended));
      return { width: picture.naturalWidth, seconds: video.duration };
    },
    recording ?? { videoUrl: "", thumbnailUrl: "" },
  );
  expect(played.width).toBe(480);
  expect(played.seconds).toBeGreaterThan(2.9);
});

test("nobody else gets anything from the app", async ({ app }) => {
  await app.start();
  const port = /vimo\.localhost:80 127\.0\.0\.1:(\d+)/.exec(app.processes().join())?.[1];
  const ask = async (path: string, headers: Record<string, string>) => {
    const asked = request({ port, path, headers }).end();
    const [answer] = (await Promise.race([once(asked, "response"), once(asked, "upgrade")])) as [
      { statusCode: number },
    ];
    return answer.statusCode;
  };
  const host = { Host: "vimo.localhost" };
  const upgrade = { ...host, Connection: "Upgrade", Upgrade: "websocket", "Sec-WebSocket-Version": "13" };
  expect(await ask("/", host)).toBe(403);
  expect(await ask("/~media/recording/x", { ...host, Cookie: "pass=guess" })).toBe(403);
  expect(await ask("/~open?guess", host)).toBe(403);
  expect(await ask("/~socket/guess", { ...upgrade, "Sec-WebSocket-Key": "AAAAAAAAAAAAAAAAAAAAAA==" })).toBe(403);
});
