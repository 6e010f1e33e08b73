/*
 * Plays whole trivia games through browser pages, a host's and those of guests, and checks what
 * each side sees after each move. The host's clicks drive the game in a fixed order: reveal the
 * options, reveal the answer, go on to the next question, finish. Guests only answer, so a guest's
 * click has to come between the first two of these. The first test runs three questions between
 * two groups, with reloads and a late guest on the way. The second is about a private game on a
 * phone, and about one that is stopped.
 */
import { devices, type Page } from "@playwright/test";
import type { GroupRecord } from "../protocol/room/group-record.ts";
import { Extra } from "./crowd.ts";
import { addQuestion, take, triviaEvent } from "./game.ts";
import { control, createMeeting, enterDeviceCheck, join, passDeviceCheck, start, switchGroupsOn } from "./meeting.ts";
import { expect, test } from "./people.ts";

/**
 * Needs the page that "Create Your Own Trivia" opens. The right answer goes into option A, so a
 * later "selected option A" means the right one. "Question" and "A" are matched exactly, because
 * Playwright otherwise accepts any label or name that contains them.
 */
async function writeQuestion(host: Page, question: string, right: string, wrong: string) {
  await host.getByRole("button", { name: /Write Questions/ }).click();
  await host.getByLabel("Question", { exact: true }).fill(question);
  await host.getByLabel("Option A").fill(right);
  await host.getByLabel("Option B").fill(wrong);
  await host.getByLabel("Correct Option").click();
  await host.getByRole("option", { name: "A", exact: true }).click();
  await host.getByLabel("Answer Time").click();
  await host.getByRole("option", { name: "15 Sec" }).click();
  await host.getByRole("button", { name: "Save & Add Another Question" }).click();
}

const step = (host: Page, name: string) => host.getByRole("button", { name, exact: true });
const panel = (page: Page) => page.getByRole("region", { name: "Trivia" });
const option = (page: Page, name: string) => panel(page).getByRole("button", { name });

/**
 * After a reload the page asks again before it enters the room. The pattern takes the button of a
 * guest ("Join event") as well as that of a host ("Start event"), in any case.
 */
async function reload(page: Page) {
  await page.reload();
  await page.getByRole("button", { name: /^(join|start) event$/i }).click();
}

test("a game night: two groups, three questions, a host who reloads, a guest who comes late", async ({
  person,
  visitor,
  backend,
}) => {
  const [nora, ana, bo, eva] = [await person("Nora Petrova"), await visitor(), await visitor(), await visitor()];
  const meeting = await createMeeting(nora, triviaEvent);
  await start(nora, meeting);
  await join(ana, meeting, "Ana");
  await join(bo, meeting, "Bo");
  // Eva stops at the device check and comes in only during the second question.
  await enterDeviceCheck(eva, meeting, "Eva");
  await Extra.join(backend.url, meeting, 1); // plays with Ana
  const cy = await Extra.join(backend.url, meeting, 2);
  await switchGroupsOn(nora);
  await control(bo, "New group").click();
  // The new group has to exist before the groups are asked for, since the last one in that list is
  // taken as the group that Cy moves to.
  await expect(bo.locator("group-name-panel")).toHaveCount(2);
  const groups = (await cy.ask("getAllGroups")) as unknown as GroupRecord[];
  await cy.ask("changeGroup", { myGid: "anything", newGid: groups.at(-1)?.id ?? "" });

  await nora.getByRole("button", { name: "Create Your Own Trivia" }).click();
  // Typed with a small first letter, while the panel is expected to say "Which". The comparison
  // minds case, so this checks the capital too.
  await writeQuestion(nora, "which planet has the shortest day?", "Jupiter", "Mars");
  await expect(nora.getByText("Your question has been saved.")).toBeVisible();
  await addQuestion(nora, meeting, "Second?");
  await addQuestion(nora, meeting, "Third?");
  await nora.getByRole("tab", { name: /My Questions/ }).click();
  await expect(nora.getByRole("tab", { name: /My Questions/ })).toContainText("3");
  await take(nora, "Continue");
  await expect(nora.getByText("2 groups will play.")).toBeVisible();
  await ana.setViewportSize({ width: 1200, height: 800 });
  await control(ana, /^Attendees/).click(); // here it would lie over the questions
  await take(nora, "Start Trivia");

  await expect(panel(ana)).toContainText("Get ready");
  await expect(panel(ana)).toContainText("Which planet has the shortest day?");
  await expect(option(ana, "Jupiter")).toBeHidden();
  await take(nora, "Reveal Options");
  await option(ana, "Mars").click();
  await option(bo, "Mars").click();
  // Ana changes her mind while the question is open, and her last choice counts: Jupiter is option
  // A.
  await option(ana, "Jupiter").click();
  await expect(panel(ana)).toContainText("Ana has selected option A.");
  await reload(nora); // while the time runs
  await expect(panel(nora)).toContainText("Which planet has the shortest day?");
  await take(nora, "Reveal Correct Answer");
  await expect(panel(ana)).toContainText("Correct Answer.");
  await expect(panel(bo)).toContainText("Sorry! Incorrect Answer.");
  await expect(bo.locator("path.result.wrong")).toHaveCount(1);

  await take(nora, "Next Question");
  await take(nora, "Reveal Options");
  await option(bo, "Right").click();
  await passDeviceCheck(eva);
  await expect(panel(eva)).toContainText("Second?");
  // Waits until the answer can be revealed, so that the second reload meets another state of the
  // game than the first.
  await expect(step(nora, "Reveal Correct Answer")).toBeEnabled();
  await reload(nora); // after it
  await take(nora, "Reveal Correct Answer");

  await take(nora, "Next Question");
  await take(nora, "Reveal Options");
  await option(bo, "Right").click();
  await take(nora, "Reveal Correct Answer");
  await expect(panel(bo)).toContainText("Congratulations! You placed");
  // Bo's group was wrong once and right twice, which makes 2/3. Ana's group had only the first
  // question right, so Bo's leads the list.
  await expect(panel(bo).getByRole("listitem").first()).toContainText("2/3");
  await option(bo, "View Correct Answer").click();
  await expect(panel(bo)).toContainText("Quiz Results");

  // Listens before the click, as a download that begins earlier than the listener would be missed.
  const download = nora.waitForEvent("download");
  await step(nora, "Download results").click();
  expect((await download).suggestedFilename()).toContain("Trivia_QuizResult");
  await take(nora, "Finish Trivia");
  await take(nora, "Yes, finish it");
  await expect(nora.getByRole("tab", { name: /My Questions/ })).toBeVisible();
  await expect(panel(bo)).toContainText("Quiz Results"); // they stay until their reader leaves
});

