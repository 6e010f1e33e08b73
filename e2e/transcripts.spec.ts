import { readFileSync } from "node:fs";
import type { Download, Page } from "@playwright/test";
import { unzipSync } from "fflate";
import { speechLibrary } from "../backend/speech/english.ts";
import { taskOf } from "../protocol/summary-prompt.ts";
import { crowd, type Extra } from "./crowd.ts";
import { ask, createMeeting, start } from "./meeting.ts";
import { expect, test } from "./people.ts";
import { textOf } from "./pdf-text.ts";
import { standIn } from "./stand-in.ts";

// Skips all tests of this file on a machine without the speech library.
test.skip(!speechLibrary(), "Captions are not installed");

/**
 * Six sentences and ten topics with two each make 26 lines. "launch" stands in the first line and
 * in one line of each topic, 11 in all, which is what the search has to find. The other scripts
 * put fonts and writing direction to the test.
 */
const talk = [
  "The launch moves to the end of May.",
  "The budget for the office is settled.",
  "नमस्ते सभी",
  "5月28日に発売します。",
  "שלום עולם",
  "مرحبا بالعالم",
  ...["Text", "Price", "Film", "Press", "Stand", "Mail", "Team", "Shop", "Tour", "Site"].flatMap((topic) => [
    `${topic} for the launch needs another week of work.`,
    `Somebody new should look after ${topic.toLowerCase()} and budget.`,
  ]),
];

/** Lets three people take turns. */
async function speak(people: readonly Extra[], sentences: readonly string[]) {
  for (const [index, text] of sentences.entries()) {
    const id = `line${String(index).padStart(4, "0")}`;
    await people[index % 3]?.ask("sendCC", { id, text, is_final: true });
  }
}

/** Sets a time zone that isn't this machine's. */
const moveToTokyo = (page: Page) =>
  ask(page, "/user/preferences", { timeZone: "Asia/Tokyo", timeFormat: "12 hour", dateFormat: "dd/mm/yyyy" });

const studio = (page: Page) => page.getByRole("region", { name: "Transcript studio" });
const lines = (page: Page) => studio(page).getByRole("log", { name: "Transcript" }).getByRole("article");

const bytesOf = async (download: Download) => new Uint8Array(readFileSync(await download.path()));

/**
 * Texts are compared without white space, so it doesn't matter where the PDF breaks a line: "Ship
 * it now" is looked for as "Shipitnow".
 */
const packed = (text: string) => text.replace(/\s/g, "");

