/*
 * Plays a whole webinar with a host, a presenter and three guests, and checks what they see as
 * well as what their browsers were sent. Listeners collect the incoming socket frames of four
 * pages while questions, answers, messages, a document and a poll go back and forth. The last
 * lines search these frames for texts from earlier steps that had to stay private. So the
 * listeners come before the first visit to the webinar, and a text reworded in a step has to be
 * reworded in the search too.
 */
import { readFileSync } from "node:fs";
import { devices, type Page } from "@playwright/test";
import { control, covers, createMeeting, type Meeting } from "./meeting.ts";
import { textOf } from "./pdf-text.ts";
import { emailOf, expect, test } from "./people.ts";

/** Collects everything that the back end sends a page through its socket, from its next visit on. */
function heardBy(page: Page) {
  // Handed out while still empty and filled as frames arrive, so callers keep the array and read
  // it at the end. A payload is a string or a buffer, and toString() makes text of both.
  const frames: string[] = [];
  page.on("websocket", (socket) => socket.on("framereceived", ({ payload }) => frames.push(payload.toString())));
  return frames;
}

/**
 * Enters the room directly, with the event number in the session storage. That storage belongs to
 * a tab and an origin, so the page must already show the application when this is called.
 */
async function goLive(page: Page, { eventNumber, link }: Meeting) {
  await page.evaluate((number) => sessionStorage.setItem("lseid", number), eventNumber);
  await page.goto(link.replace("/home/", "/room/"));
  await control(page, "Microphone").waitFor();
}

/**
 * Leaves the questions panel open, which the helpers below need.
 */
async function watch(guest: Page, { link }: Meeting, name: string) {
  await guest.goto(link);
  await guest.getByLabel("Full Name").fill(name);
  await guest.getByRole("button", { name: "Join Event", exact: true }).click();
  await control(guest, "Questions").click();
}

/**
 * The options are marks that stay for the next question, so naming one again takes it off. The
 * emptied field shows that the question was accepted.
 */
async function ask(guest: Page, question: string, ...options: string[]) {
  await guest.getByLabel("Type your question...").fill(question);
  if (options.length) {
    await guest.getByRole("button", { name: "Options" }).click();
    for (const name of options) await guest.getByRole("menuitemcheckbox", { name }).click();
    await guest.keyboard.press("Escape");
  }
  await guest.getByRole("button", { name: "Send", exact: true }).click();
  await expect(guest.getByLabel("Type your question...")).toHaveValue("");
}

/**
 * The lookups start from the panel, because the same question can also stand on the stage.
 */
const questions = (page: Page) => page.getByRole("complementary", { name: "Questions" });
const card = (page: Page, question: string) => questions(page).getByRole("listitem").filter({ hasText: question });
const tab = (page: Page, name: string) => questions(page).getByRole("tab", { name });

