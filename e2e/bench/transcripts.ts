/*
 * Measures the transcript studio with thousands of lines: opening it, searching it, receiving new
 * lines and saving it as a PDF. Both measurements begin with a host whose stored captions are
 * filled in before a reload, so that the page starts with a long history without anybody having
 * spoken. The timings are taken inside the page, where polling and waiting for a drawn frame don't
 * include the way to and from the test.
 */
import type { Page } from "@playwright/test";
import { crowd, type Extra } from "../crowd.ts";
import { control, createMeeting, type Meeting, start, withCamera } from "../meeting.ts";
import { inWorld } from "../visitors.ts";
import { workOf } from "../page-work.ts";

/**
 * The order matters: a caller that asks for one script gets the first text only, one that asks for
 * five gets them all in turn.
 */
const texts = [
  "If the launch date moves, the budget moves with it, so let us look at what we can leave out.",
  "हम मई में शुरू करेंगे और उसके बाद बजट की जाँच करेंगे।",
  "5月28日に発売します。その前に予算を確認しましょう。",
  "سنبدأ في 28 مايو، وبعد ذلك نراجع الميزانية مع فريق العمل كله.",
  "נתחיל ב-28 במאי, ואחר כך נבדוק את התקציב עם כל הצוות.",
];

/** The host's page as if it had read along for hours, with the studio open. */
async function readFor(host: Page, meeting: Meeting, url: string, count: number, scripts: number) {
  // The meeting has to be entered once before the reload, as the lines are put into the place that
  // the page keeps in session storage.
  await start(host, meeting, withCamera);
  await host.getByRole("button", { name: "Start Closed Caption" }).click();
  await host.getByRole("dialog").getByRole("button", { name: "Done" }).click();
  // Lines lie 4 seconds apart and end just before now: 2700 of them reach back 10,800 seconds,
  // which is three hours.
  const lines = Array.from({ length: count }, (_, index) => ({
    id: String(index),
    peerId: "extra000",
    peerName: `Person ${String(index % 7)}`,
    group_id: null,
    isFinal: true,
    message: texts[index % scripts],
    time: Date.now() - (count - index) * 4000,
  }));
  // Runs on the reload before the page's own scripts, so they find the lines as if they had stored
  // them. Everything else that was kept stays as it is; without a stored place nothing is written.
  await host.addInitScript((captionLines) => {
    const place = JSON.parse(sessionStorage.getItem("placeInRoom") ?? "null") as { kept: object } | null;
    if (place)
      sessionStorage.setItem("placeInRoom", JSON.stringify({ ...place, kept: { ...place.kept, captionLines } }));
  }, lines);
  await host.reload();
  await host.getByRole("button", { name: /^(join|start) event$/i }).click();
  await control(host, "Microphone").click(); // nothing but what is measured is written
  return crowd(url, meeting, 1);
}

/** Opens or closes the studio. Returns the milliseconds until its last line is there, or nothing of it. */
const toggle = (page: Page, lastLine: number) =>
  page.evaluate(async (last) => {
    const buttons = [...document.querySelectorAll<HTMLElement>("top-bar button")];
    const began = performance.now();
    buttons.find(({ textContent }) => textContent.trim() === "Transcript")?.click();
    // A last line of 0 stands for closing, so this can't wait for row 0 itself.
    const isDone = () =>
      last ? document.querySelector(`[data-row="${String(last)}"]`) : !document.querySelector("transcript-rows");
    while (!isDone()) await new Promise((next) => setTimeout(next, 1));
    // A timeout set within an animation frame runs after that frame's drawing work, which is thus
    // part of the time.
    await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
    return performance.now() - began;
  }, lastLine);

/** Milliseconds from a letter in the search until it is marked. */
const search = (page: Page, letter: string) =>
  page.evaluate(async (text) => {
    const field = document.querySelector<HTMLInputElement>("cc-studio input");
    const began = performance.now();
    if (field) field.value = text;
    // Setting the value by script fires no event, so the page has to be told. No mark may be there
    // beforehand, or the wait ends at once.
    field?.dispatchEvent(new Event("input"));
    while (!document.querySelector("cc-studio mark")) await new Promise((next) => setTimeout(next, 1));
    await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
    return performance.now() - began;
  }, letter);

/** Milliseconds of the page's own work for each line that arrives. */
async function workForLine(page: Page, [extra]: Extra[]) {
  const work = await workOf(page, "ScriptDuration");
  const pause = () => page.waitForTimeout(5000);
  const start = await work();
  await pause();
  // What the page does in five seconds without new lines; it is taken off the result below.
  const idle = (await work()) - start;
  const before = await work();
  for (let line = 0; line < 50; line++)
    await extra?.ask("sendCC", { id: `new${String(line).padStart(5, "0")}`, text: texts[0] ?? "", is_final: true });
  await pause();
  // With 40 ms idle and 540 ms in all, 500 ms remain for 50 lines, so 10 ms for each.
  return ((await work()) - before - idle) / 50;
}

/**
 * One after the other, so that the two worlds don't slow each other down.
 */
export const measure = async () => [...(await longTranscript()), ...(await longPdf())];

const longTranscript = () =>
  inWorld(async ({ host, backend }) => {
    const meeting = await createMeeting(host);
    const extras = await readFor(host, meeting, backend.url, 5000, 1);
    await toggle(host, 4999); // its code loads
    await toggle(host, 0);
    // Only this third toggle counts: the first one also loaded code, and the second closed the
    // studio again.
    const open = await toggle(host, 4999);
    const key = await search(host, "l");
    // Emptied first, so that the lines arriving next aren't measured with a search in place.
    await host.getByRole("button", { name: "Clear search" }).click();
    return [
      { name: "Transcript of 5000 lines opens", value: `${open.toFixed(0)} ms` },
      { name: "A key in its search", value: `${key.toFixed(0)} ms` },
      { name: "A new line in it", value: `${(await workForLine(host, extras)).toFixed(1)} ms` },
    ];
  });

/** Three hours in five scripts. */
const longPdf = () =>
  inWorld(async ({ host, backend }) => {
    const meeting = await createMeeting(host);
    await readFor(host, meeting, backend.url, 2700, 5);
    await host.getByRole("button", { name: "Transcript", exact: true }).click();
    await host.getByRole("button", { name: "Download transcript" }).click();
    await host.getByRole("menuitem", { name: "PDF" }).click();
    // Started before the download and awaited at the end. It notes the longest gap between two
    // timer turns: whatever blocks the page delays the next turn. It ends with the success message
    // or after a minute.
    const stalls = host.evaluate(async () => {
      let longest = 0;
      let last = performance.now();
      const end = last + 60_000;
      while (last < end && !document.querySelector("cc-studio .toast .success")) {
        await new Promise((next) => setTimeout(next));
        const now = performance.now();
        longest = Math.max(longest, now - last);
        last = now;
      }
      return longest;
    });
    const began = performance.now();
    // The wait for the download is set up before the click, so a quick one can't be missed.
    await Promise.all([
      host.waitForEvent("download", { timeout: 60_000 }),
      host.getByRole("dialog").getByRole("button", { name: "Download" }).click(),
    ]);
    const wait = (performance.now() - began) / 1000;
    return [
      { name: "PDF of 2700 lines in five scripts", value: `${wait.toFixed(1)} s` },
      { name: "The longest that the page stands still meanwhile", value: `${(await stalls).toFixed(0)} ms` },
    ];
  });
