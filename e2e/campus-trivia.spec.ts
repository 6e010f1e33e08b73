import type { Page } from "@playwright/test";
import { addQuestion, campusEvent, leaveTab, take } from "./game.ts";
import { createMeeting, join, perceive, start } from "./meeting.ts";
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
  await take(nora, "Yes, finish it");
  await hearsHost();
  await expect(nora.getByRole("tab", { name: /My Questions/ })).toBeVisible();
  await expect(panel(ana)).toContainText("Thank you for playing the Trivia.");
});