test("what was said is read, kept, summed up and taken along", async ({ person, backend }) => {
  const hanna = await person("Hanna Berg");
  await moveToTokyo(hanna);
  // The colon and the question mark don't belong in a file name. The downloads are expected to say
  // "Spring-launch" instead.
  const meeting = await createMeeting(hanna, { eventName: "Spring: launch?" });
  await start(hanna, meeting);
  const people = await crowd(backend.url, meeting, 3);
  const press = (name: string | RegExp) => studio(hanna).getByRole("button", { name, exact: true }).click();
  const openStudio = () => hanna.getByRole("button", { name: "Transcript", exact: true }).click();

  await openStudio();
  await press("Turn captions on");
  // Waits until captions are really on, as the lines are sent straight afterwards and all 26 are
  // counted.
  await expect(studio(hanna).getByText("Listening for captions")).toBeVisible();
  await speak(people, talk);
  await expect(lines(hanna)).toHaveCount(talk.length);
  await expect(lines(hanna).last()).toBeInViewport();

  await press("Save & clear");
  await expect(lines(hanna)).toHaveCount(0);
  // Undo must bring back the lines and also take the saved copy away: after the second save the
  // library counts 1, not 2.
  await hanna.getByRole("button", { name: "Undo" }).click();
  await expect(lines(hanna)).toHaveCount(talk.length);

  // The slash moves the focus to the search, so the word is typed without clicking a field.
  await hanna.keyboard.press("/");
  await hanna.keyboard.type("launch");
  await expect(studio(hanna).getByText("1 / 11")).toBeVisible();
  await hanna.keyboard.press("Enter");
  await expect(lines(hanna).locator("mark.current")).toBeInViewport();
  await hanna.keyboard.press("Escape");
  await press(/^Extra 1 · 9$/);
  await expect(lines(hanna)).toHaveCount(9);
  await expect(lines(hanna).first()).toContainText("The budget for the office");

  // Saved while the list shows nine lines of one speaker. The library must still hold all 26, so
  // the filter concerns the view and not what is kept.
  await press("Save & clear");
  await hanna.reload();
  await hanna.getByRole("button", { name: /^(join|start) event$/i }).click();
  await openStudio();
  await studio(hanna).getByRole("tab", { name: "Library 1" }).click();
  await press(/^Live Transcript .* 26 lines/);
  await expect(lines(hanna).first()).toContainText(talk[0] ?? "");
  // The time as the page shows it, in the zone set for Hanna. The PDF has to print the same,
  // although this machine's zone is another.
  const firstTime = await lines(hanna).first().locator("time").innerText();
  await studio(hanna).getByRole("log").press("End");
  await expect(lines(hanna).last()).toContainText(talk.at(-1) ?? "");

  await press("Summarize");
  await expect(studio(hanna).getByText("Picked from the transcript, no AI")).toBeVisible();
  await expect(studio(hanna).getByText("3 people spoke for 1 minute.")).toBeVisible();
  await press("PDF");
  // The wait for the download starts before the click, or a quick download could pass unnoticed.
  const [summary] = await Promise.all([
    hanna.waitForEvent("download"),
    hanna.getByRole("dialog").getByRole("button", { name: "Download" }).click(),
  ]);
  expect(summary.suggestedFilename()).toMatch(/^Vimo_Summary_Spring-launch_Live-Transcript.*\.pdf$/);
  expect(await textOf(await bytesOf(summary))).toContain(packed("Picked from the transcript, no AI"));

  await press("Back to Library");
  await studio(hanna)
    .getByRole("radio", { name: /^Transcripts/ })
    .click();
  const [archive] = await Promise.all([hanna.waitForEvent("download"), press("Download all")]);
  const files = Object.entries(unzipSync(await bytesOf(archive)));
  // Comparing the whole list also proves that the archive holds one file and no more.
  expect(files.map(([name]) => name)).toEqual([expect.stringMatching(/^Vimo_Transcript_Spring-launch_.*\.pdf$/)]);
  const text = await textOf(files[0]?.[1] ?? new Uint8Array());
  // Leaves out the sentences in Hebrew and Arabic letters. The text of a PDF may give words
  // written from right to left in another order, so those are looked for word by word below.
  for (const sentence of talk.filter((sentence) => !/[\u0590-\u06FF]/.test(sentence)))
    expect(text).toContain(packed(sentence));
  expect(text).toContain(packed(firstTime));
  for (const word of ["שלום", "עולם", "مرحبا", "بالعالم"]) expect(text).toContain(word);
});

