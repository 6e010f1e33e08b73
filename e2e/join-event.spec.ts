/*
 * Follows people on their ways into an event: by link, by number, from an invitation, from the
 * calendar and through the demo. Events are mostly made by one signed-in person and entered by
 * another or by a guest without an account. Several steps check what is told when entry fails, and
 * go on from the same form, so their order matters. Two scenarios also break the loading of
 * scripts on the way from invitation to room, and expect the guest to arrive all the same.
 */
import { createMeeting } from "./meeting.ts";
import { expect, test } from "./people.ts";
import { standIn } from "./stand-in.ts";

const hour = 60 * 60 * 1000;

test("a guest enters by link, and is told what is wrong with one", async ({ person, visitor, backend }) => {
  const maya = await person("Maya Lindqvist");
  const breakfast = await createMeeting(maya, { eventName: "Breakfast", eventPass: "milk" });
  // Ran from two hours ago to one hour ago, so it is over. It has no passcode, which leaves its
  // end as the reason for the refusal.
  const over = await createMeeting(maya, {
    enablePassword: false,
    startTime: Date.now() - 2 * hour,
    endTime: Date.now() - hour,
  });

  const guest = await visitor();
  await guest.goto(`/home/${breakfast.eventNumber}?pwd=milk`);
  await expect(guest.getByRole("heading", { name: "Breakfast" })).toBeVisible();
  await expect(guest.getByText("Maya Lindqvist")).toBeVisible();
  await guest.evaluate(() => sessionStorage.setItem("peerName", "Grace"));
  await guest.goto(`/room/${over.eventNumber}`); // as who reloads the page of yesterday
  // The room sends the guest back to the invitation, where the reason is shown and the form for
  // the next steps stands.
  await guest.waitForURL("**/home/**");
  await expect(guest.getByText("This event has ended")).toBeVisible();
  const name = guest.getByLabel("Full Name");
  const link = guest.getByLabel("Event Link");
  const join = guest.getByRole("button", { name: "Join Event", exact: true });
  // Spaces alone count as no name, and this is told before the end of the event is.
  await name.fill("   ");
  await join.click();
  await expect(guest.getByText("Please enter your name.")).toBeVisible();
  await name.fill("  Grace   Mbeki ");
  await join.click();
  await expect(guest.getByText("This event has ended")).toBeVisible();

  await link.fill("https://elsewhere.example/home/1");
  await join.click();
  await expect(guest.getByText("This link leads to another site")).toBeVisible();

  // The right event with a wrong passcode in its link. The refusal leaves a field in which the
  // passcode can be put right.
  await link.fill(`${backend.url}/home/${breakfast.eventNumber}?pwd=tea`);
  await join.click();
  await expect(guest.getByText("Wrong passcode")).toBeVisible();
  await guest.getByLabel("Passcode").fill("milk");
  // Meanwhile the platform was updated, and has only the scripts of a new page.
  const scripts = "**/chunk-*.js";
  await guest.route(scripts, (route) => route.fulfill({ status: 404 }));
  await guest.route("/index.html", (route) => route.fulfill({ body: "<script src='main-Anew0000.js'></script>" }));
  // Fires only when the browser really requests a room's address, not when a script changes the
  // page in place. So the scripts come back only if the page answers the missing ones with a full
  // load; otherwise the guest would never see the message below.
  await guest.route("/room/**", (route) => guest.unroute(scripts).then(() => route.continue()));
  await join.click();
  await expect(guest.getByText("The host hasn't started this event yet")).toBeVisible();

  await maya.reload();
  await maya
    .getByRole("listitem")
    .filter({ hasText: "Breakfast" })
    .first()
    .getByRole("button", { name: "Start" })
    .click();
  await maya.getByRole("button", { name: "Start event" }).click();
  await guest.getByRole("button", { name: "Join event" }).click();
  await expect(maya.getByText("Grace Mbeki").first()).toBeVisible();
});

test("a guest comes in also if the network changed while the invitation was open", async ({ person, visitor }) => {
  const [maya, guest] = [await person("Maya Lindqvist"), await visitor()];
  const { link } = await createMeeting(maya);
  await guest.goto(link);
  await guest.getByLabel("Full Name").fill("Grace");
  const scripts = "**/chunk-*.js";
  // Breaks the connection, where the scenario above answers with 404. `/index.html` is left alone
  // here, so it still names the same scripts as before.
  await guest.route(scripts, (route) => route.abort());
  await guest.route("/room/**", (route) => guest.unroute(scripts).then(() => route.continue()));
  await guest.getByRole("button", { name: "Join Event", exact: true }).click();
  await expect(guest.getByText("The host hasn't started this event yet")).toBeVisible();
  // The name typed before the full load must outlive it, which session storage does within a tab.
  expect(await guest.evaluate(() => sessionStorage.getItem("peerName"))).toBe("Grace");
});

