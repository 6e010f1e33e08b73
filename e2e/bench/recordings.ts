/*
 * Fills a library with 500 recordings of three hours, starts the desktop app on it and gives one
 * recording a transcript of 5000 lines. Then it times what a user does in turn: opening the
 * library, playing a recording, jumping within it and searching its transcript. The steps build on
 * each other, as each needs the view that the one before has opened.
 */
import { execFileSync } from "node:child_process";
import { linkSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "@playwright/test";
import { startStamp } from "../../protocol/recording-name.ts";
import { Backend } from "../backend.ts";
import { DesktopApp, signUp } from "../desktop-app.ts";

const recordings = 500;
const lines = 5000;

/** The library when it is full, and a long recording with a long transcript. */
export async function measure() {
  const backend = new Backend();
  await backend.start();
  const app = new DesktopApp(backend.url);
  try {
    // The files are in place before the app starts, so it meets a full library from the beginning.
    fillLibrary(app.recordings);
    const page = await app.start();
    await signUp(page);
    await page.evaluate(async (count) => {
      // The transcript goes to the first recording listed. Meeting 0 carries the latest start time
      // and is the one played below, so the list has to put it first for the search to find these
      // lines.
      const [newest] = (await window.vimo?.listRecordings()) ?? [];
      const said = { speaker: "Ana", text: "We keep the date of the launch in June", groupId: "", groupName: "" };
      const transcript = Array.from({ length: count }, (_, index) => ({ ...said, t: index * 2000, at: index }));
      await window.vimo?.appendRecordingTranscript(newest?.id ?? "", transcript);
    }, lines);

    const open = await took(page, async () => {
      await page.getByRole("button", { name: "Recordings" }).click();
      await page.getByRole("button", { name: `Play Meeting 0`, exact: true }).waitFor();
    });
    const firstPicture = await took(page, async () => {
      await page.getByRole("button", { name: "Play Meeting 0", exact: true }).click();
      // A ready state of 2 means that the data for the current picture is there.
      await page.waitForFunction(() => (document.querySelector("video")?.readyState ?? 0) >= 2);
    });
    const seek = await page.evaluate(async () => {
      const video = document.querySelector("video") as HTMLVideoElement;
      const startedAt = performance.now();
      // Jumps to 9000 seconds, two and a half hours into the three. The handler may be set
      // afterwards, because the event cannot fire before this script yields.
      video.currentTime = 9000;
      await new Promise((there) => (video.onseeked = there));
      return performance.now() - startedAt;
    });
    await page.getByRole("complementary", { name: "Transcript" }).getByRole("listitem").first().waitFor();
    const search = await page.evaluate(async () => {
      const field = document.querySelector("recording-transcript input") as HTMLInputElement;
      const startedAt = performance.now();
      field.value = "launch";
      // Setting the value from a script fires no event, so the page would not notice the word
      // without this one.
      field.dispatchEvent(new Event("input", { bubbles: true }));
      // The timeout after each animation frame lets that frame be drawn before the next look, so
      // drawing is part of the time.
      while (!document.querySelector("recording-transcript mark"))
        await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
      return performance.now() - startedAt;
    });
    const figure = (name: string, milliseconds: number) => ({ name, value: `${milliseconds.toFixed(0)} ms` });
    return [
      figure(`Library with ${String(recordings)} recordings`, open),
      figure("First picture of a recording of three hours", firstPicture),
      figure("A place in it", seek),
      figure(`A word in its ${String(lines)} lines`, search),
    ];
  } finally {
    await app.remove();
    await backend.remove();
  }
}

/** Fills the library with entries that are all one file of three hours. */
function fillLibrary(folder: string) {
  const short = join(folder, "short.mkv");
  const ffmpeg = (...values: string[]) => execFileSync("ffmpeg", ["-loglevel", "error", ...values]);
  const encoding = ["-c:v", "libx264", "-preset", "ultrafast", "-crf", "38", "-g", "30", "-pix_fmt", "yuv420p"];
  // The format is named explicitly, as ffmpeg cannot tell it from the ending ".part".
  ffmpeg("-f", "lavfi", "-i", "testsrc2=s=640x360:r=30", "-t", "20", ...encoding, "-f", "matroska", `${short}.part`);
  const now = Date.now();
  const name = (index: number) =>
    join(folder, `Meeting ${String(index)} - ${startStamp(now - index * 3_600_000)} (3h 00m).mp4`);
  // Plays the 20 seconds once and repeats them 539 times: 540 × 20 s = 10,800 s, or three hours.
  // The streams are copied without encoding them again, and the index moves to the front of the
  // file, so a player need not fetch the end first.
  ffmpeg("-stream_loop", "539", "-i", `${short}.part`, "-c", "copy", "-movflags", "+faststart", name(0));
  // Hard links give the other 499 names the same data, so the disk holds the long video once.
  // Changing the content under one name would change it under all.
  for (let index = 1; index < recordings; index++) linkSync(name(0), name(index));
}

/**
 * Adds the wait for the next animation frame to the work, so that the page has had its turn to
 * respond.
 */
async function took(page: Page, work: () => Promise<void>) {
  const startedAt = performance.now();
  await work();
  await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(drawn)));
  return performance.now() - startedAt;
}