test("a chat service sums up, section by section, whatever it answers", async ({ person, backend }) => {
  let finish = () => {};
  // Holds back the answer about risks until the test calls `finish`, so that a half-written
  // summary can be looked at for as long as needed.
  const risksAsked = new Promise<void>((done) => (finish = done));
  // What the service says to each task, good or bad. The overview is no JSON. The executive
  // summary breaks off inside its second takeaway, so one item, "Ship", must be left. The action
  // item comes twice, differing in one capital, and must show once. The empty decisions must leave
  // no section.
  const answers: Record<string, string | (() => Promise<string>)> = {
    PLAN: '{"knowledge": {}, "executionPlan": [{"task": "ACTION_ITEMS", "requiredFields": []}, {"task": "DECISIONS", "requiredFields": []}, {"task": "RISKS", "requiredFields": []}]}',
    MEETING_OVERVIEW: "I would rather not.",
    EXEC_SUMMARY: '```json\n{"summary": ["May it is.\nWith <b>less</b>."], "keyTakeaways": ["Ship", "Half a tho',
    ACTION_ITEMS:
      '{"actionItems": [{"description": "Write the mail", "owner": {"name": "Ana"}}, {"description": "write the mail"}]}',
    DECISIONS: "{}",
    RISKS: () => risksAsked.then(() => '{"risks": [{"description": "Late", "kind": "blocker"}]}'),
  };
  const service = await standIn({
    "POST /v1/chat/completions": async ({ body }) => {
      const { messages } = JSON.parse(body) as { messages: { content: string }[] };
      // Looked up at each request, so an answer changed later in the test counts from the next
      // request on. A task that isn't listed gets an empty answer.
      const answer = answers[taskOf(messages[0]?.content ?? "")] ?? "";
      const content = typeof answer === "string" ? answer : await answer();
      return {
        choices: [{ message: { content } }],
        usage: { prompt_tokens: 100, completion_tokens: 10, total_tokens: 110 },
      };
    },
  });
  // The back end learns of the service through its environment, so it starts again before anybody
  // signs in.
  await backend.restart({ VIMO_AI_SERVICE: `${service.url}/v1`, VIMO_AI_KEY: "secret key" });
  const hanna = await person("Hanna Berg");
  const meeting = await createMeeting(hanna);
  await start(hanna, meeting);
  const people = await crowd(backend.url, meeting, 3);
  await hanna.getByRole("button", { name: "Transcript", exact: true }).click();
  await studio(hanna).getByRole("button", { name: "Turn captions on" }).click();
  await expect(studio(hanna).getByText("Listening for captions")).toBeVisible();
  await speak(people, talk.slice(0, 3));

  await studio(hanna).getByRole("button", { name: "Summarize" }).click();
  // The tags must appear as plain letters. If the answer were taken for HTML, this text would not
  // be found.
  await expect(studio(hanna).getByText("With <b>less</b>.")).toBeVisible();
  await expect(studio(hanna).getByRole("listitem")).toHaveText([/Ship/]);
  // The other sections are already readable while this one is awaited, so one slow answer doesn't
  // hold up the rest.
  await expect(studio(hanna).getByText("Still writing: Risks and Blockers")).toBeVisible();
  await studio(hanna).getByRole("button", { name: "Meeting overview" }).click();
  await expect(studio(hanna).getByText("Couldn't generate this section.")).toBeVisible();
  await studio(hanna).getByRole("radio", { name: "Detailed" }).click();
  await expect(studio(hanna).getByText("Write the mail")).toHaveCount(1);
  finish();
  await expect(studio(hanna).getByText("Blocker", { exact: true })).toBeVisible();
  await expect(studio(hanna).getByText("Decisions Log")).toBeHidden();
  // Each answer reports 100 tokens in and 10 out, so these sums stand for five answers: 5 × 100, 5
  // × 10 and 5 × 110.
  await expect(studio(hanna).getByText("AI usage: 500 in · 50 out · 550 total tokens")).toBeVisible();

  answers["PLAN"] = "No plan";
  await studio(hanna).getByRole("button", { name: "Regenerate" }).click();
  await expect(studio(hanna).getByText("The AI's answer could not be read.")).toBeVisible();
  // An empty object names no sections, yet it can be read, and that is enough for a summary. "No
  // plan" was no JSON and ended in the error above.
  answers["PLAN"] = "{}";
  await studio(hanna).getByRole("button", { name: "Try again" }).click();
  await expect(studio(hanna).getByRole("radio", { name: "Detailed" })).toBeVisible();
  // The key given to the back end has to reach the service as a bearer token, from the first
  // request on.
  expect(service.asked[0]?.headers["authorization"]).toBe("Bearer secret key");
});
