/*
 * Designs a stream in the studio and compares what was placed with what goes out. The first test
 * reads colours from the film that a `VideoPlatform` received, the second checks undo, redo and
 * keeping by the selection's style, and the third compares pixels of the stage with those of the
 * preview. Video is compressed and pages settle in their own time, so colours are judged by
 * thresholds and states are polled for. The order of steps matters throughout, as most actions
 * apply to the layer that was added or selected last.
 */
import { Buffer } from "node:buffer";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import type { Page } from "@playwright/test";
import { test } from "./desktop-app.ts";
import { chooseDestination, enter, hostInApp, streamStudio, webinarOf } from "./live-webinar.ts";
import { control } from "./meeting.ts";
import { expect } from "./people.ts";
import { coloursAt, secondsOf } from "./video-file.ts";
import { VideoPlatform } from "./video-platform.ts";

/**
 * Presses any button of the studio, so it also serves for "Cancel", "Next" and "Done". A plain
 * string matches part of a name; the patterns with `^` hold it to the beginning.
 */
const add = (page: Page, name: string | RegExp) => streamStudio(page).getByRole("button", { name }).click();
const layers = (page: Page) => streamStudio(page).locator(".ss-layer-select");

/** Adds a logo in one colour. */
async function addLogo(page: Page) {
  // Drawn in the page because the browser can encode a PNG there. The result is a data URL, of
  // which only the part after the comma is the file.
  const address = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 300, height: 150 });
    const context = canvas.getContext("2d");
    if (context) context.fillStyle = "#ff00ff";
    context?.fillRect(0, 0, 300, 150);
    return canvas.toDataURL();
  });
  const buffer = Buffer.from(address.split(",")[1] ?? "", "base64");
  // The layer is named after the file without its last extension, so the dot inside the name has
  // to stay.
  const file = { name: "northwind.logo.png", mimeType: "image/png", buffer };
  await streamStudio(page).locator("add-panel input[type=file]").setInputFiles(file);
  await expect(layers(page).first()).toContainText("northwind.logo");
}

test("a design goes on air with the stream, and its changes with Done", { tag: "@alone" }, async ({ app }) => {
  const platform = new VideoPlatform();
  await platform.start();
  const { room } = await hostInApp(app);
  await control(room, "Go live on YouTube").click();
  // One layer is enough to make "Cancel" ask first. "Keep editing" must leave that layer in place,
  // and "Discard" must leave nothing for the next opening.
  await add(room, /^Badge/);
  await expect(streamStudio(room).getByText("Not saved yet")).toBeVisible();
  await add(room, "Cancel");
  await room.getByRole("button", { name: "Keep editing" }).click();
  await expect(room.getByRole("alertdialog")).toHaveCount(0);
  await expect(layers(room)).toHaveCount(1);
  await add(room, "Cancel");
  await room.getByRole("button", { name: "Discard" }).click();
  await control(room, "Go live on YouTube").click();
  await expect(streamStudio(room)).toContainText("Your canvas starts here");

  await add(room, /^Text/);
  await streamStudio(room).getByLabel("Text", { exact: true }).fill("Design systems that last");
  await add(room, "Add Speaker reveal animated overlay");
  await streamStudio(room).getByLabel("Name", { exact: true }).fill("Kwame Asante");
  await expect(streamStudio(room).getByLabel("Initials")).toHaveValue("KA");
  await addLogo(room);
  await add(room, "Next");
  await chooseDestination(room, platform.address);
  await expect(room.getByRole("heading", { name: "Live", exact: true })).toBeVisible();

  // An empty name until the platform has a first film, so it is looked up anew on each call.
  const film = () => platform.films[0] ?? "";
  // Compression shifts the logo's 255, 0, 255, so a range is accepted: 230, 40, 225 is pink, while
  // the green behind it is not.
  const isPink = ([red = 0, green = 0, blue = 0]: readonly number[]) => red > 180 && green < 90 && blue > 180;
  const logo = () => coloursAt(film(), 0.12, 0.12).map(isPink);
  // The card should vanish every 10 seconds, so a film of more than 20 is needed to hold two such
  // moments.
  await expect.poll(() => secondsOf(film())).toBeGreaterThan(22);
  // The logo has to be there in each sample, from the very first picture on.
  expect(logo()).not.toContain(false);
  // The card is dark, and what lies behind it is a bright green.
  const isCard = coloursAt(film(), 0.45, 0.9).map(([, green = 0]) => green < 80);
  // Keeps the moments when the card has just gone. There are two samples a second, so seen, seen,
  // gone gives index 2 and thus 1 second. At index 0 there is no sample before, so a film that
  // begins without the card adds nothing.
  const gone = isCard.flatMap((isSeen, at) => (!isSeen && isCard[at - 1] ? at / 2 : []));
  // With fewer than two such moments the difference is NaN, and the comparison below fails instead
  // of passing by chance.
  const [first = NaN, second = NaN] = gone;
  // Half a second is the distance between two samples, so the measured interval can't be held to
  // less.
  expect(Math.abs(second - first - 10), JSON.stringify(isCard)).toBeLessThanOrEqual(0.5);

  await control(room, "Stream design").click();
  // New layers come first in the list, so this is the logo, added last.
  await layers(room).first().click();
  await room.keyboard.press("Delete");
  await expect(layers(room)).toHaveCount(2);
  // Waits for 3 more seconds of film, so that the last sample was surely taken after the deletion.
  // It has to be pink still, as an edit stays in the studio until "Done".
  const before = secondsOf(film());
  await expect.poll(() => secondsOf(film())).toBeGreaterThan(before + 3);
  expect(logo().at(-1)).toBe(true);
  await add(room, "Done");
  await expect.poll(() => logo().at(-1)).toBe(false);

  // Without a listener Playwright dismisses dialogs on its own; an empty one leaves the question
  // to the app.
  room.on("dialog", () => {}); // the app answers itself
  await room.close({ runBeforeUnload: true });
  await expect(room.getByText("Your live stream will end.")).toBeVisible();
  // The wait is set up before the click, so a window that closes at once isn't missed.
  await Promise.all([room.waitForEvent("close"), room.getByRole("button", { name: "Leave", exact: true }).click()]);
  await platform.remove();
});

