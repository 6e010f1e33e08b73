/*
 * Takes a new host from the sign-up form through a first meeting to an event planned for tomorrow,
 * once in the browser and once in the desktop app. Both tests use the same three steps: the first
 * returns the page of the room, the second brings a guest there by its address, and the third
 * plans on the dashboard and looks at the invitation from another time zone. A further test is
 * about links that open on one computer only, and about people who for a reason don't hear each
 * other.
 */
import { TZDate } from "@date-fns/tz";
import type { Page } from "@playwright/test";
import { addDays, format, set } from "date-fns";
import { test as inApp } from "./desktop-app.ts";
import { control, createMeeting, hearsOnly, join, passDeviceCheck, start } from "./meeting.ts";
import { emailOf, expect, test } from "./people.ts";
import { typedDay } from "./visitors.ts";

/**
 * India is five and a half hours ahead of UTC, so in a zone of whole hours even the minutes differ
 * from the host's. A time that wasn't converted can't pass by chance.
 */
const indian = { timezoneId: "Asia/Kolkata" };

/** Goes from the sign-up page into the room of a rapid event. */
async function startFirstEvent(host: Page, roomOf: () => Page | Promise<Page>) {
  await host.getByLabel("Full name").fill("Maya Lindqvist");
  await host.getByLabel("Email").fill("maya@example.com");
  await host.getByLabel("Password").fill("a good password");
  await host.getByRole("button", { name: "Create account" }).click();
  // Shows that the account exists and that its dashboard has loaded, still without events.
  await expect(host.getByText("No events scheduled for today!")).toBeVisible();
  await host.getByRole("button", { name: "Create event" }).click();
  await host.getByRole("button", { name: /^Rapid/ }).click();
  // Pressed before the event is created. The guest later joins without a step in which the host
  // admits anybody.
  await host.getByRole("switch", { name: "Lobby locked" }).click();
  await host.getByRole("button", { name: "Create And Start Event" }).click();
  // Asked for only after the press that opens the room. In the browser it is the same page, in the
  // desktop app a window of its own.
  const room = await roomOf();
  await passDeviceCheck(room);
  return room;
}

/**
 * Makes the guest's link from the address of the host's room, so a path of /room/12 with its query
 * becomes /home/12 with the same query. The origin is left out. It is done when each of the two
 * sees the other.
 */
async function meetByLink(room: Page, guest: Page) {
  const { pathname, search } = new URL(room.url());
  await join(guest, { link: pathname.replace("/room/", "/home/") + search }, "Grace Mbeki");
  await expect(guest.locator("app-peer").filter({ hasText: "Maya" })).toBeVisible();
  await expect(room.locator("app-peer").filter({ hasText: "Grace Mbeki" })).toBeVisible();
}

/** Plans an event, which the host finds in list and calendar, and the invited person at their own time. */
async function scheduleForTomorrow(host: Page, invited: Page) {
  // Tomorrow at 9 pm in the time zone of the test run. The form gets the same hour as text, so the
  // host's page has to be in that zone too, or the time expected for the invited person would be
  // wrong.
  const start = set(addDays(new Date(), 1), { hours: 21, minutes: 0, seconds: 0, milliseconds: 0 });
  await host.getByRole("button", { name: "Create event" }).click();
  await host.getByRole("button", { name: /^Schedule/ }).click();
  const form = host.getByRole("dialog", { name: "Schedule a meeting" });
  await form.getByLabel("Event name").fill("Quarterly planning");
  await form.getByRole("textbox", { name: "Start Date" }).fill(typedDay(start));
  await form.getByRole("textbox", { name: "Start time" }).fill("9:00 pm");
  await host.keyboard.press("Enter");
  const end = form.getByRole("textbox", { name: "End time" });
  await expect(end).toHaveValue("11:00 PM"); // it follows the start until it is chosen
  // Typed only after the suggested end has appeared, as a suggestion that came later could replace
  // it.
  await end.fill("10:00 pm");
  // Without exact, the name would match any text box with "to" somewhere in its name.
  await form.getByRole("textbox", { name: "To", exact: true }).fill(emailOf("Bo Chen"));
  await form.getByRole("button", { name: "Create Event" }).click();
  await expect(form).toBeHidden();

  // Finds the event in whichever part of a page it is given, so that list, calendar and
  // invitations are searched in the same way.
  const planned = (place: ReturnType<Page["locator"]>) => place.getByRole("listitem").filter({ hasText: "Quarterly" });
  await expect(planned(host.getByRole("tabpanel"))).toContainText("09:00 PM");
  const calendar = host.getByRole("complementary", { name: "Calendar" });
  await calendar.getByRole("radio", { name: "Tomorrow" }).click();
  await expect(planned(calendar)).toContainText("09:00 PM");

  // The invited person's page was open before the event existed, so it is told to load again. The
  // number in the tab's name makes the next click wait until the invitation is there.
  await invited.getByRole("button", { name: "Refresh" }).click();
  await invited.getByRole("tab", { name: "Invitations 1" }).click();
  // The same moment on the invited person's clock. For a host in UTC, 9 pm becomes 02:30 AM,
  // already on the day after.
  const there = format(new TZDate(start.getTime(), indian.timezoneId), "hh:mm a");
  // The dash belongs to the check: it makes sure that this is the start of the event and not its
  // end.
  await expect(planned(invited.getByRole("tabpanel"))).toContainText(`${there} - `);
}

