/*
 * Two browser scenarios about what people change in their own account. The first keeps a meeting
 * running in one page, changes everything in a second page of the same browser context, and has
 * the account signed in once more in a separate browser, so each change is checked both where it
 * is made and where it has to arrive. The second follows a phone number and a payment key from
 * typing to the stored result. The helpers drive the forms by role and label, and their order
 * counts: the zone and formats set first decide which texts are expected later.
 */
import { TZDate } from "@date-fns/tz";
import type { Page } from "@playwright/test";
import { addDays, format } from "date-fns";
import { control, createMeeting, join, seesAndHears, start, withCamera } from "./meeting.ts";
import { emailOf, expect, password, test } from "./people.ts";

/**
 * Must differ from the shared password, as the test expects the old one to be refused and this one
 * to be accepted.
 */
const newPassword = "Tokyo2026!";

/**
 * Matches only the beginning of the button's name, so it still works after the first name has
 * changed.
 */
async function openFromMenu(page: Page, item: string) {
  await page.getByRole("button", { name: /^Account of/ }).click();
  await page.getByRole("menuitem", { name: item }).click();
}

/**
 * Submits the form without waiting for an outcome, because some calls expect a refusal. Each
 * caller checks the result itself.
 */
async function signIn(page: Page, fullName: string, word: string, isShared = false) {
  await page.goto("/login");
  await page.getByLabel("Email").fill(emailOf(fullName));
  await page.getByLabel("Password").fill(word);
  if (isShared) await page.getByLabel("This is a shared computer").check();
  await page.getByRole("button", { name: "Sign in" }).click();
}

/** Changes the time zone by keyboard, as somebody who only knows the name of a city. */
async function moveToTokyo(page: Page) {
  await openFromMenu(page, "General settings");
  const zone = page.getByRole("combobox", { name: "Time Zone" });
  // Raw mouse events go to wherever the pointer is and don't wait for the field as click() would.
  // So the pointer is placed first, and then the field is awaited.
  await zone.hover();
  await expect(zone).toBeEnabled();
  await Promise.all([page.mouse.down(), page.mouse.up(), page.keyboard.type("tok")]); // without a moment between them
  // A list as the expected value also checks the number of options: "tok" has to leave exactly
  // one.
  await expect(page.getByRole("option")).toHaveText(["GMT+09:00 (Asia, Tokyo)"]);
  // Enter takes the marked option, so the mark has to be there before the key is pressed.
  await expect(page.getByRole("option")).toHaveClass(/active/);
  await page.keyboard.press("Enter");
  await expect(zone).toHaveValue("GMT+09:00 (Asia, Tokyo)");
  // Later steps rely on both choices: times are expected as 21:30, and the start date is typed as
  // year/month/day.
  for (const [field, choice] of [
    ["Time Format", "24 hour"],
    ["Date Format", "yyyy/mm/dd"],
  ] as const) {
    await page.getByLabel(field).click();
    await page.getByRole("option", { name: choice }).click();
  }
  await page.getByRole("button", { name: "Save Changes" }).click();
  await expect(page.getByRole("dialog")).toBeHidden();
}

/** Types an event into the form and checks that the card shows the same. */
async function planForTen(page: Page) {
  await page.getByRole("button", { name: "Create event" }).click();
  await page.getByRole("button", { name: /^Schedule/ }).click();
  const form = page.getByRole("dialog", { name: "Schedule a meeting" });
  await form.getByLabel("Event name").fill("Breakfast");
  // Tomorrow as Tokyo counts it. At 20:00 UTC on 5 May it is already 6 May there, so this gives 7
  // May. Being tomorrow, ten o'clock is still ahead at whatever hour the test runs.
  const day = format(addDays(new TZDate(Date.now(), "Asia/Tokyo"), 1), "yyyy/MM/dd");
  await form.getByRole("textbox", { name: "Start Date" }).fill(day);
  await form.getByRole("textbox", { name: "Start time" }).fill("10:00");
  await form.getByRole("button", { name: "Create Event" }).click();
  await expect(form).toBeHidden();
  const card = page.getByRole("tabpanel").getByRole("listitem").filter({ hasText: "Breakfast" });
  // Only the start was typed. The end, two hours later, is the form's own.
  await expect(card).toContainText("10:00 - 12:00");
}