test("a private game keeps its results to the host, and a stopped one says so", async ({
  backend,
  person,
  visitor,
}) => {
  const [nora, ana] = [await person("Nora Petrova"), await visitor({ ...devices["Pixel 7"], baseURL: backend.url })];
  const meeting = await createMeeting(nora, triviaEvent);
  await addQuestion(nora, meeting, "Only one?");
  await start(nora, meeting);
  await switchGroupsOn(nora);
  await nora.getByRole("button", { name: "Create Your Own Trivia" }).click();
  await take(nora, "Continue");
  await nora.getByRole("switch", { name: "Private Trivia" }).click();
  // Nobody has joined yet, so this start is refused with a message. The same button works once Ana
  // is in.
  await take(nora, "Start Trivia");
  await expect(nora.getByText("Please wait until someone joins the meeting.")).toBeVisible();

  await ana.goto(meeting.link);
  await ana.getByLabel("Full Name").fill("Ana");
  await ana.getByRole("button", { name: "Join Event", exact: true }).click(); // a phone has no device check
  // The microphone button shows that Ana is in the room, which the next start depends on.
  await control(ana, "Microphone").waitFor();
  await take(nora, "Start Trivia");
  await take(nora, "Reveal Options");
  await option(ana, "Right").click();
  await ana.getByRole("button", { name: "Collapse the trivia panel" }).click();
  const widths = () => ana.locator("person-tile").evaluateAll((tiles) => tiles.map((tile) => tile.clientWidth));
  // Polls because the tiles take their new size some time after the panel collapses. The narrowest
  // one counts.
  await expect.poll(async () => Math.min(...(await widths()))).toBeGreaterThanOrEqual(140);
  await ana.getByRole("button", { name: "Open the trivia panel" }).click();
  await take(nora, "Reveal Correct Answer");
  await expect(panel(ana)).toContainText("Only the host sees the results of this game.");
  await expect(panel(nora).getByRole("listitem")).toContainText("1/1");
  await take(nora, "Finish Trivia");
  await take(nora, "Yes, finish it");

  await take(nora, "Continue");
  await take(nora, "Start Trivia");
  await take(nora, "Stop Trivia");
  await take(nora, "Yes, stop it");
  await expect(ana.getByText("Sorry, Host has stopped the trivia")).toBeVisible();
  // Unlike a finished game, whose results stay open for guests, a stopped one takes the panel
  // away.
  await expect(panel(ana)).toBeHidden();
});
