/*
 * Measures the stream design dialog in a live webinar and returns named figures as text. One host
 * page goes through all of it in order, and each step leaves the state that the next one needs: a
 * baseline load, two animated overlays, a second load, a filled stage to drag on, and a picture to
 * undo. The helpers work on that same page, some through Playwright and some inside the page.
 */
import { Buffer } from "node:buffer";
import { randomBytes } from "node:crypto";
import { setTimeout as wait } from "node:timers/promises";
import type { Page } from "@playwright/test";
import { enter, streamStudio, webinarOf } from "../live-webinar.ts";
import { control } from "../meeting.ts";
import { inWorld } from "../visitors.ts";

/**
 * The stage holds this many elements during the drag, the two animated overlays counted in.
 */
const elements = 30;
const seconds = 5;

/** A host designs while the stream runs, on a computer without a graphics card. */
export const measure = () =>
  inWorld(async ({ host }) => {
    await host.setViewportSize({ width: 1440, height: 900 });
    await enter(host, await webinarOf(host));
    const studio = streamStudio(host);
    await control(host, "Go live").click();
    await studio.getByRole("button", { name: "Go live" }).click();
    await host.getByRole("heading", { name: "Live", exact: true }).waitFor();
    // The baseline has to be taken while the stream is live but before any overlay exists, as the
    // second load is compared with it.
    const before = await load(host);

    const pressed = performance.now();
    await control(host, "Stream design").click();
    await studio.locator("main[aria-busy=false]").waitFor();
    const usable = performance.now() - pressed;

    for (const name of ["Speaker reveal", "Starting soon"])
      await studio.getByRole("button", { name: `Add ${name} animated overlay` }).click();
    await studio.getByRole("button", { name: "Done" }).click();
    // Two seconds let the work of closing the dialog die down, so that it isn't counted as work
    // for the moving cards.
    await wait(2000);
    const after = await load(host);

    await control(host, "Stream design").click();
    // Starts at 2 because the two overlays are there already: 28 presses follow, a badge for each
    // even count and a text for each odd one.
    for (let count = 2; count < elements; count++)
      await studio.getByRole("button", { name: count % 2 ? /^Text/ : /^Badge/ }).click();
    const frames = await drag(host);
    const file = { name: "noise.bmp", mimeType: "image/bmp", buffer: noise() };
    await studio.locator("add-panel input[type=file]").setInputFiles(file);
    await studio.getByText("noise", { exact: true }).first().waitFor();
    // Must come straight after the upload: the drag lies before it, so the latest step to undo is
    // the added picture.
    const undo = await undoTime(host);

    const figure = (name: string, value: string) => ({ name: `Stream studio: ${name}`, value });
    return [
      figure("usable after the press", `${usable.toFixed(0)} ms`),
      figure(`frames a second while dragging among ${String(elements)}`, frames.toFixed(0)),
      figure("an undo with a picture of 3 MB", `${undo.toFixed(1)} ms`),
      figure("the page's time without and with two moving cards", `${percent(before.busy)}, ${percent(after.busy)}`),
      figure("pictures a second without and with them", `${String(before.pictures)}, ${String(after.pictures)}`),
    ];
  });

/**
 * Takes a share of one: 0.254 becomes "25 %".
 */
const percent = (part: number) => `${(100 * part).toFixed(0)} %`;

/** How busy the page is, and how many pictures the stream has. */
async function load(host: Page) {
  await control(host, /^More about Stop/).click();
  await host.getByRole("button", { name: /^Preview/ }).click();
  const devtools = await host.context().newCDPSession(host);
  await devtools.send("Performance.enable");
  // TaskDuration is a running total in seconds, so only the difference between two readings means
  // anything.
  const worked = async () => {
    const { metrics } = await devtools.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "TaskDuration")?.value ?? 0;
  };
  const begun = await worked();
  await wait(seconds * 1000);
  // Seconds of work for each second that passed: 1.5 s of tasks in 5 s give 0.3.
  const busy = ((await worked()) - begun) / seconds;
  // The label has to be read before the preview is closed below. Without a number before "fps" in
  // it, the result is NaN.
  const label = await host.locator("broadcast-preview").textContent();
  await host
    .locator("broadcast-preview")
    .getByRole("button", { name: /^Close/ })
    .click();
  return { busy, pictures: Number(/(\d+) fps/.exec(label ?? "")?.[1]) };
}

async function drag(host: Page) {
  const box = await host.locator("design-stage .box").last().boundingBox();
  if (!box) throw new Error("Nothing to drag");
  await host.evaluate(() => {
    const counter = window as unknown as { frames: number };
    counter.frames = 0;
    const { drawImage } = CanvasRenderingContext2D.prototype;
    let painted = 0;
    // Wraps the canvas method to count painted frames. The timeline's time stands still within one
    // frame, so thirty drawImage calls for one frame add 1, not 30.
    CanvasRenderingContext2D.prototype.drawImage = function (...values: unknown[]) {
      const now = document.timeline.currentTime as number;
      if (now !== painted) counter.frames++;
      painted = now;
      Reflect.apply(drawImage, this, values);
    };
  });
  await host.mouse.move(box.x + 5, box.y + 5);
  await host.mouse.down();
  const begun = performance.now();
  for (let step = 0; performance.now() - begun < 2000; step++) {
    // The remainders keep the pointer within 200 by 90 pixels of its start: step 250 lies 50 to
    // the right and 70 down.
    await host.mouse.move(box.x + 5 + (step % 200), box.y + 5 + (step % 90));
    await wait(4);
  }
  const frames = await host.evaluate(() => (window as unknown as { frames: number }).frames);
  // Divides by the time that really passed, as the loop overshoots its two seconds: 120 frames in
  // 2400 ms are 50 a second.
  const rate = (1000 * frames) / (performance.now() - begun);
  await host.mouse.up();
  return rate;
}

/** Milliseconds until an undone picture is gone from the list of layers. */
const undoTime = (host: Page) =>
  host.evaluate(async () => {
    const studio = document.querySelector("app-stream-studio-dialog");
    const layers = studio?.querySelector("layers-panel ul");
    // The observer has to be in place before the click, or a layer removed at once would go
    // unnoticed.
    const gone = new Promise((seen) => layers && new MutationObserver(seen).observe(layers, { childList: true }));
    const begun = performance.now();
    studio?.querySelector<HTMLButtonElement>("undo-buttons button")?.click();
    await gone;
    return performance.now() - begun;
  });

/** A picture that nothing makes smaller. */
function noise() {
  // A BMP row must fill a multiple of 4 bytes. 1020 pixels of 3 bytes make 3060, so no padding is
  // needed; another width may need it.
  const [width, height] = [1020, 1020];
  const header = Buffer.alloc(54);
  header.write("BM");
  header.writeUInt32LE(54 + 3 * width * height, 2);
  header.writeUInt32LE(54, 10);
  header.writeUInt32LE(40, 14);
  header.writeInt32LE(width, 18);
  header.writeInt32LE(height, 22);
  header.writeUInt16LE(1, 26);
  header.writeUInt16LE(24, 28);
  // Random bytes don't compress. With the header the file has 3 * 1020 * 1020 + 54 = 3,121,254
  // bytes.
  return Buffer.concat([header, randomBytes(3 * width * height)]);
}
