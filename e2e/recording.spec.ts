/*
 * Four tests follow recordings from the button to the player: through lost connections and a
 * killed app, with a guest who needs the host's leave, with captions, and shared from the
 * platform's own folder. The helpers at the top read the timer in the room, and the tests wait by
 * that clock rather than by fixed delays. Positions read from it are later used to find the loud
 * and the silent stretches in the video file. The last test needs no desktop app, as it writes a
 * finished video and its transcript to disk itself.
 */
import { execFileSync } from "node:child_process";
import { mkdirSync, openSync, readdirSync, readSync, writeFileSync } from "node:fs";
import { join as pathOf } from "node:path";
import { expect, type Locator, type Page } from "@playwright/test";
import { speechLibrary } from "../backend/speech/english.ts";
import { createRapidEvent, type DesktopApp, signUp, test } from "./desktop-app.ts";
import { turnAway } from "./media/streams.ts";
import { control, createMeeting, join, passDeviceCheck, perceive, start, withCamera } from "./meeting.ts";
import { look, loudness } from "./video-file.ts";
import { emailOf, openBrowser, speaking } from "./visitors.ts";

/**
 * Part of what the speaking browser says, short enough to be recognised whole.
 */
const words = /might even have been made/;
/**
 * The room's address becomes the invitation: /room/abc?x=1 turns into /home/abc?x=1, with the
 * query kept.
 */
const linkOf = (room: Page) => room.evaluate(() => location.pathname.replace("/room/", "/home/") + location.search);
/**
 * The name matches both "Record this event" and "Stop recording", so the same locator starts and
 * stops.
 */
const recordButton = (page: Page) => page.getByRole("button", { name: /record/i }).first();
const timer = (page: Page) => page.locator("record-button recording-timer");
const sign = (place: Page | Locator) => place.getByRole("status", { name: "Someone is recording" });

async function secondsRecorded(page: Page) {
  // "01:05" gives 65. An empty timer gives 0, so waiting can begin before the recording does.
  const [, minutes, seconds] = /(\d\d):(\d\d)/.exec((await timer(page).textContent()) ?? "") ?? [];
  return Number(minutes ?? 0) * 60 + Number(seconds ?? 0);
}
const recorded = (page: Page, seconds: number) =>
  expect.poll(() => secondsRecorded(page)).toBeGreaterThanOrEqual(seconds);

function videos({ recordings }: DesktopApp) {
  // The search goes into subfolders, wherever the app has put the video.
  const names = readdirSync(recordings, { recursive: true }).map(String);
  return names.filter((name) => name.endsWith(".mp4")).map((name) => pathOf(recordings, name));
}

/** Starts a recording, which the app can only do slowly without a screen, and therefore asks first. */
async function startRecording(room: Page) {
  await recordButton(room).click();
  await room.getByRole("alertdialog").getByRole("button", { name: "Record" }).click();
}

/** Whether the index comes first, as players read it before gigabytes of pictures. */
function beginsWithIndex(path: string) {
  // An MP4 file opens with a short box about its type. If the index follows at once, its name lies
  // within the first 200 bytes; after the pictures it would be far beyond them.
  const head = Buffer.alloc(200);
  readSync(openSync(path, "r"), head);
  return head.includes("moov");
}