test("every gesture is one step back, and a design outlives the page", async ({ person }) => {
  const hanna = await person("Hanna Berg");
  const webinar = await webinarOf(hanna);
  await enter(hanna, webinar);
  await control(hanna, "Go live").click();
  const studio = streamStudio(hanna);
  // The style holds position, size and rotation together, so one string is enough to compare any
  // gesture.
  const place = async () => JSON.stringify(await studio.locator(".selection").getAttribute("style"));
  // Drags from the middle of a handle by x and y pixels, with a stop halfway so that the page sees
  // a movement and not one jump. Escape comes while the button is still down, as it has to cancel
  // a drag in progress.
  const drag = async (handle: string, x: number, y: number, isCancelled = false) => {
    const box = await studio.locator(handle).boundingBox();
    if (!box) throw new Error(`There is no ${handle}`);
    const [startX, startY] = [box.x + box.width / 2, box.y + box.height / 2];
    await hanna.mouse.move(startX, startY);
    await hanna.mouse.down();
    await hanna.mouse.move(startX + x / 2, startY + y / 2);
    await hanna.mouse.move(startX + x, startY + y);
    if (isCancelled) await hanna.keyboard.press("Escape");
    await hanna.mouse.up();
  };

  await add(hanna, /^Text/);
  await studio.locator(".selection").waitFor();
  // Holds the place after adding and after each step, six in the end. Undo walks this list
  // backwards.
  const places = [await place()];
  const steps = [
    () => drag(".box", -60, 40),
    () => drag(".handle.se", 50, 30),
    () => drag(".ss-rotate", 70, -30),
    () => hanna.keyboard.press("Shift+ArrowLeft"),
    () => studio.getByRole("button", { name: "Align top" }).click(),
  ];
  for (const step of steps) {
    await step();
    // Waits for the change before noting it, as the old place would otherwise be recorded twice.
    await expect.poll(place).not.toBe(places.at(-1));
    places.push(await place());
  }
  // A cancelled drag returns to the last place and must not become a step, or the count of undos
  // below would be off by one.
  await drag(".box", 60, 40, true);
  await expect.poll(place).toBe(places.at(-1));
  // Ten separate key presses, yet a single undo takes them all back.
  await studio.getByLabel("Text", { exact: true }).pressSequentially(", and more");
  const writing = studio.getByLabel("Text", { exact: true });
  await studio.getByRole("button", { name: "Undo" }).click();
  await expect(writing).toHaveValue("Your text here");
  // The last place is left out because the text is there already; the other five come newest
  // first.
  for (const before of places.slice(0, -1).reverse()) {
    await studio.getByRole("button", { name: "Undo" }).click();
    await expect.poll(place).toBe(before);
  }
  // One undo more takes back the adding itself.
  await hanna.keyboard.press("Control+z");
  await expect(layers(hanna)).toHaveCount(0);
  // Runs six times: once for the adding and once for each of the five gestures.
  for (let step = 0; step <= steps.length; step++) await hanna.keyboard.press("Control+y");
  // A layer has to be selected again before there is a selection whose place can be read.
  await layers(hanna).click();
  await expect.poll(place).toBe(places.at(-1));

  await add(hanna, "Go live");
  await expect(hanna.getByRole("heading", { name: "Live", exact: true })).toBeVisible();
  await enter(hanna, webinar);
  await control(hanna, "Go live").click();
  await layers(hanna).click();
  await expect.poll(place).toBe(places.at(-1));

  await test.step("an emptied place is 0, and what was typed holds for a drag, which snaps to the middle", async () => {
    const field = (label: string) => studio.getByLabel(label, { exact: true });
    await field("X").fill("");
    await field("X").press("Tab");
    await expect(field("X")).toHaveValue("0");
    // Left without Tab on purpose: the drag that follows has to respect a value still being typed.
    await field("W").fill("50");
    const { width = 0 } = (await studio.locator(".stage").boundingBox()) ?? {};
    // Overshoots the middle by 4 pixels. On a stage 800 wide, 204 pixels are 25.5 percent, and the
    // snap brings X to 25, where a box of width 50 is centred.
    await drag(".box", width / 4 + 4, 0);
    await expect(field("X")).toHaveValue("25");
    await expect(field("W")).toHaveValue("50");
    await field("W").fill("40");
    // The lower handle changes the height, so the width just typed has to remain.
    await drag(".handle.s", 0, 30);
    await expect(field("W")).toHaveValue("40");
  });
});

