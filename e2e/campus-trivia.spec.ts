import type { Page } from "@playwright/test";
import { addQuestion, campusEvent, leaveTab, take } from "./game.ts";
import { control, createMeeting, join, perceive, smallWindow, start } from "./meeting.ts";
import { expect, test } from "./people.ts";
import { rowsOf } from "./sheet.ts";

const panel = (page: Page) => page.getByRole("region", { name: "Trivia" });
const choose = (page: Page, name: string) => panel(page).getByRole("button", { name }).click();

test("everybody plays alone: one finishes, one runs out of time, one leaves the tab too often", async ({
  person,
  visitor,
  backend,
}) => {
  const [nora, ana, bo, cy] = [await person("Nora Petrova"), await visitor(), await visitor(), await person("Cy Lund")];
  const meeting = await createMeeting(nora, campusEvent);
  await addQuestion(nora, meeting, "First?", 30_000);
  await addQuestion(nora, meeting, "Second?", 30_000, {
    questionVideoMediaType: "m3u8",
    questionVideo: `${backend.url}/streams/film/film.m3u8`,
    startTimeDuration: "00:00:20",
    endTimeDuration: "00:00:50",
  });
  await start(nora, meeting);
  await join(ana, meeting, "Ana", false);
  await join(bo, meeting, "Bo", false);
  await join(cy, meeting, "Cy", false);
  await nora.getByRole("button", { name: "Create Your Own Trivia" }).click();
  await take(nora, "Continue");
  await expect(panel(nora)).toContainText("1:00 minutes for all of them");
  await expect(nora.getByRole("button", { name: "Start Trivia", exact: true })).toBeEnabled();
  await nora.reload();
  await nora.getByRole("button", { name: "Start Event" }).click();
  await expect(panel(nora)).toContainText("1:00 minutes for all of them");
  await take(nora, "Start Trivia");

  await expect(panel(ana)).toContainText("First?");
  await expect(panel(nora)).toContainText("Remaining Player to Complete Trivia: 3 / 3");
  await expect(ana.getByRole("button", { name: "Messages" })).toBeHidden();
  const hearsHost = () => expect.poll(async () => (await perceive(ana))["Nora"]?.loudness).toBeGreaterThan(0.01);
  await hearsHost();
  await choose(ana, "Wrong");
  await choose(ana, "Right");
  await choose(ana, "Next Question");
  await expect(panel(ana)).toContainText("Second?");
  await choose(bo, "Right");
  await choose(bo, "Next Question");
  await choose(bo, "Play video");
  const place = () => bo.locator("campus-clip video").evaluate((video: HTMLVideoElement) => video.currentTime);
  await expect.poll(place).toBeGreaterThan(20);
  const topOf = async (selector: string) => (await panel(bo).locator(selector).first().boundingBox())?.y ?? 0;
  expect(await topOf("campus-clip"), "what is asked about stands above the answers").toBeLessThan(
    await topOf(".options"),
  );

  await choose(cy, "Right");
  for (const left of ["3 more times", "2 more times", "1 more time"]) {
    await leaveTab(cy);
    await expect(cy.getByRole("alertdialog")).toContainText(left);
  }
  await leaveTab(cy);
  await expect(panel(cy)).toContainText("your test was submitted automatically");

  await choose(ana, "Wrong");
  await expect(panel(nora).getByRole("listitem").first()).toContainText("1/2");
  await backend.kill();
  await backend.start();
  await ana.reload();
  await ana.getByRole("button", { name: /^join event$/i }).click();
  await expect(panel(ana)).toContainText("Second?");
  await expect(panel(ana).getByRole("button", { name: "Wrong", pressed: true })).toBeVisible();
  await choose(ana, "Right");
  await choose(ana, "Finish");
  await expect(panel(ana)).toContainText("Thank you for playing the Trivia.");
  await expect(panel(ana).getByRole("listitem").first()).toContainText("Ana");
  await expect(panel(ana)).not.toContainText("2/2");
  await expect(panel(bo)).toContainText("Thank you for playing the Trivia.");

  await expect(panel(nora)).not.toContainText("Remaining Player");
  await expect(panel(nora).getByRole("listitem")).toContainText(["2/2", "1/2", "1/2"]);
  const download = nora.waitForEvent("download");
  await choose(nora, "Download results");
  const rows = await rowsOf(await download);
  expect(rows[1]?.slice(2)).toEqual(expect.arrayContaining(["Ana (guest)", "Bo (guest)", "Cy (cy.lund@example.com)"]));
  expect(rows[5]?.filter(Boolean)).toEqual(["Answers : correct/total", "2/2", "1/2", "1/2"]);
  await take(nora, "Finish Trivia");
  const saved = nora.waitForEvent("download");
  await take(nora, "Yes, finish it");
  await hearsHost();
  expect((await rowsOf(await saved))[5]).toEqual(rows[5]);
  await expect(control(nora, "New group"), "there were no groups before").toBeHidden();
  await expect(control(nora, "Announcement")).toHaveAttribute("aria-pressed", "false");
  await expect(nora.getByRole("tab", { name: /My Questions/ })).toBeVisible();
  await expect(panel(ana)).toContainText("Thank you for playing the Trivia.");
});

test("a test begins right after a poll and is stopped when the bell rings: all answers are in a file", async ({
  person,
  visitor,
}) => {
  const [nora, ana, bo] = [await person("Nora Petrova"), await visitor(), await visitor(smallWindow)];
  const meeting = await createMeeting(nora, campusEvent);
  await addQuestion(nora, meeting, "First?", 30_000);
  await addQuestion(nora, meeting, "Second?", 30_000);
  await start(nora, meeting);
  await join(ana, meeting, "Ana", false);
  await join(bo, meeting, "Bo", false);

  await control(nora, "Create Poll").click();
  const form = nora.getByRole("dialog", { name: "Create Poll" });
  await form.getByLabel("Question").fill("Lunch?");
  await form.getByLabel("Option A", { exact: true }).fill("Pizza");
  await form.getByLabel("Option B", { exact: true }).fill("Sushi");
  await form.getByRole("button", { name: "Create Poll" }).click();
  const poll = (page: Page) => page.getByRole("region", { name: "Polls" });
  await poll(nora).getByRole("button", { name: "Start" }).click();
  await poll(ana).getByRole("button", { name: /^A / }).click();
  await expect(poll(bo)).toContainText("1 vote");
  await poll(nora).getByRole("button", { name: "End Poll" }).click();
  await nora.getByRole("alertdialog").getByRole("button", { name: "Yes" }).click();
  await expect(bo.getByText("Pizza: 1 vote (100%)")).toBeVisible();

  await expect(panel(nora)).toContainText("2 questions");
  await nora.getByRole("button", { name: "Create Your Own Trivia" }).click();
  await take(nora, "Continue");
  await take(nora, "Start Trivia");
  for (const page of [ana, bo]) await choose(page, "Right");
  await choose(ana, "Next Question");
  await choose(ana, "Wrong");
  await choose(ana, "Finish");
  await expect(panel(nora)).toContainText("Remaining Player to Complete Trivia: 1 / 2");
  await take(nora, "Stop Trivia");
  await expect(nora.getByText("The answers are saved as a file.")).toBeVisible();
  const saved = nora.waitForEvent("download");
  await take(nora, "Yes, stop it");
  const rows = await rowsOf(await saved);
  expect(rows[5]?.filter(Boolean)).toEqual(["Answers : correct/total", "1/2", "1/2"]);
});
