/*
 * One test takes spreadsheets through the import of trivia questions, from the template to a
 * running game. Files that must be refused come first, then one sheet that mixes good, broken,
 * doubled and blank rows. The counts, the downloads, the kept questions and the list of earlier
 * imports must all agree about that same sheet. A small server stands in for the web address of
 * the pictures, and the back end is restarted to accept its host before the meeting is made.
 */
import { readFileSync } from "node:fs";
import type { Page } from "@playwright/test";
import { take, triviaEvent } from "./game.ts";
import { createMeeting, join, start } from "./meeting.ts";
import { expect, test } from "./people.ts";
import { rowsOf, sheetOf } from "./sheet.ts";
import { standIn } from "./stand-in.ts";

const panel = (page: Page) => page.getByRole("region", { name: "Trivia" });

async function upload(host: Page, file: { name: string; mimeType: string; buffer: Buffer }) {
  // The file goes straight into the input, without a file dialog. The refusal or the next step
  // shows after Continue.
  await panel(host).locator("input[type=file]").setInputFiles(file);
  await take(host, "Continue");
}

test("a sheet with good, broken and doubled rows, its columns in another order, and a game with it", async ({
  person,
  visitor,
  backend,
}) => {
  const nora = await person("Nora Petrova");
  const picture = readFileSync("docs/meeting.png");
  const files = await standIn({ "GET /good.png": () => new Response(new Uint8Array(picture)) });
  // The host includes the port, which differs from the usual one for a local server.
  await backend.restart({ VIMO_MEDIA_HOSTS: new URL(files.url).host });
  const meeting = await createMeeting(nora, triviaEvent);
  await start(nora, meeting);
  const ana = await visitor();
  await join(ana, meeting, "Ana", false);
  await nora.getByRole("button", { name: "Create Your Own Trivia" }).click();

  const template = nora.waitForEvent("download");
  await nora.getByRole("button", { name: /Download Excel Template/ }).click();
  expect((await template).suggestedFilename()).toBe("Trivia_Template.xlsx");
  expect((await rowsOf(await template))[0]).toContain("Correct Option");

  await nora.getByRole("button", { name: /Import Excel/ }).click();
  // The name ends like a spreadsheet, so the content has to give it away.
  await upload(nora, { name: "notes.xlsx", mimeType: "text/plain", buffer: Buffer.from("only words") });
  await expect(nora.getByText("This file can't be read as a spreadsheet.")).toBeVisible();
  // The order differs from the template, and "Right one" is a heading the import can't match by
  // itself. The host assigns it by hand further down.
  const headers = ["Time", "Question", "Right one", "Option A", "Option B", "Question Image"];
  // 51 rows are one above the limit; the heading row doesn't count.
  const many = Array.from({ length: 51 }, (_, row) => ["30 Sec", `Question ${String(row)}?`, "A", "Yes", "No", null]);
  await upload(nora, await sheetOf("many.xlsx", [headers, ...many]));
  await expect(nora.getByText("A file can have 50 questions at most.")).toBeVisible();

  // The blank row is left out, so five rows give 4 questions: 2 valid, 1 invalid for its time
  // "soon", and 1 duplicate, as "First?" differs from "first?" in its capital alone. The missing
  // picture doesn't make "third?" invalid here; that shows when the questions are uploaded.
  const rows = [
    ["15 Sec", "first?", "A", "Right", "Wrong", `${files.url}/good.png`],
    ["soon", "second?", "A", "Right", "Wrong", null],
    [null, null, null, null, null, null],
    ["15 Sec", "First?", "A", "Right", "Wrong", null],
    ["1 Min 30 Sec", "third?", "B", "Wrong", "Right", `${files.url}/gone.png`],
  ];
  await upload(nora, await sheetOf("questions.xlsx", [headers, ...rows]));
  await nora.getByLabel("Correct Option").click();
  await nora.getByRole("option", { name: "Right one" }).click();
  await take(nora, "Check the questions");
  await expect(panel(nora).locator(".tiles li")).toContainText(["4", "2", "1", "1"]);
  await expect(panel(nora)).toContainText("The time “soon” can't be read.");
  for (const [name, questions] of [
    ["Valid", ["first?", "third?"]],
    ["Invalid", ["second?"]],
    ["Duplicate", ["First?"]],
  ] as const) {
    const download = nora.waitForEvent("download");
    await nora.getByRole("button", { name: `Download ${name} Questions` }).click();
    // The downloads put the question first, although the uploaded sheet began with the time.
    expect((await rowsOf(await download)).map(([question]) => question)).toEqual(["Question", ...questions]);
  }
  await take(nora, "Upload valid questions");
  // A picture that can't be fetched is reported but doesn't cost the question, so two questions
  // are kept. The text now begins with a capital, unlike in the sheet.
  await expect(nora.getByText("Third? – Question Image: There is nothing at this address (404)")).toBeVisible();
  await take(nora, "Okay");
  await expect(nora.getByRole("tab", { name: /My Questions/ })).toContainText("2");
  await nora.getByRole("tab", { name: "Create" }).click();
  await nora.getByRole("button", { name: /Import Excel/ }).click();
  await take(nora, "Yes");
  // The import can be opened again from its entry, with the counts and the reasons it had.
  await panel(nora)
    .getByRole("button", { name: /^questions\.xlsx.*4 questions, 1 invalid, 1 duplicate/ })
    .click();
  await expect(panel(nora)).toContainText("The time “soon” can't be read.");
  await take(nora, "Back to main menu");
  await nora.getByRole("tab", { name: /My Questions/ }).click();

  await take(nora, "Continue");
  await take(nora, "Start Trivia");
  await expect(panel(ana).getByAltText("Picture of the question")).toBeVisible();
  await expect(panel(ana)).toContainText("First?");
});
