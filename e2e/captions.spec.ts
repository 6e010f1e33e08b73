/*
 * Runs live captions end to end: a browser opened with `speaking` supplies the voices, and the
 * tests wait until a known phrase turns up on a reader's page, in the transcript or in socket
 * frames. In the meetings, microphones settle who speaks; then `readAlong` opens the captions and
 * something disturbs them, such as a killed backend or a reload. A frame collector has to be
 * attached before its page joins.
 */
import { setTimeout } from "node:timers/promises";
import type { Browser, Page } from "@playwright/test";
import { speechLibrary } from "../backend/speech/english.ts";
import { control, covers, createMeeting, join, start, switchGroupsOn } from "./meeting.ts";
import { expect, test as people } from "./people.ts";
import { press, studioEvent } from "./studio.ts";
import { openBrowser, speaking } from "./visitors.ts";

/**
 * Has no `g` flag, as `words.test` runs over many lines in a filter and a global pattern would
 * remember its last position.
 */
const words = /might even have been made/;

/**
 * No test names `chromium`; it serves through the fixtures of `people` that depend on it. Worker
 * scope shares one browser among a worker's tests.
 */
const test = people.extend<object, { chromium: Browser }>({
  chromium: [
    async ({ browserName: _ }, use) => {
      const browser = await openBrowser(speaking);
      await use(browser);
      await browser.close();
    },
    { scope: "worker" },
  ],
});
test.skip(!speechLibrary(), "The speech recognition is not installed");

const captions = (page: Page) => page.getByRole("region", { name: "Live captions" });
const lineOf = (page: Page, name: string) =>
  captions(page)
    .getByRole("paragraph")
    .filter({ has: page.getByText(name, { exact: true }) });
/**
 * Reads what is there at this moment, without waiting, so callers have to retry.
 */
const transcriptOf = (page: Page) =>
  page.getByRole("log", { name: "Transcript" }).getByRole("article").allTextContents();
const readAlong = async (page: Page) => {
  await page.getByRole("button", { name: "Start Closed Caption" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Done" }).click();
};

/** Collects captions that reach a page, shown or not, from the next page load on. */
function captionsReaching(page: Page) {
  const received: string[] = [];
  page.on("websocket", (socket) =>
    socket.on("framereceived", ({ payload }) => {
      if (String(payload).includes('"newCC"')) received.push(String(payload));
    }),
  );
  return received;
}

test("a studio's audience reads on while its director looks in from a second page", async ({ person, visitor }) => {
  const [hanna, gus] = [await person("Hanna Berg"), await visitor()];
  const event = await studioEvent(hanna);
  await start(hanna, event);
  await press(hanna, "Add yourself to stream");
  const received = captionsReaching(gus);
  await join(gus, event, "Gus");
  await readAlong(gus);
  const readsOn = async () => {
    // Earlier captions don't count. The phrase has to come within one frame, as `join` puts a
    // comma between frames.
    received.length = 0;
    await expect.poll(() => received.join()).toMatch(words);
  };
  await readsOn();
  const other = await hanna.context().newPage();
  await other.goto("/dashboard");
  await start(other, event);
  await expect(other.getByText("Your stream comes from another window")).toBeVisible();
  await readsOn();
  await other.close();
  await readsOn();
});

test("who reads along sees who says what, of those they hear alone, also after the event was lost", async ({
  person,
  visitor,
  backend,
}) => {
  const hanna = await person("Hanna Berg");
  const meeting = await createMeeting(hanna);
  await start(hanna, meeting);
  await control(hanna, "Microphone").click();
  const [bo, cy] = [await visitor(), await visitor()];
  const reachingCy = captionsReaching(cy);
  await join(bo, meeting, "Bo");
  await join(cy, meeting, "Cy");
  await control(cy, "Microphone").click();
  await switchGroupsOn(hanna);
  await control(cy, "New group").click();

  await readAlong(cy);
  await readAlong(hanna);
  await expect(lineOf(hanna, "Bo")).toContainText(words);
  await expect.poll(() => covers(hanna, "live-caption-bar section", "person-tile")).toBe(false);
  await expect(captions(bo)).toBeHidden();
  // The host has read the phrase by now, so captions were made; the empty list means that none
  // went to the other group, whose member reads along too.
  expect(reachingCy).toEqual([]);

  await control(hanna, "Microphone").click();
  await control(hanna, "Announcement").click();
  await expect(lineOf(cy, "Hanna")).toContainText(words);
  expect(reachingCy.join()).not.toContain('"Bo"');

  await backend.kill();
  // Without this wait, the line from before the loss could satisfy the last check.
  await expect(captions(hanna)).toBeHidden();
  await backend.start();
  await expect(lineOf(hanna, "Bo")).toContainText(words);
});

test("a transcript has each sentence once, also when the event was away for 20 seconds", async ({
  person,
  visitor,
  backend,
}) => {
  const [hanna, bo] = [await person("Hanna Berg"), await visitor()];
  const meeting = await createMeeting(hanna);
  await start(hanna, meeting);
  await control(hanna, "Microphone").click();
  await join(bo, meeting, "Bo");
  for (const page of [hanna, bo]) {
    await readAlong(page);
    await page.getByRole("button", { name: "Transcript", exact: true }).click();
  }
  const whole = async () => (await transcriptOf(hanna)).filter((line) => words.test(line)).length;
  await expect.poll(whole).toBeGreaterThan(0);
  const before = await whole();
  await backend.kill();
  await setTimeout(20_000);
  await backend.start();
  // If `before` is 1, the count must reach 3: one new line isn't enough.
  await expect.poll(whole).toBeGreaterThan(before + 1);

  // Whoever is muted says nothing more. Then the reader has what the speaker has, in the same order.
  await control(bo, "Microphone").click();
  // The transcripts are read one after the other while words may still arrive, hence the retries.
  await expect(async () => {
    const [, ...said] = await transcriptOf(bo); // the first one had begun before he read along
    // Guards the next line too: with nothing said, `slice(-0)` would return the host's whole
    // transcript. With 3 entries here and 5 there, the host's last 3 are compared, so a sentence
    // doubled on one side breaks the match.
    expect(said.length).toBeGreaterThan(1);
    expect((await transcriptOf(hanna)).slice(-said.length)).toEqual(said);
  }).toPass();
});

test("captions follow a voice through a muted and another microphone, and their reader through a reload", async ({
  person,
  visitor,
}) => {
  const [hanna, bo] = [await person("Hanna Berg"), await visitor()];
  const meeting = await createMeeting(hanna);
  await start(hanna, meeting);
  await control(hanna, "Microphone").click();
  await join(bo, meeting, "Bo");
  await readAlong(hanna);
  await expect(lineOf(hanna, "Bo")).toContainText(words);

  await control(bo, "Microphone").click();
  // The old line has to go first, or it would pass for speech from the second microphone.
  await expect(captions(hanna)).toBeHidden();
  await bo.getByRole("button", { name: "Choose microphone and speaker" }).click();
  await bo.getByRole("radio", { name: "Fake Audio Input 2" }).click();
  await bo.keyboard.press("Escape");
  await control(bo, "Microphone").click();
  await expect(lineOf(hanna, "Bo")).toContainText(words);

  await hanna.reload();
  await hanna.getByRole("button", { name: /^(join|start) event$/i }).click();
  // Captions aren't switched on again after the reload, so the reader's choice must have outlasted
  // it.
  await expect(lineOf(hanna, "Bo")).toContainText(words);
});