test("a new host meets a guest, and plans for tomorrow", async ({ person, visitor }) => {
  // Bo needs an account from the beginning, as the invitation goes to his address. Maya has none,
  // as signing up is part of the test.
  const [maya, guest, bo] = [await visitor(), await visitor(), await person("Bo Chen", indian)];
  await maya.goto("/signup");
  await startFirstEvent(maya, () => maya);
  await meetByLink(maya, guest);
  // Leaves the room, since planning happens on the dashboard.
  await maya.goto("/dashboard");
  await scheduleForTomorrow(maya, bo);
});

test("a host alone reads that links open here only, and who can't hear the other learns why", async ({
  person,
  visitor,
}) => {
  const [hanna, tom] = [await person("Hanna Berg"), await visitor()];
  const meeting = await createMeeting(hanna, { eventName: "Breakfast" });
  await hanna.reload();
  await hanna.getByRole("button", { name: "Copy link" }).click();
  await expect(hanna.getByRole("button", { name: /^Link copied.* It opens on this computer only/i })).toBeVisible();
  await hanna.getByRole("button", { name: "Create event" }).click();
  await hanna.getByRole("button", { name: /^Schedule/ }).click();
  await expect(hanna.getByRole("dialog").getByText("Opens on this computer only")).toBeVisible();
  await hanna.keyboard.press("Escape");
  await start(hanna, meeting);
  await hanna.getByRole("button", { name: "Let others in" }).click();
  await expect(hanna.getByRole("alertdialog")).toContainText("VIMO_PUBLIC_URL");
  await hanna.getByRole("button", { name: "Close", exact: true }).click();

  await join(tom, meeting, "Tom");
  // Shows that sound arrives at all, before the steps below take it away.
  await hearsOnly(hanna, "Tom");
  await control(hanna, "Echo Detection").click();
  // Marks Tom as somebody in the same room as Hanna, whose voice she would otherwise hear twice.
  await hanna.getByRole("checkbox", { name: "Tom" }).click();
  const sideBySide = /sit side by side, so you don't hear them here/;
  await expect(hanna.getByRole("button", { name: sideBySide })).toBeVisible();
  // Tom takes back what Hanna has set, and the sound has to return on both sides and not just on
  // his.
  await tom.getByRole("button", { name: sideBySide }).click();
  await hearsOnly(hanna, "Tom");
  await hearsOnly(tom, "Hanna");

  await control(hanna, "Bird's Eye View").click();
  await hanna.getByRole("button", { name: "Everybody is in one group. Press to enable groups." }).click();
  // This control is pressed only after the host has enabled groups.
  await control(tom, "New group").click();
  const wayBack = tom.getByRole("button", { name: /^You are in .* Press to go back/ });
  await expect(wayBack).toBeVisible();
  // Without a name it expects that Tom hears nobody, as he is alone in his group.
  await hearsOnly(tom);
  await wayBack.click();
  await hearsOnly(tom, "Hanna");
});

inApp("the same in the desktop app", async ({ app, person, visitor }) => {
  const [guest, bo] = [await visitor(), await person("Bo Chen", indian)];
  const dashboard = await app.start();
  await dashboard.setViewportSize({ width: 1440, height: 900 });
  await dashboard.getByRole("link", { name: "Create an account" }).click();
  // The room has a window of its own here, so the dashboard stays open beside it and can plan the
  // next event without being loaded again.
  await meetByLink(await startFirstEvent(dashboard, () => app.window("room")), guest);
  await scheduleForTomorrow(dashboard, bo);
});