test("someone with an account joins by number, from an invitation and from the calendar", async ({
  backend,
  person,
  visitor,
}) => {
  // The two zones lie 3.5 or 4.5 hours apart, depending on summer time in Berlin.
  const ana = await person("Ana Lopez", { timezoneId: "Europe/Berlin" });
  const bo = await person("Bo Chen", { timezoneId: "Asia/Kolkata" });
  const standup = await createMeeting(ana, { eventName: "Stand-up", eventPass: "milk" });
  await createMeeting(ana, { eventName: "Retro", enablePassword: false, toInviteEmaillist: "bo.chen@example.com" });

  await bo.getByRole("button", { name: "Join event" }).click();
  const dialog = bo.getByRole("dialog", { name: "Join an event" });
  // A bare number carries no passcode, unlike a link, so the dialog has to ask for it. The answer
  // then ends up in the room's address.
  await dialog.getByLabel("Event ID or link").fill(standup.eventNumber);
  await dialog.getByRole("button", { name: "Join Event" }).click();
  await expect(dialog.getByText("This event needs its passcode")).toBeVisible();
  await dialog.getByLabel("Meeting Password").fill("milk");
  await dialog.getByRole("button", { name: "Join Event" }).click();
  await expect(bo).toHaveURL(`/room/${standup.eventNumber}?pwd=milk`);

  await test.step("another site leads nobody into a room, only to its invitation", async () => {
    // The parentheses keep the path from starting with `/room/`, though a router that knows such
    // groups, as Angular's does, can read it as the same route.
    const link = `<a href="${backend.url}/(room/${standup.eventNumber})?pwd=milk">News of today</a>`;
    const site = await standIn({ "GET /": new Response(link, { headers: { "content-type": "text/html" } }) });
    await bo.goto(site.url);
    await bo.getByRole("link").click();
    await expect(bo.getByRole("heading", { name: "Stand-up" })).toBeVisible();
    await bo.getByRole("button", { name: "Join Event", exact: true }).click();
    await expect(bo).toHaveURL(`/room/${standup.eventNumber}?pwd=milk`);
    // A reload within the room must not be taken for an arrival from elsewhere: no invitation
    // comes between this time.
    await bo.reload();
    await expect(bo.getByText("The host hasn't started this event yet")).toBeVisible();
  });

  await bo.goto("/dashboard");
  const agenda = bo.getByRole("complementary", { name: "Calendar" });
  await expect(agenda.getByRole("button", { name: /, an invitation$/ })).toBeVisible();
  await expect(agenda.getByRole("listitem").filter({ hasText: "Retro" })).toBeVisible();
  await expect(bo.getByText("You are invited to Retro")).toBeVisible();
  await bo.getByRole("button", { name: "Show invitation" }).click();
  await bo.getByRole("tabpanel").getByRole("button", { name: "Join" }).click();
  // Retro has no passcode, so the address ends with the number, without `?pwd=`.
  await expect(bo).toHaveURL(/\/room\/\d+$/);

  // Bo has an account but is not on this event's list, so he is told which address the host must
  // invite. A guest without an account is asked to log in instead.
  const board = await createMeeting(ana, { eventName: "Board", isOnlyInvitedAttendees: true });
  await bo.goto(board.link);
  await bo.getByRole("button", { name: "Join Event", exact: true }).click();
  await expect(bo.getByText("Ask the host to invite bo.chen@example.com")).toBeVisible();

  const guest = await visitor();
  await guest.goto(board.link);
  await guest.getByLabel("Full Name").fill("Cy");
  await guest.getByRole("button", { name: "Join Event", exact: true }).click();
  await expect(guest.getByText("Entering this event requires you to log in.")).toBeVisible();
  // Closes what asks for the login. The alert stays on the page behind it, with a link to make an
  // account.
  await guest.keyboard.press("Escape");
  await guest.getByRole("alert").getByRole("link", { name: "create your account" }).click();
  await expect(guest).toHaveURL("/signup");
});

test("anyone can try the demo meeting", async ({ visitor }) => {
  const guest = await visitor();
  await guest.goto("/joinevent");
  await guest.getByRole("button", { name: "Join Demo Meeting" }).click();
  // Typed key by key, so that the field handles each one as it comes. Of `Grace 1` only `Grace` is
  // left in the room, without the space and the digit.
  await guest.getByLabel("Your name").pressSequentially("Grace 1");
  await guest.getByRole("button", { name: "Join Demo Meeting Now" }).click();
  await guest.getByRole("button", { name: "Join event" }).click();
  await expect(guest.getByText("Grace (You)")).toBeVisible();
});
