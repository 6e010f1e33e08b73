/*
 * Follows polls in three settings: in a room with reloads, a departure and an answer that gets
 * lost, over shared slides in full screen, and on pages for people outside the room. Votes are
 * cast on one page and often checked on another, as the pages of a test share one back end. In the
 * first two tests the host writes a poll with `write` and starts it by a separate press; in the
 * third, a host without a page of the room starts questions by direct requests.
 */
import { Workbook } from "@cj-tech-master/excelts";
import type { Page, Route } from "@playwright/test";
import { Extra } from "./crowd.ts";
import { control, createMeeting, join, start } from "./meeting.ts";
import { expect, test } from "./people.ts";
import { standIn } from "./stand-in.ts";

const board = (page: Page) => page.getByRole("region", { name: "Polls" });
/**
 * The space after the letter matters: "A " finds "A Week 12" but not a name that merely begins
 * with A, such as "Add".
 */
const option = (page: Page, letter: string) => board(page).getByRole("button", { name: new RegExp(`^${letter} `) });

/**
 * Fills the dialog, which the caller must have opened, and leaves the poll saved but not started.
 * The new poll stands last on the board with the focus on its start button, so the caller can
 * press that at once.
 */
async function write(host: Page, type: "Public" | "Private", question: string, ...options: string[]) {
  const form = host.getByRole("dialog", { name: "Create Poll" });
  await form.getByRole("radio", { name: type }).check();
  await form.getByLabel("Question").fill(question);
  for (const [index, text] of options.entries()) {
    // The form opens with options A and B, so only later ones need a new field: three texts press
    // the button once, at index 2. The letters end at E, which allows five options at most.
    if (index > 1) await form.getByRole("button", { name: "Add Another Option" }).click();
    await form.getByLabel(`Option ${"ABCDE".charAt(index)}`, { exact: true }).fill(text);
  }
  await form.getByRole("button", { name: "Create Poll" }).click();
  await expect(board(host).getByRole("heading", { name: question })).toBeInViewport();
  await expect(board(host).getByRole("button", { name: "Start" }).last()).toBeFocused();
}

/**
 * Reloads and passes the device check again, with whatever devices are on by then. It doesn't wait
 * for the room, so the caller's next expectation has to. The pattern fits the button of a guest as
 * well as that of the host.
 */
async function comesBack(page: Page) {
  await page.reload();
  await page.getByRole("button", { name: /^(join|start) event$/i }).click();
}

async function endPoll(host: Page) {
  await board(host).getByRole("button", { name: "End Poll" }).click();
  await host.getByRole("alertdialog").getByRole("button", { name: "Yes" }).click();
}

