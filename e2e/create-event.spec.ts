/*
 * Creates events through the site's own forms, from a newcomer's first one to a scheduled one that
 * is invited to, opened by its link and edited. The scheduled event is followed between a host and
 * a guest in different time zones, and its expected times all derive from one instant, `start`,
 * not from the test machine's zone. Its steps build on each other, so their order matters.
 */
import { TZDate } from "@date-fns/tz";
import { addDays, format, set } from "date-fns";
import type { Page } from "@playwright/test";
import { emailOf, expect, test } from "./people.ts";

test("a new user stands in a rapid event's room", async ({ visitor }) => {
  const page = await visitor();
  await page.goto("/signup");
  await page.getByLabel("Full name").fill("Maya Lindqvist");
  await page.getByLabel("Email").fill("maya@example.com");
  await page.getByLabel("Password").fill("a good password");
  await page.getByRole("button", { name: "Create account" }).click();
  await page.getByRole("button", { name: "Create event" }).click();
  await page.getByRole("button", { name: /^Rapid/ }).click();
  // Waits until the form has its number; the Enter below would otherwise submit it too early.
  await expect(page.getByLabel("Event ID", { exact: true })).toHaveValue(/^\d+$/);
  // Enter goes to whatever has the focus, so this is what makes the key press submit the form.
  await expect(page.getByLabel("Event name")).toBeFocused();
  await page.keyboard.press("Enter");
  await expect(page).toHaveURL(/\/room\/\d+\?pwd=\w+$/);
  await expect(page.getByRole("dialog", { name: "Start a meeting now" })).toBeHidden();
});

test("the browser's way back closes a form before it leaves the page, and asks first", async ({ person }) => {
  const host = await person("Maya Lindqvist");
  // Gives the history an entry before the dashboard, for the last step back to land on.
  await host.goto("/joinevent");
  await host.getByRole("link", { name: "My Events" }).click();
  await host.getByRole("button", { name: "Create event" }).click();
  await host.getByRole("button", { name: /^Schedule/ }).click();
  const form = host.getByRole("dialog", { name: "Schedule a meeting" });
  await form.getByLabel("Event name").fill("Quarterly planning");
  const question = host.getByRole("alertdialog");
  // A step back that the form takes for itself must leave the address unchanged. It is called
  // three times: the question is declined, then accepted, and the third step closes the dialog
  // that is left under the form.
  const back = async () => {
    await host.goBack();
    await expect(host).toHaveURL("/dashboard");
  };
  await back();
  await question.getByRole("button", { name: "Keep editing" }).click();
  await expect(question).toBeHidden();
  await expect(form.getByLabel("Event name")).toHaveValue("Quarterly planning");
  await back();
  await question.getByRole("button", { name: "Go back" }).click();
  await expect(form).toBeHidden();
  await back();
  await expect(host.getByRole("dialog")).toBeHidden();
  await host.goBack();
  await expect(host).toHaveURL("/joinevent");
});

test("an event for tomorrow is told to a guest in the guest's time, and changes", async ({ person, visitor }) => {
  const host = await person("Asha Rao", { timezoneId: "Asia/Kolkata" });
  const guest = await person("Bo Chen", { timezoneId: "America/New_York" });
  // `TZDate` keeps its zone through `addDays` and `set`, so this is 21:00 tomorrow on the host's
  // clock. That is 15:30 UTC, which New York shows as 11:30 AM in summer time and 10:30 AM in
  // winter.
  const start = set(addDays(new TZDate(Date.now(), "Asia/Kolkata"), 1), { hours: 21, minutes: 0, seconds: 0 });

  await host.getByRole("button", { name: "Create event" }).click();
  await host.getByRole("button", { name: /^Schedule/ }).click();
  const form = host.getByRole("dialog", { name: "Schedule a meeting" });
  const name = form.getByRole("textbox", { name: "Event name" });
  // A name of nothing but spaces has to count as empty.
  await name.fill("   ");
  await form.getByRole("button", { name: "Create Event" }).click();
  await expect(form.getByText("Please enter event name.")).toBeVisible();
  await name.fill("Quarterly planning");
  await form.getByRole("textbox", { name: "Start Date" }).fill(format(start, "dd/MM/yyyy"));
  await form.getByRole("textbox", { name: "Start time" }).fill("9:00 pm");
  await form.getByRole("button", { name: "Open end time picker" }).click();
  await host.getByRole("option", { name: "10:30 PM" }).click();
  await form.getByRole("textbox", { name: "To", exact: true }).fill(`Bo Chen <${emailOf("Bo Chen")}>`);
  await form.getByRole("button", { name: "Create Event" }).click();
  await expect(form).toBeHidden();

  // A locator searches anew at each use. Once the event is renamed below, this one finds nothing,
  // so it serves only up to the edit.
  const card = host.getByRole("listitem").filter({ hasText: "Quarterly planning" }).first();
  await expect(card).toContainText("09:00 PM");
  await expect(card).toContainText("10:30 PM");

  const calendar = host.getByRole("complementary", { name: "Calendar" });
  await calendar.getByRole("radio", { name: "Tomorrow" }).click();
  await expect(calendar.getByText("Quarterly planning")).toBeVisible();

  // The guest's page was open before the event existed, so it has to load its list again.
  await guest.getByRole("button", { name: "Refresh" }).click();
  await guest.getByRole("tab", { name: /Invitations/ }).click();
  const there = format(new TZDate(start.getTime(), "America/New_York"), "hh:mm a");
  // The dash after the time ties it to the start; the end alone wouldn't match.
  await expect(guest.getByRole("listitem").filter({ hasText: "Quarterly planning" })).toContainText(`${there} - `);

  await card.getByRole("button", { name: "Copy Link" }).click();
  const link = await host.evaluate(() => navigator.clipboard.readText());
  const stranger = await visitor();
  await stranger.goto(link);
  await stranger.getByLabel("Full Name").fill("Eve Adams");
  await stranger.getByRole("button", { name: "Join Event" }).click();
  await expect(stranger).toHaveURL(/\/room\/\d+\?pwd=/);

  await card.getByRole("button", { name: /^Actions for/ }).click();
  await host.getByRole("menuitem", { name: "Edit Event" }).click();
  const edit = host.getByRole("dialog", { name: "Edit Meeting" });
  await expect(edit.getByRole("textbox", { name: "Event name" })).toHaveValue("Quarterly planning");
  await expect(edit.getByRole("textbox", { name: "Start Date" })).toHaveValue(format(start, "dd/MM/yyyy"));
  // Typed as "9:00 pm" above, the time comes back in the form's own notation.
  await expect(edit.getByRole("textbox", { name: "Start time" })).toHaveValue("09:00 PM");
  await edit.getByRole("textbox", { name: "Event name" }).fill("Yearly planning");
  await edit.locator("input[type=file]").setInputFiles(await pictureOf(host));
  await edit.getByRole("button", { name: "Adjust" }).click();
  // Looked up on the whole page, not within `edit` like the fields around it.
  await host.getByRole("button", { name: "Apply" }).click();
  await edit.getByRole("button", { name: "Update Event" }).click();
  await expect(edit).toBeHidden();
  await expect(host.getByRole("listitem").filter({ hasText: "Yearly planning" }).first()).toBeVisible();
});

/**
 * A screenshot is PNG by default, which fits the declared type and saves a picture file in the
 * repository. The extension is in capitals, so the upload also meets that spelling.
 */
async function pictureOf(page: Page) {
  return { name: "Banner.PNG", mimeType: "image/png", buffer: await page.screenshot() };
}