test("an audience asks, votes and is answered, and nobody's page learns what isn't meant for them", async ({
  backend,
  person,
  visitor,
}) => {
  const [hanna, elena] = [await person("Hanna Berg"), await person("Elena Rossi")];
  const [ana, bo, cy] = [
    await visitor(),
    await visitor(),
    await visitor({ ...devices["Pixel 7"], baseURL: backend.url }),
  ];
  const heard = { ana: heardBy(ana), bo: heardBy(bo), cy: heardBy(cy), hanna: heardBy(hanna) };
  const webinar = await createMeeting(hanna, {
    eventName: "Design systems",
    isWebinarMode: true,
    enableQuestionandAnswer: true,
    presenterInviteList: `${emailOf("Elena Rossi")},`,
  });
  for (const page of [hanna, elena]) await goLive(page, webinar);
  await control(hanna, "Questions").click();
  await hanna.getByRole("button", { name: "Question settings" }).click();
  // Later steps need all three: Ana asks without her name, sees a question that nobody has
  // answered yet, and votes for it.
  for (const setting of ["Allow anonymous questions", "All questions", "Attendees can upvote"])
    await hanna.getByText(setting, { exact: true }).click();
  await hanna.keyboard.press("Escape");

  await watch(ana, webinar, "Ana Lopez");
  await watch(cy, webinar, "Cy Young");
  await ask(ana, "Did you ever roll back?", "Send anonymously");
  // The words of this question and of its answer are looked for in the frames of Ana and Bo at the
  // end.
  await ask(cy, "Are you hiring?", "Send privately");
  await ask(cy, "Can we join your reviews?", "Send privately"); // takes the mark off again
  await card(ana, "Can we join your reviews?")
    .getByRole("button", { name: /^Up-vote/ })
    .click();
  // Checked on Cy's page and not on Ana's, so the vote must have travelled through the back end.
  await expect(card(cy, "Can we join your reviews?").getByRole("button", { name: "Up-vote, 1 so far" })).toBeVisible();

  // In writing, privately
  await control(elena, /^Questions/).click();
  // One, not two: the count shows that the mark was really off when Cy asked the second question.
  await tab(elena, "Private (1)").click();
  await card(elena, "Are you hiring?").getByRole("button", { name: "Type answer" }).click();
  await elena.getByLabel("Type your answer here...").fill("Two people, in spring");
  await elena.getByRole("button", { name: "Send", exact: true }).click();
  await cy.getByText(/has been answered!/).click();
  await expect(card(cy, "Are you hiring?")).toContainText("Two people, in spring");

  // By word, on everybody's stage: on the slides, and not on the faces
  await control(elena, "Share Screen").click();
  await expect(hanna.locator("presentation-player")).toBeVisible();
  await card(hanna, "Did you ever roll back?").getByRole("button", { name: "Highlight" }).click();
  const onStage = ana.getByRole("status").filter({ hasText: "Anonymous Attendee asks" });
  await expect(onStage).toContainText("Did you ever roll back?");
  // Polled, as the layout may still be moving. The slides aren't in the selector, since the
  // question may lie over them.
  await expect.poll(() => covers(hanna, "highlighted-question", "app-peer, app-me")).toBe(false);
  await card(hanna, "Did you ever roll back?").getByRole("button", { name: "Answer live" }).click();
  // Ana puts the question away on her own page while it is still being answered. It has to stay
  // hidden after "Done" as well.
  await onStage.getByRole("button", { name: "Hide" }).click();
  await card(hanna, "Did you ever roll back?").getByRole("button", { name: "Done" }).click();
  await expect(card(ana, "Did you ever roll back?")).toContainText("This question has been answered live");
  await expect(onStage).toBeHidden();

  // Written on the stage alone
  await control(hanna, "Messages").click();
  await hanna.getByRole("radio", { name: "Host and presenters" }).click();
  await hanna.getByLabel("Message the host and the presenters").fill("Five more minutes, then the demo");
  await hanna.keyboard.press("Enter");
  await elena.getByText(/sent a message to panelist/).click();
  await expect(elena.getByRole("log").getByText("Five more minutes, then the demo")).toBeVisible();

  // A document, also for those who come later
  await hanna.getByRole("button", { name: /^Documents/ }).click();
  await hanna
    .getByLabel("Documents", { exact: true })
    .last()
    .setInputFiles({ name: "Checklist.pdf", mimeType: "application/pdf", buffer: Buffer.from("%PDF-1.7 checklist") });
  await hanna.getByRole("button", { name: "Make Public" }).click();
  await expect(hanna.getByText("Everyone can download it")).toBeVisible();
  await hanna.keyboard.press("Escape");
  // Bo joins only now, so the document must come from what was kept and not from a message sent
  // when it was shared.
  await watch(bo, webinar, "Bo Berg");
  await bo.getByRole("button", { name: "Documents, 1" }).click();
  const checklist = bo.waitForEvent("download");
  await bo.getByRole("button", { name: "Download Checklist.pdf" }).click();
  expect((await checklist).suggestedFilename()).toBe("Checklist.pdf");

  // Ten seconds without a connection
  await control(ana, "Notes").click();
  await ana
    .getByRole("region", { name: "Notes" })
    .getByRole("textbox", { name: "Notes" })
    .fill("Reviews are on Thursdays");
  // Left unsent: a draft that exists only in the page would be lost if reconnecting built the page
  // anew.
  await ana.getByLabel("Type your question...").fill("Where do you keep");
  await ana.context().setOffline(true);
  await expect(ana.getByText("Connection lost")).toBeVisible();
  await ana.context().setOffline(false);
  await expect(ana.getByText("Connection lost")).toBeHidden();
  await expect(ana.getByLabel("Type your question...")).toHaveValue("Where do you keep");
  await expect(ana.getByText("Reviews are on Thursdays")).toBeVisible();

  // A vote, on a phone below its slides
  await control(hanna, "Polls").click();
  const poll = hanna.getByRole("dialog", { name: "Create Poll" });
  await poll.getByLabel("Question").fill("Shall we go on?");
  for (const letter of ["A", "B"]) await poll.getByLabel(`Option ${letter}`, { exact: true }).fill(letter);
  await poll.getByRole("button", { name: "Create Poll" }).click();
  await hanna.getByRole("region", { name: "Polls" }).getByRole("button", { name: "Start" }).click();
  await cy.getByRole("button", { name: "Close questions" }).click();
  await expect(cy.getByRole("button", { name: "Open poll" })).toBeVisible();
  // The slides and both speakers must be there first, because an overlap with missing elements
  // would prove nothing.
  await expect(cy.locator("presentation-player")).toHaveCount(1);
  await expect(cy.locator("app-peer")).toHaveCount(2);
  await expect.poll(() => covers(cy, "poll-bubble", "app-peer, presentation-player")).toBe(false);

  await control(hanna, "End Meeting").click();
  await hanna.getByRole("menuitem", { name: "Leave Meeting" }).click();
  await hanna.getByRole("button", { name: "End webinar" }).click();
  const notes = ana.waitForEvent("download");
  await ana.getByRole("button", { name: "Save my notes" }).click();
  const pdf = new Uint8Array(readFileSync(await (await notes).path()));
  // The text comes back without spaces. It holds the note alone and not the unsent question.
  expect(await textOf(pdf)).toBe("ReviewsareonThursdays");

  // Joined by line breaks, so that a text can't be found across the border of two frames.
  const text = (page: keyof typeof heard) => heard[page].join("\n");
  // No guest may get the stage's message or a mail address. Ana's name may reach only Ana,
  // although her question was on every screen, and the private question and its answer only Cy.
  for (const guest of ["ana", "bo", "cy"] as const) {
    expect(text(guest)).not.toContain("Five more minutes");
    expect(text(guest)).not.toContain("@example.com");
    if (guest !== "ana") expect(text(guest)).not.toContain("Ana Lopez");
    if (guest !== "cy") expect(text(guest)).not.toMatch(/hiring|Two people/);
  }
  // Even the host gets the anonymous question with an empty peerId. The pattern doesn't cross a
  // closing brace, so the id belongs to the same object as the question. A set takes repeated
  // frames as one, and fails if the question never came, since it would then be empty.
  const askers = text("hanna").matchAll(/"questionText":"Did you ever roll back\?"[^}]*?"peerId":"([^"]*)"/g);
  expect(new Set(Array.from(askers, ([, peerId]) => peerId))).toEqual(new Set([""]));
});