test("a meeting becomes a video, through a lost connection, and after the app was killed", async ({
  app,
  backend,
  visitor,
}) => {
  const dashboard = await app.start();
  await signUp(dashboard);
  await createRapidEvent(dashboard);
  const room = await app.window("room");
  await passDeviceCheck(room);
  const bo = await visitor();
  await join(bo, { link: await linkOf(room) }, "Bo", withCamera);

  await startRecording(room);
  await expect(sign(bo)).toBeVisible();
  // These seconds with both microphones on are the ones in which the video must be loud, from the
  // first to the fifth.
  await recorded(room, 6);
  await test.step("with its pictures, also while nobody looks at the page", async () => {
    await turnAway(room);
    // The target counts from the present reading: at 7 seconds it waits for 19, long enough for a
    // page at rest to show itself. Bo's pictures must still be arriving then.
    await recorded(room, (await secondsRecorded(room)) + 12); // others rest after ten seconds
    expect((await perceive(room))["Bo"]?.frames).toBeGreaterThan(0);
    await turnAway(room, false);
  });
  await control(bo, "Microphone").click();
  await control(room, "Microphone").click();
  // Two seconds of margin let the last sounds fade. If the timer shows 20, silence is expected
  // from 22 to 24, and waiting until 26 puts that stretch before the connection is cut.
  const silentFrom = (await secondsRecorded(room)) + 2;
  await recorded(room, silentFrom + 4);

  await backend.kill();
  await expect(room.getByText("Connection lost")).toBeVisible();
  const before = await secondsRecorded(room);
  await backend.start();
  await expect(sign(bo)).toBeVisible();
  // The timer must run on from where it stood, so the recording neither ended nor began anew with
  // the lost connection.
  await recorded(room, before + 5);
  const shown = await secondsRecorded(room);
  const asked = Date.now();
  await recordButton(room).click();
  // The video runs on until the click has its effect. With 40 seconds shown and a click of 2
  // seconds, a length between 37 and 45 is right.
  const clicking = (Date.now() - asked) / 1000; // takes its time on a busy machine
  await expect(room.getByText("is in Dashboard")).toBeVisible();
  await expect(sign(bo)).toBeHidden();

  const [video = ""] = videos(app);
  const { codecs, seconds } = look(video);
  // Sorted, as the order of the two streams in the file doesn't matter.
  expect(codecs.sort()).toEqual(["aac", "h264"]);
  expect(seconds).toBeGreaterThan(shown - 3);
  expect(seconds).toBeLessThan(shown + clicking + 3);
  expect(beginsWithIndex(video)).toBe(true);
  expect(loudness(video, 1, 4)).toBeGreaterThan(-30);
  expect(loudness(video, silentFrom, 2)).toBeLessThan(-60);

  // A second recording is cut off by the kill, while the first was finished before it.
  await recordButton(room).click();
  await recorded(room, 12); // the last seconds may not have come out of the encoder
  await app.kill();
  const again = await app.start();
  const list = () => again.evaluate(() => window.vimo?.listRecordings());
  // After the restart both must be ready, so the app has to repair the interrupted one by itself,
  // without anybody asking.
  await expect.poll(async () => (await list())?.map(({ status }) => status)).toEqual(["ready", "ready"]);
  expect((await list())?.[0]?.durationMs).toBeGreaterThan(6000);
});

test("a guest asks to record, and the host takes it back", async ({ app, person }) => {
  const hanna = await person("Hanna Berg");
  const meeting = await createMeeting(hanna);
  await start(hanna, meeting);
  // Whichever of the two buttons the page offers, it must lead to the explanation.
  await hanna.getByRole("button", { name: "Ask the host to record" }).or(recordButton(hanna)).click();
  await expect(hanna.getByText("Recording isn't available in a browser.")).toBeVisible();

  const dashboard = await app.start();
  await signUp(dashboard);
  const url = meeting.link.replace("/home/", "/room/");
  // The session goes along, as a new window doesn't share the storage of the dashboard. Without it
  // the room wouldn't know who is signed in.
  await dashboard.evaluate((url) => window.vimo?.openRoomWindow({ url, session: { ...sessionStorage } }), url);
  const maya = await app.window("room");
  await passDeviceCheck(maya, withCamera);

  await maya.getByRole("button", { name: "Ask the host to record" }).click();
  // The exact name is needed, because "Ask the host" is also the beginning of the first button's
  // name.
  await maya.getByRole("button", { name: "Ask the host", exact: true }).click();
  await hanna.getByRole("button", { name: "Accept" }).click();
  await startRecording(maya);
  await expect(sign(hanna)).toBeVisible();
  await hanna.locator("app-peer").hover();
  await hanna.locator("app-peer").getByRole("button", { name: "full screen" }).click();
  // The full screen view covers the rest of the page, so it has to carry a sign of its own.
  await expect(sign(hanna.locator("full-screen-view"))).toBeVisible();
  await hanna.getByRole("button", { name: "Leave full screen" }).click();
  await recorded(maya, 3);

  await hanna.getByRole("button", { name: "Settings" }).last().click();
  await hanna.getByRole("tab", { name: "Recording" }).click();
  // Taking the tick away withdraws the leave in the middle of a recording. It must end at once for
  // everybody, and what was recorded so far must remain as one video.
  await hanna.getByRole("checkbox", { name: "Maya" }).click();
  await expect(maya.getByText("The host turned off your recording access.")).toBeVisible();
  await expect(sign(hanna)).toBeHidden();
  await expect(timer(maya)).toBeEmpty();
  expect(videos(app)).toHaveLength(1);
});

