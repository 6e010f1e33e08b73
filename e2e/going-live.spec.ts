import type { Page } from "@playwright/test";
import { test } from "./desktop-app.ts";
import { askForDestination, enter, goLive, hostInApp, streamStudio, webinarOf } from "./live-webinar.ts";
import { loudnessOf } from "./media/streams.ts";
import { control, seesAndHears } from "./meeting.ts";
import { expect } from "./people.ts";
import { longestStandstills, look, loudness, secondsOf } from "./video-file.ts";
import { freePort, VideoPlatform } from "./video-platform.ts";

const status = (page: Page) => page.getByRole("region", { name: "Stream status" });
const isLive = (page: Page) => expect(status(page).getByRole("heading", { name: "Live", exact: true })).toBeVisible();

/** How much of a stream is green, as the pictures of cameras are. */
const greenOf = (viewer: Page) =>
  viewer.locator("video").evaluate((video: HTMLVideoElement) => {
    const context = new OffscreenCanvas(32, 18).getContext("2d");
    context?.drawImage(video, 0, 0, 32, 18);
    const colours = [...(context?.getImageData(0, 0, 32, 18).data ?? [])];
    const isGreen = (_: number, at: number) =>
      at % 4 === 0 && (colours[at] ?? 0) < 90 && (colours[at + 1] ?? 0) > 90 && (colours[at + 2] ?? 0) < 90;
    return colours.filter(isGreen).length / (32 * 18);
  });

/** The places of three people and the slides in the stream. */
const places = {
  slides: [0.01, 0.1, 0.72, 0.8],
  first: [0.755, 0.13, 0.23, 0.23],
  second: [0.755, 0.38, 0.23, 0.23],
  third: [0.755, 0.64, 0.23, 0.23],
};

test(
  "the whole stage reaches a video platform, through its restart and another quality",
  { tag: "@alone" },
  async ({ app, person }) => {
    const platform = new VideoPlatform();
    await platform.start();
    const { room, webinar } = await hostInApp(app, "Elena Rossi", "Samuel Brandt");
    const [elena, samuel] = [await person("Elena Rossi"), await person("Samuel Brandt")];
    for (const page of [elena, samuel]) await enter(page, webinar);
    await seesAndHears(room, "Elena", "Samuel");
    await control(elena, "Share Screen").click();
    await room.locator("presentation-player").waitFor();

    await goLive(room, platform.address);
    await isLive(room);
    await control(room, "More about Stop YouTube Stream").click();
    await room.getByRole("button", { name: /^Preview/ }).click();
    await room.getByLabel("Quality").selectOption("720p60");
    await expect(status(room)).toContainText("Changed to 720p - 60 fps");
    await expect(status(room).getByRole("heading", { name: "Reconnecting…" })).toBeVisible();
    await isLive(room);

    const devtools = await room.context().newCDPSession(room);
    const { windowId } = await devtools.send("Browser.getWindowForTarget");
    await devtools.send("Browser.setWindowBounds", { windowId, bounds: { windowState: "minimized" } });
    await expect.poll(() => secondsOf(platform.films[0])).toBeGreaterThan(4);
    await platform.kill();
    await expect(status(room)).toContainText("Reconnecting (attempt ");
    await expect(control(room, "Stop YouTube Stream"), "that is what a press does").toBeVisible();
    await platform.start();
    await expect(status(room)).toContainText("Live again");
    await expect.poll(() => secondsOf(platform.films.at(-1))).toBeGreaterThan(8);
    await status(room).getByRole("button", { name: "Stop stream" }).click();
    await expect(status(room)).toBeHidden();
    await expect(control(room, "Go live on YouTube")).toBeVisible();

    const films = platform.films.map((path) => ({ ...look(path), still: longestStandstills(path, places), path }));
    expect(films.length, "one before the restart, one after it").toBe(2);
    expect(films[1]?.start, "its clock never goes back").toBeGreaterThan(films[0]?.seconds ?? 0);
    for (const { codecs, width, still, path } of films) {
      expect(codecs.sort()).toEqual(["aac", "h264"]);
      expect(width).toBe(1280);
      expect(Math.max(...Object.values(still)), JSON.stringify(still)).toBeLessThan(3);
      expect(loudness(path)).toBeGreaterThan(-20);
    }
    await platform.remove();
  },
);