/**
 * Waits for the file chooser before clicking, or the event could be missed. A screenshot of the
 * page serves as a real PNG. It returns once the dialog is gone, so it can be called twice in a
 * row.
 */
async function choosePicture(page: Page, answer: "Save Image" | "Cancel") {
  const [chooser] = await Promise.all([
    page.waitForEvent("filechooser"),
    page.getByRole("button", { name: "Upload picture" }).click(),
  ]);
  await chooser.setFiles({ name: "me.png", mimeType: "image/png", buffer: await page.screenshot() });
  const crop = page.getByRole("dialog", { name: "Choose what to show" });
  await expect(crop.getByRole("button", { name: "Save Image" })).toBeEnabled();
  await crop.getByRole("button", { name: answer }).click();
  await expect(crop).toBeHidden();
}

test("a new zone, name, picture and password hold at once, and the running meeting goes on", async ({
  person,
  visitor,
}) => {
  // Seven or eight hours behind Tokyo, so a page that still used the browser's zone would show
  // another hour.
  const stockholm = { timezoneId: "Europe/Stockholm" };
  const [room, elsewhere, guest] = [await person("Maya", stockholm), await visitor(), await visitor()];
  await signIn(elsewhere, "Maya", password);
  await expect(elsewhere).toHaveURL("/dashboard");
  const startTime = Date.now() - 60_000;
  const meeting = await createMeeting(room, { startTime });
  await start(room, meeting, withCamera);
  await join(guest, meeting, "Grace Mbeki", withCamera);

  // A page of the same context shares the cookies of the meeting's page, so both belong to one
  // session.
  const maya = await room.context().newPage();
  await maya.goto("/dashboard");
  await moveToTokyo(maya);
  // A start at 12:30 UTC is expected as 21:30 here, and as 09:30 PM in the invitation below.
  const inTokyo = format(new TZDate(startTime, "Asia/Tokyo"), "HH:mm");
  await expect(maya.getByRole("tabpanel").getByText(`${inTokyo} - `)).toBeVisible();
  await expect(maya.getByRole("complementary", { name: "Calendar" }).getByText(`${inTokyo} - `)).toBeVisible();
  // The clipboard can only be read by a page that has the focus.
  await room.bringToFront();
  await control(room, "Invite").click();
  await room.getByRole("button", { name: "Copy invitation" }).click();
  const invitation = await room.evaluate(() => navigator.clipboard.readText());
  expect(invitation).toContain(`Event Time: ${format(new TZDate(startTime, "Asia/Tokyo"), "hh:mm a")}`);

  await maya.bringToFront();
  await planForTen(maya);
  await openFromMenu(maya, "Edit Profile");
  await maya.getByLabel("First name").fill("José");
  await choosePicture(maya, "Save Image");
  // Giving up a second picture mustn't take the first away: the account button still needs an
  // image after the reload.
  await choosePicture(maya, "Cancel");
  await maya.getByRole("button", { name: "Save changes" }).click();
  await expect(maya.getByText("Profile Updated!")).toBeVisible();
  await expect(maya.getByRole("dialog")).toBeHidden();
  await maya.reload();
  await expect(maya.getByRole("button", { name: "Account of José" }).locator("img")).toBeVisible();

  await openFromMenu(maya, "Change Password");
  await maya.getByLabel("Current password").fill("a guess");
  // Without an exact match, the label "Confirm New Password" would fit as well, and the locator
  // would be ambiguous.
  await maya.getByLabel("New password", { exact: true }).fill(newPassword);
  await maya.getByLabel("Confirm New Password").fill(newPassword);
  const change = maya.getByRole("button", { name: "Change password" });
  await change.click();
  await expect(maya.getByRole("alert")).toHaveText(/Wrong password/);
  await maya.getByLabel("Current password").fill(password);
  await change.click();
  await expect(maya.getByText("Password updated successfully!")).toBeVisible();
  // This browser has done nothing since its sign-in. The refresh makes it find out that the
  // changed password ended its session.
  await elsewhere.getByRole("button", { name: "Refresh" }).click();
  await expect(elsewhere.getByText("You were signed out")).toBeVisible();
  await signIn(elsewhere, "Maya", password);
  await expect(elsewhere.getByRole("alert")).toContainText("Wrong email address or password");
  await signIn(elsewhere, "Maya", newPassword, true);
  await expect(elsewhere).toHaveURL("/dashboard");
  await elsewhere.reload();
  await expect(elsewhere).toHaveURL("/dashboard");
  await elsewhere.context().clearCookies(); // as a browser does that is closed
  await elsewhere.reload();
  await expect(elsewhere).toHaveURL("/login");

  await openFromMenu(maya, "Log Out");
  // The meeting's page shares this session, hence the warning. "Not now" keeps the session for the
  // last checks.
  await expect(maya.getByRole("alertdialog")).toContainText("You are in an event in another window");
  await maya.getByRole("button", { name: "Not now" }).click();

  await maya.close();
  // The name looked for is still Maya, although the profile says José by now.
  await seesAndHears(guest, "Maya");
  await seesAndHears(room, "Grace Mbeki");
});