test("a room votes: one vote a person, through reloads and goodbyes", async ({ person, visitor }) => {
  const [hanna, ana, bo] = [await person("Hanna Berg"), await visitor(), await visitor()];
  const meeting = await createMeeting(hanna);
  await start(hanna, meeting);
  await join(ana, meeting, "Ana");
  await join(bo, meeting, "Bo");

  await control(hanna, "Create Poll").click();
  // The second answer is typed with a small letter and two spaces. The board and the exported
  // sheet are expected to show it as "Week 14".
  await write(hanna, "Public", "When do we launch?", "Week 12", "week  14", "Not this spring");
  await board(hanna).getByRole("button", { name: "Start" }).click();
  // Remembers where the last answer lies before anybody votes, to compare once the votes are in.
  const last = await option(ana, "C").boundingBox();
  for (const [page, letter] of [
    [ana, "A"],
    [bo, "A"],
    [hanna, "B"],
  ] as const)
    await option(page, letter).click();
  for (const page of [hanna, ana, bo]) await expect(board(page)).toContainText("3 of 3 participants have voted");
  expect(await option(ana, "C").boundingBox(), "votes move no answer").toEqual(last);
  // This moves a vote and adds none: A goes from 2 to 1 and B from 1 to 2, and 2 of 3 votes make
  // 67%.
  await option(bo, "B").click();
  await expect(board(ana)).toContainText("2 votes (67%)");

  await comesBack(ana);
  await expect(option(ana, "A")).toHaveAttribute("aria-pressed", "true");
  // The voter leaves for good, but the vote stays: the result after the end is still 2 of 3, and
  // the sheet lists the name.
  await bo.close();
  await comesBack(hanna);
  await expect(board(hanna)).toContainText("You voted Option B, Week 14");
  await endPoll(hanna);
  await ana.getByRole("button", { name: "Okay, Thank you" }).click();
  await expect(board(hanna)).toContainText("2 votes (67%)");

  const download = hanna.waitForEvent("download");
  await board(hanna).getByRole("button", { name: "Export" }).click();
  const workbook = new Workbook();
  await workbook.xlsx.readFile(await (await download).path());
  const sheet = workbook.getWorksheet("Poll Results");
  // Reads the letter of an option, its text and the first two voters; row 3 is passed over.
  const column = (letter: string) => [1, 2, 4, 5].map((row) => sheet?.getCell(`${letter}${String(row)}`).text);
  expect(column("C")).toEqual(["Option A", "Week 12", "Ana", ""]);
  // Sorted, as the order of the two voters is not part of what is checked. The names then come
  // before "Option B" and "Week 14".
  expect(column("D").sort()).toEqual(["Bo", "Hanna", "Option B", "Week 14"]);

  await board(hanna).getByRole("button", { name: "Create Poll" }).click();
  // `fetch` lets the request reach the back end, which does its work, and `abort` then makes the
  // page believe that it failed.
  const loseAnswer = async (route: Route) => {
    await route.fetch();
    await route.abort();
  };
  // `times: 1` spoils only the first attempt, so the second one gets its answer.
  await hanna.route("**/poll/createPollDetail", loseAnswer, { times: 1 });
  // The pattern leaves the start of the title open, as the same locator serves below when a poll
  // is edited.
  const form = hanna.getByRole("dialog", { name: /Poll$/ });
  await form.getByLabel("Question").fill("How wos it?");
  for (const letter of ["A", "B"]) await form.getByLabel(`Option ${letter}`, { exact: true }).fill("Good");
  await form.getByRole("button", { name: "Create Poll" }).click();
  await expect(hanna.getByText("The poll could not be saved")).toBeVisible();
  await write(hanna, "Private", "How was it?", "Good", "Long"); // it is there once, as the number of polls tells below
  await board(hanna).getByRole("button", { name: "Start" }).last().click();
  await expect(board(ana)).toContainText("Only the host and presenters see who chose what");
  await option(ana, "B").click();
  // The host's count shows that the vote has arrived, so the missing count on the voter's page
  // below is not just a delay.
  await expect(board(hanna)).toContainText("1 vote (100%)");
  await expect(board(ana)).toContainText("You voted Option B, Long");
  await expect(board(ana)).not.toContainText("1 vote");
  await endPoll(hanna);

  await board(hanna).getByRole("button", { name: "Edit" }).last().click();
  await form.getByLabel("Option B", { exact: true }).fill("Too long");
  await form.getByRole("button", { name: "Update Poll" }).click();
  await expect(board(hanna)).toContainText("Too long");
  await board(hanna).getByRole("button", { name: "Delete" }).first().click();
  await hanna.getByRole("button", { name: "Yes, Delete It" }).click();
  // Two polls were saved, as the failed attempt and its repetition count as one. Deleting the
  // first leaves 1.
  await expect(board(hanna)).toContainText("Saved polls (1)");
  await expect(board(hanna)).not.toContainText("When do we launch?");
});