test("what is placed is what is sent, and pasted HTML reaches nothing outside", async ({ person }) => {
  // Any request that reaches the server is noted here, and the list has to be empty at the end.
  const asked: string[] = [];
  const outside = createServer(({ url = "" }, answer) => {
    asked.push(url);
    answer.setHeader("Access-Control-Allow-Origin", "*").end();
  });
  await new Promise<void>((listening) => outside.listen(0, "127.0.0.1", listening));
  const address = `http://127.0.0.1:${String((outside.address() as AddressInfo).port)}`;

  // The stage has twice the pixels per CSS pixel here, so a mix-up of the two units would show in
  // the comparison with the stream.
  const hanna = await person("Hanna Berg", { deviceScaleFactor: 2, viewport: { width: 1440, height: 900 } });
  await enter(hanna, await webinarOf(hanna));
  await control(hanna, "Camera").click(); // a picture that stands still
  await control(hanna, "Microphone").click();
  await control(hanna, "Go live").click();
  const studio = streamStudio(hanna);
  // Moves and turns the selected layer, so it has to follow directly after adding one. Tab
  // completes each position before the next field is filled.
  const turn = async (x: number, y: number) => {
    for (const [label, value] of [["X", x] as const, ["Y", y] as const]) {
      await studio.getByLabel(label, { exact: true }).fill(String(value));
      await studio.getByLabel(label, { exact: true }).press("Tab");
    }
    await studio.getByLabel("Rotation").fill("30");
  };
  await add(hanna, /^Text/);
  await turn(5, 30);
  await add(hanna, /^Badge/);
  await turn(60, 20);
  await addLogo(hanna);
  await turn(70, 60);
  await add(hanna, /^HTML Custom/);
  await studio.getByText("HTML + CSS").click();
  // The editor stays open, whether the source has words to edit or not.
  for (const html of ["<hr />", "<h1>Welcome</h1>", tricks(address)]) await studio.getByLabel("Source").fill(html);
  await turn(30, 60);
  await hanna.keyboard.press("Escape");
  const stage = () => pixelsOf(hanna, "design-stage canvas");
  // Arguments are evaluated from left to right, so the old picture is compared with the new one
  // that replaces it. The first round compares an empty list, gets 0 / 0 and fails as NaN, so at
  // least two pictures are taken, a second or more apart.
  let placed: number[] = [];
  const standsStill = async () => differenceOf(placed, (placed = await stage())) < 0.0005;
  await expect.poll(standsStill, { intervals: [1000] }).toBe(true);
  // Hiding each layer has to change the picture, and showing it has to bring the picture back.
  // That proves each one is really drawn, as a layer missing on both sides would pass the
  // comparison with the stream.
  for (const name of ["Text", "Badge", "northwind.logo", "HTML"]) {
    await add(hanna, `Hide ${name}`);
    await expect.poll(async () => differenceOf(placed, await stage()), `${name} is seen`).toBeGreaterThan(0.001);
    await add(hanna, `Show ${name}`);
    await expect.poll(async () => differenceOf(placed, await stage())).toBeLessThan(0.0005);
  }

  await add(hanna, "Go live");
  await expect(hanna.getByRole("heading", { name: "Live", exact: true })).toBeVisible();
  await control(hanna, /^More about Stop/).click();
  await hanna.getByRole("button", { name: /^Preview/ }).click();
  // The preview may need a moment to show the design, so both measures are tried again until they
  // hold together.
  await expect(async () => {
    const sent = await pixelsOf(hanna, "broadcast-preview video");
    expect(differenceOf(placed, sent)).toBeLessThan(0.002);
    // The share above counts only strong differences, over 40 levels. The mean distance also finds
    // a faint shift of the whole picture: 3 levels everywhere would pass the first and fail here.
    const distance = placed.reduce((sum, value, at) => sum + Math.abs(value - (sent[at] ?? 0)), 0);
    expect(distance / placed.length).toBeLessThan(2);
  }).toPass();
  // Checked last, after the pasted HTML has been through the studio, the stream and the preview.
  expect(asked).toEqual([]);
  outside.close();
});