test("a number is proved by the code from the mail, and a payment key is never seen again", async ({ person }) => {
  const ana = await person("Ana Lopez");
  await openFromMenu(ana, "Edit Profile");
  const profile = ana.getByRole("dialog", { name: "Edit profile" });
  await profile.getByRole("button", { name: "Add Mobile" }).click();
  // Typed on the keyboard and not into a locator, so the new field has to take the focus by
  // itself.
  await ana.keyboard.type("+46 70 174 06 05");
  await ana.keyboard.press("Enter");
  await expect(profile.getByText("Enter the code sent to +46 70 174 06 05")).toBeVisible();
  await ana.keyboard.type("12");
  await ana.keyboard.press("Enter");
  await expect(profile.getByRole("alert")).toContainText("This code isn't right");
  await profile.getByRole("button", { name: "Close" }).click(); // to look for it
  await openFromMenu(ana, "Edit Profile");
  await profile.getByRole("button", { name: "Add Mobile" }).click();
  await ana.keyboard.type("+46 70 174 06 05");
  await ana.keyboard.press("Enter");
  await expect(profile.getByRole("alert")).toContainText("before the next code");
  const [mail] = await Promise.all([
    ana.waitForEvent("popup"),
    profile.getByRole("link", { name: "Read the code in your emails" }).click(),
  ]);
  // Without a match the code becomes empty, and the check of the saved number fails.
  const [code = ""] = /\d{6}/.exec(await mail.locator(".mail").innerText()) ?? [];
  await mail.close();
  await profile.getByLabel("Code").fill(code);
  await ana.keyboard.press("Enter");
  await expect(profile.getByLabel("Mobile Number")).toHaveValue("+46 70 174 06 05");

  await profile.getByRole("button", { name: "Close" }).click();
  await ana.getByRole("button", { name: "Billing" }).click();
  await ana.getByRole("link", { name: "Payment settings" }).click();
  await ana.getByLabel("Secret key").fill(" pk_test_51Hx4242");
  await ana.getByRole("button", { name: "Authorize" }).click();
  await expect(ana.getByText("This isn't a secret key")).toBeVisible();
  await ana.getByLabel("Secret key").fill("");
  // Inserts the text in one go, as pasting does, with Enter right behind it. The spaces around the
  // key mustn't matter.
  await Promise.all([ana.keyboard.insertText(" sk_test_51Hx4242 "), ana.keyboard.press("Enter")]);
  await expect(ana.getByText("Success!")).toBeVisible();
  await ana.reload();
  await expect(ana.getByText("sk_test_…4242")).toBeVisible();
  // Searches the whole HTML for the middle of the key, which the short form leaves out. After the
  // reload, nothing typed is left in the page.
  expect(await ana.content()).not.toContain("51Hx");
  await ana.getByRole("button", { name: "Disconnect" }).click();
  await ana.getByRole("alertdialog").getByRole("button", { name: "Disconnect" }).click();
  await expect(ana.getByText("Not Connected")).toBeVisible();
});