test("what was said stands beside the video, and leads to its moment", async ({ app, visitor }) => {
  test.skip(!speechLibrary(), "The speech recognition is not installed");
  // This browser is opened for the test alone and is closed when the test ends, also when it
  // fails.
  await using speaker = await openBrowser(speaking);
  const dashboard = await app.start();
  await signUp(dashboard);
  await createRapidEvent(dashboard);
  const room = await app.window("room");
  await passDeviceCheck(room);
  const bo = await visitor({}, speaker);
  await join(bo, { link: await linkOf(room) }, "Bo");
  await room.getByRole("button", { name: "Admit Bo" }).click();
  await control(bo, "Share Screen").click();
  await expect(room.locator("share-screen-view video")).toBeVisible();

  // Captions are switched on before the recording, which then takes up the lines as they are
  // spoken.
  await room.getByRole("button", { name: "Start Closed Caption" }).click();
  await room.getByRole("dialog").getByRole("button", { name: "Done" }).click();
  await startRecording(room);
  await recorded(room, 20);
  // The lines are read while the recording still runs. As long as none is listed the result has no
  // words in it, and the polling goes on.
  const written = () =>
    room.evaluate(async () => {
      const [recording] = (await window.vimo?.listRecordings()) ?? [];
      const lines = (await window.vimo?.getRecordingTranscript(recording?.id ?? "")) ?? [];
      return lines.map(({ text }) => text).join("\n");
    });
  await expect.poll(written).toMatch(words);
  await recordButton(room).click();
  await expect(room.getByText("Recording saved with captions.")).toBeVisible();

  await dashboard.getByRole("button", { name: "Recordings" }).click();
  await dashboard.getByRole("button", { name: "Play Maya's Vimo Meeting" }).click();
  const lines = dashboard.getByRole("complementary", { name: "Transcript" }).getByRole("listitem");
  // The speech may contain the words more than once. The last line lies furthest from the
  // beginning, where the player would stand without a jump.
  const line = lines.filter({ hasText: words }).last();
  const [, minutes = "", seconds = ""] = /(\d+):(\d\d)/.exec(await line.innerText()) ?? [];
  await line.click();
  await expect(line).toHaveAttribute("aria-current", "true");
  const place = () =>
    dashboard.locator("recording-player video").evaluate((video: HTMLVideoElement) => video.currentTime);
  // The line shows whole seconds, so a little tolerance is needed: for "0:17" the player must be
  // beyond 15.5.
  expect(await place()).toBeGreaterThan(Number(minutes) * 60 + Number(seconds) - 1.5);
  // The key shows the captions over the video, with the name of the speaker.
  await dashboard.keyboard.press("c");
  await expect(dashboard.locator("recording-player").getByRole("status")).toContainText("Bo");
  await dashboard.keyboard.press("Escape");
  await expect(dashboard.getByRole("heading", { name: "Today" })).toBeVisible();
});

test("a recording of the platform is shared with somebody who may watch it", async ({ backend, person }) => {
  const [ana, bo] = [await person("Ana Lopez"), await person("Bo Berg")];
  // The folder is named after the owner's address, which is how the recording becomes Ana's.
  const folder = pathOf(backend.dataFolder, "recordings", emailOf("Ana Lopez"));
  mkdirSync(folder, { recursive: true });
  const picture = ["-f", "lavfi", "-i", "testsrc2=s=320x180:d=3", "-pix_fmt", "yuv420p"];
  execFileSync("ffmpeg", ["-loglevel", "error", ...picture, pathOf(folder, "Planning.mp4")]);
  // The transcript belongs to the video by its name, "Planning" before both endings. Bars separate
  // the speaker, the text and the numbers.
  writeFileSync(pathOf(folder, "Planning.cc"), "Ana|We start in June|1|1000\n");

  const show = async (page: Page, tab: string) => {
    await page.getByRole("button", { name: "Recordings" }).click();
    await page.getByRole("tab", { name: tab }).click();
  };
  await show(ana, "Cloud");
  await ana.getByRole("button", { name: "Actions for Planning" }).click();
  await ana.getByRole("menuitem", { name: "Share" }).click();
  await ana.getByLabel("Email").fill(emailOf("Bo Berg"));
  await ana.getByRole("button", { name: "Share", exact: true }).click();
  await expect(ana.getByText(`Shared with ${emailOf("Bo Berg")}`)).toBeVisible();

  await show(bo, "Shared with me");
  // Waiting for the entry comes first. On a list that hasn't loaded, the check for the hidden
  // button would pass without meaning anything.
  await expect(bo.getByText("shared by ana.lopez@example.com")).toBeVisible();
  // Bo may watch, but the menu with the sharing stays with Ana.
  await expect(bo.getByRole("button", { name: "Actions for Planning" })).toBeHidden();
  await bo.getByRole("button", { name: "Play Planning" }).click();
  await expect(bo.getByRole("complementary", { name: "Transcript" })).toContainText("We start in June");
  const isPlaying = () =>
    bo.locator("recording-player video").evaluate((video: HTMLVideoElement) => video.currentTime > 0);
  await expect.poll(isPlaying).toBe(true);
});
