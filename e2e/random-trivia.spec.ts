/*
 * One test follows a set of drawn questions through its whole life: drawn, changed, reloaded,
 * played and gone. The host's page is reloaded twice, before and during the game, so the state has
 * to come back from outside the page. The texts read before each step are compared with those
 * after it.
 */
import { addQuestion, take, triviaEvent } from "./game.ts";
import { createMeeting, join, start, switchGroupsOn } from "./meeting.ts";
import { expect, test } from "./people.ts";

test("a game with questions that the platform draws: one is replaced, the host reloads, and they go with the game", async ({
  person,
  visitor,
}) => {
  const [nora, ana] = [await person("Nora Petrova"), await visitor()];
  const meeting = await createMeeting(nora, triviaEvent);
  // This question of the host's own must be the one left at the end, when the drawn ones are gone.
  await addQuestion(nora, meeting, "My own?");
  await start(nora, meeting);
  await join(ana, meeting, "Ana");
  await switchGroupsOn(nora);
  const questions = nora.getByRole("button", { name: /^Q \d/ });
  // A button's first line holds the number and the second the question, so "Q 1" is dropped and
  // the text kept.
  const texts = async () => (await questions.allInnerTexts()).map((text) => text.split("\n")[1]);

  await take(nora, "Create Random Trivia");
  await take(nora, "Draw Questions");
  await expect(nora.getByText("Please Select the Categories of Questions")).toBeVisible();
  for (const name of ["Science", "Music", "Space"]) await take(nora, name);
  await take(nora, "Draw Questions");
  await expect(questions).toHaveCount(3);
  const [first, ...others] = await texts();
  await questions.first().click();
  await take(nora, "Replace this question");
  // This waits for the new question, which reading the texts at once would not. An empty text is
  // part of any text, so a missing first question fails here.
  await expect(questions.first()).not.toContainText(first ?? "");
  await nora.getByLabel("Time:").click();
  await nora.getByRole("option", { name: "5 Sec", exact: true }).click();
  const [replaced, ...kept] = await texts();
  expect(kept).toEqual(others);

  await nora.reload();
  await nora.getByRole("button", { name: "Start Event" }).click();
  await expect(questions.first()).toContainText("0:05");
  expect(await texts()).toEqual([replaced, ...others]);
  await take(nora, "Continue");
  await take(nora, "Play Trivia Now");
  await expect(ana.getByRole("region", { name: "Trivia" })).toContainText(replaced ?? "");
  await nora.reload();
  // The game must go on where it was, with the options still to be revealed.
  await nora.getByRole("button", { name: "Start Event" }).click();
  await take(nora, "Reveal Options");
  await take(nora, "Stop Trivia");
  await take(nora, "Yes, stop it");

  await take(nora, "Create Random Trivia");
  await expect(nora.getByRole("button", { name: "Draw Questions" })).toBeVisible();
  await take(nora, "Back");
  await nora.getByRole("button", { name: "Create Your Own Trivia" }).click();
  await expect(nora.getByRole("tab", { name: /My Questions/ })).toContainText("1");
});
