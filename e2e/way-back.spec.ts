/*
 * Checks two ways out of an event that lie outside its page: the browser's back button and the
 * close button of the app's window. Notes outlast both. The first test goes back step by step in a
 * guest's narrow browser window. The second asks the app's window to close twice, as the first
 * request ends just the event.
 */
import { test } from "./desktop-app.ts";
import { enter, hostInApp } from "./live-webinar.ts";
import { control, createMeeting } from "./meeting.ts";
import { expect } from "./people.ts";

test("the way back closes what covers a small window, then asks; notes are back with who joins again", async ({
  person,
  visitor,
}) => {
  const hanna = await person("Hanna Berg");
  const ana = await visitor({ viewport: { width: 800, height: 700 } });
  const webinar = await createMeeting(hanna, {
    eventName: "Design systems",
    isWebinarMode: true,
    enableQuestionandAnswer: true,
  });
  await enter(hanna, webinar);
  await ana.goto(webinar.link);
  await ana.getByLabel("Full Name").fill("Ana Lopez");
  await ana.getByRole("button", { name: "Join Event", exact: true }).click();
  await control(ana, "Notes").click();
  const notes = ana.getByRole("region", { name: "Notes" }).getByRole("textbox", { name: "Notes" });
  await notes.fill("Reviews are on Thursdays");
  // After Escape, Tab moves the focus out of the text box, here to the Discard button, instead of
  // being taken as typing.
  await notes.press("Escape");
  await ana.keyboard.press("Tab");
  await expect(ana.getByRole("button", { name: "Discard" })).toBeFocused();

  const goBack = async () => {
    await ana.goBack();
    await ana.waitForURL("**/room/**"); // the address is put back
  };
  await control(ana, "Questions").click();
  const questions = ana.getByRole("complementary", { name: "Questions" });
  await expect(questions).toBeVisible();
  await goBack();
  await expect(questions).toBeHidden();
  await goBack();
  const question = ana.getByRole("alertdialog");
  await expect(question).toContainText("Leave the event?");
  // Going back while the question is open means staying: it closes and the notes are still there.
  // One more step back asks anew.
  await goBack();
  await expect(question).toBeHidden();
  await expect(notes).toHaveText("Reviews are on Thursdays");
  await goBack();
  await question.getByRole("button", { name: "Leave" }).click();

  await expect(ana.getByText("You left Design systems")).toBeVisible();
  await expect(ana.getByRole("button", { name: "Save my notes" })).toBeVisible();
  await ana.getByRole("button", { name: "Join again" }).click();
  await expect(notes).toHaveText("Reviews are on Thursdays");
});

test("the app's X leaves an event as its button does, and then closes the window", async ({ app }) => {
  const { room } = await hostInApp(app);
  await control(room, "Notes").click();
  await room.getByRole("textbox", { name: "Notes" }).fill("Reviews are on Thursdays");
  // Without a listener Playwright dismisses dialogs by itself, which would interfere with the
  // app's own answer.
  room.on("dialog", () => {}); // the app answers itself
  await room.close({ runBeforeUnload: true });
  await expect(room.getByRole("button", { name: "Save my notes" })).toBeVisible();
  // A close with `runBeforeUnload` doesn't wait until the page is gone, so the wait for the event
  // starts along with the request.
  await Promise.all([room.waitForEvent("close"), room.close({ runBeforeUnload: true })]);
});