test("a refused key and a dead address are told in words, and nothing says that the stream is live", async ({
  app,
}) => {
  const platform = new VideoPlatform("--auth-publish");
  await platform.start();
  const { room } = await hostInApp(app);
  const said: string[] = [];
  await room.exposeFunction("heading", (text: string) => said.push(text));
  await room.evaluate(() => {
    const { heading } = window as unknown as { heading: (text: string) => void };
    new MutationObserver(() => heading(document.querySelector("stream-status-panel h2")?.textContent ?? "")).observe(
      document.body,
      { subtree: true, childList: true, characterData: true },
    );
  });

  for (const [address, words] of [
    [platform.address, "The server refused the stream. Check the stream key."],
    [`rtmp://127.0.0.1:${await freePort()}/live`, "No server answers at this address. Check it, and your connection."],
  ] as const) {
    await goLive(room, address, { key: "s3cr3t" });
    await expect(room.locator(".toast").getByText(words)).toBeVisible();
    await expect(control(room, "Go live on YouTube")).toBeVisible();
  }
  expect(said).toContain("Stream starting");
  expect(said).not.toContain("Live");

  await askForDestination(room);
  await expect(room.getByLabel("Stream key")).toHaveValue("s3cr3t");
  expect(await room.evaluate(() => JSON.stringify({ ...localStorage }))).not.toContain("s3cr3t");
  await room.getByLabel("Server address").fill("http://example.com/live");
  await room.getByLabel("Stream key").fill(" ");
  await expect(room.getByText("It begins with rtmp:// or rtmps://")).toBeVisible();
  await expect(room.getByRole("button", { name: "Go live", exact: true })).toBeDisabled();
  await platform.remove();
});

test("from a browser a webinar goes live at a link of its own, and survives that its room is lost", async ({
  backend,
  person,
  visitor,
}) => {
  const [hanna, elena, viewer] = [await person("Hanna Berg"), await person("Elena Rossi"), await visitor()];
  const webinar = await webinarOf(hanna, "Elena Rossi");
  for (const page of [hanna, elena]) await enter(page, webinar);
  await seesAndHears(hanna, "Elena");

  await control(hanna, "Go live").click();
  await streamStudio(hanna).getByRole("button", { name: "Go live" }).click();
  await isLive(hanna);
  await status(hanna).getByRole("button", { name: "Copy link" }).click();
  await viewer.goto(await hanna.evaluate(() => navigator.clipboard.readText()));
  const pictures = () =>
    viewer.evaluate(() => document.querySelector("video")?.getVideoPlaybackQuality().totalVideoFrames ?? 0);
  await expect.poll(pictures).toBeGreaterThan(0);

  await test.step("another quality interrupts nobody", async () => {
    const stops: string[] = [];
    const stopped = viewer.getByText("The stream has stopped").waitFor({ timeout: 0 });
    stopped.then(() => stops.push("now")).catch(() => {}); // the page closes first
    await control(hanna, "More about Stop Stream").click();
    await hanna.getByRole("button", { name: /^Preview/ }).click();
    const preview = hanna.getByRole("region", { name: "Stream preview" });
    await preview.getByLabel("Quality").selectOption("1080p30");
    await expect.poll(() => viewer.evaluate(() => document.querySelector("video")?.videoWidth)).toBe(1920);
    expect(stops).toEqual([]);
    await preview.getByRole("button", { name: "Close (the stream keeps running)" }).click();
  });

  await backend.restart({});
  const before = await pictures();
  await expect(status(hanna)).toContainText("Live again");
  await expect.poll(pictures).toBeGreaterThan(before);
  await seesAndHears(hanna, "Elena");

  await test.step("a reload asks first, and the next start has the same viewers", async () => {
    const asked = hanna.waitForEvent("dialog");
    const reloaded = hanna.reload();
    const question = await asked;
    expect(question.type()).toBe("beforeunload");
    await question.accept();
    await reloaded;
    await expect(viewer.getByText("The stream has stopped")).toBeVisible();
    await control(hanna, "Go live").click();
    await streamStudio(hanna).getByRole("button", { name: "Go live" }).click();
    await isLive(hanna);
    await expect(viewer.getByText("The stream has stopped")).toBeHidden();
  });

  await test.step("whom the host switches off for herself stays in the stream", async () => {
    for (const name of ["Microphone", "Camera"])
      await control(hanna, name).and(hanna.locator("[aria-pressed=true]")).click();
    await hanna.getByRole("button", { name: "Choose microphone and speaker" }).click();
    await hanna.getByRole("checkbox", { name: "Elena" }).click();
    await hanna.keyboard.press("Escape");
    const tile = hanna.locator("app-peer", { hasText: "Elena" });
    for (const name of [/^Stop hearing/, /^Turn off the video/]) {
      await tile.hover();
      await tile.getByRole("button", { name }).click();
    }
    await expect(tile.locator("video")).toHaveCount(0);
    await expect.poll(() => greenOf(viewer), "her picture").toBeGreaterThan(0.1);
    await expect.poll(() => loudnessOf(viewer.locator("video")), "her voice").toBeGreaterThan(0.01);
  });

  await status(hanna).getByRole("button", { name: "Stop stream" }).click();
  await expect(viewer.getByText("The stream has stopped")).toBeVisible();
  await expect(control(elena, "Go live")).toBeVisible();
});