test("people who watch slides in full screen see what is drawn on them, and one press leads to a poll", async ({
  person,
  visitor,
}) => {
  const [hanna, ana] = [await person("Hanna Berg"), await visitor()];
  const meeting = await createMeeting(hanna, { isConferenceMode: true });
  await start(hanna, meeting);
  await join(ana, meeting, "Ana");
  await control(hanna, "Share Screen").click();
  await ana.locator("presentation-player").hover();
  await ana.getByRole("button", { name: "Full screen" }).click();
  await expect(ana.locator("full-screen-view")).toBeVisible();

  await control(hanna, "Annotate").click();
  // Raw mouse moves wait for no element, so the drawing surface must be there before the stroke
  // begins.
  await hanna.locator("#canSvg").waitFor();
  await hanna.mouse.move(500, 300);
  await hanna.mouse.down();
  // `steps: 5` sends five moves on the way instead of a single jump to the end.
  await hanna.mouse.move(700, 400, { steps: 5 });
  await hanna.mouse.up();
  await expect(ana.locator("full-screen-view #canSvg path[id^=pencil]")).toBeVisible();

  await control(hanna, "Annotate").click();
  await hanna.getByRole("button", { name: "End board" }).click();
  await control(hanna, "Create Poll").click();
  await write(hanna, "Public", "When do we launch?", "Week 12", "Week 14");
  await board(hanna).getByRole("button", { name: "Start" }).click();
  // The voter is still in full screen here and does nothing else to get out: the next line finds
  // the answers after this one press.
  await ana.getByRole("button", { name: "A poll has started. Vote" }).click();
  await option(ana, "A").click();
  await expect(board(hanna)).toContainText("1 of 2 participants have voted");
});

test("a stranger votes by link, and a strip inside another web site follows", async ({ backend, person, visitor }) => {
  const hanna = await person("Hanna Berg");
  const meeting = await createMeeting(hanna);
  // The host takes part through `Extra` with the token of the signed-in page. The token must be
  // read now, as local storage belongs to a site and this page soon moves to another one.
  const host = await Extra.join(backend.url, meeting, 0, await hanna.evaluate(() => localStorage.getItem("jwt")));
  const ask = (questionText: string) =>
    host.ask("startPoll", { pollquestionbank: [{ pollId: 1, questionText, optionA: "Yes", optionB: "No" }] });
  await ask("Lunch?");

  const frame = `<iframe width="1200" height="700" src="${backend.url}/pollforwebsite/${meeting.eventNumber}"></iframe>`;
  // Serves the frame from a server of its own, so the strip runs inside a page that isn't the
  // platform's.
  const site = await standIn({ "GET /": () => new Response(frame, { headers: { "content-type": "text/html" } }) });
  await hanna.goto(site.url);
  const strip = hanna.frameLocator("iframe");
  await expect(strip.getByText("Lunch?")).toBeVisible();

  const stranger = await visitor();
  const vote = async (email: string) => {
    await stranger.getByRole("button", { name: "B No" }).click();
    await stranger.getByLabel("Email address").fill(email);
    await stranger.getByRole("button", { name: "Submit" }).click();
  };
  await stranger.goto(`/pollforvoting/${meeting.eventNumber}`);
  await vote("nora@example.org");
  await expect(stranger.getByText("Thank you, your vote was counted")).toBeVisible();
  await expect(stranger.getByText("No - 1 votes (100%)")).toBeVisible();
  await expect(strip.getByText("100%")).toBeVisible();

  await stranger.reload();
  // Neither a reload nor other capitals make a new voter: both spellings count as one address.
  await vote("Nora@Example.org");
  await expect(stranger.getByText("You have already voted with this email.")).toBeVisible();
  // A start without questions takes the running poll away, also from the strip.
  await host.ask("startPoll", { pollquestionbank: null });
  await expect(strip.getByText("Lunch?")).toBeHidden();
  // The new question reaches the open page without a reload. It has the same `pollId` as the last,
  // yet the address that was just refused may vote again.
  await ask("Coffee?");
  await expect(stranger.getByText("Coffee?")).toBeVisible();
  await vote("nora@example.org");
  await expect(stranger.getByText("Thank you, your vote was counted")).toBeVisible();
});