/** Every known way to load something from outside. */
const tricks = (address: string) => `
<meta http-equiv="refresh" content="0; url=${address}/refresh"><base href="${address}/">
<link rel="stylesheet" href="${address}/link"><link rel="preload" as="image" href="${address}/preload">
<style>
  @import "${address}/import"; @\\69mport "${address}/escaped-import";
  @font-face { font-family: outside; src: url(${address}/font) }
  .card { height: 100%; background: linear-gradient(90deg, #625df5, #f77f00); font-family: outside; animation: a 5s infinite }
  @keyframes a { to { background-color: #fff } }
  .card::before { content: url(${address}/content); }
  .a { background: u\\72l(${address}/escaped) } .b { background: image-set("${address}/set" 1x) }
  .c { mask: url("${address}/mask.svg#a"); cursor: url(${address}/cursor), auto; border-image: url(${address}/border) 1 }
</style>
<script src="${address}/script"></script><script>fetch("${address}/fetch")</script>
<div class="card" onclick="fetch('${address}/click')" style="list-style-image: url('${address}/list')">
  <i class="a">a</i><i class="b">b</i><i class="c">c</i><img src="${address}/img" onerror="fetch('${address}/error')">
  <img src="x" srcset="${address}/srcset 2x"><picture><source srcset="${address}/source"><img></picture>
  <svg><image href="${address}/image"/><use href="${address}/use.svg#a"/><image><set attributeName="href" to="${address}/svg-set"/></image>
    <feImage href="${address}/filter"/><script href="${address}/svg-script"></script></svg>
  <iframe src="${address}/frame" srcdoc="<img src='${address}/srcdoc'>"></iframe><object data="${address}/object"></object>
  <embed src="${address}/embed"><video poster="${address}/poster" src="${address}/video" autoplay></video>
  <audio src="${address}/audio" autoplay></audio><input type="image" src="${address}/input"><table background="${address}/table"><tr><td>t</table>
</div>`;

/** The share of clearly different colours in two pictures. */
const differenceOf = (one: readonly number[], other: readonly number[]) =>
  one.filter((value, at) => Math.abs(value - (other[at] ?? 0)) > 40).length / one.length;

/** The colours of a canvas or video, as it looks in the stream's size. */
const pixelsOf = (page: Page, selector: string) =>
  page.locator(selector).evaluate((shown: HTMLCanvasElement | HTMLVideoElement) => {
    // Scales any source to 320 by 180, so a dense stage and a video of another size give lists of
    // equal length: 230,400 numbers, four for each pixel.
    const context = new OffscreenCanvas(320, 180).getContext("2d");
    if (context) context.imageSmoothingQuality = "high";
    context?.drawImage(shown, 0, 0, 320, 180);
    return [...(context?.getImageData(0, 0, 320, 180).data ?? [])];
  });
