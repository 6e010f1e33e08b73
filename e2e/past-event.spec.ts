/*
 * Tries what remains possible with events whose time has passed. One test holds a meeting in an
 * event that is already over by its times, so that the log, its export and the past tab have
 * something to show, and then lets a stranger ask to come to a private watch party. The other
 * restarts the back end during a meeting that has reached its end and brings the host back into
 * it. Both pass times to `createMeeting`, which otherwise lets an event start now and last an
 * hour.
 */
import { readFileSync } from "node:fs";
import { Workbook } from "@cj-tech-master/excelts";
import type { Page } from "@playwright/test";
import { control, createMeeting, join, longName, seesAndHears, start, switchGroupsOn, withCamera } from "./meeting.ts";
import { expect, test } from "./people.ts";

const hour = 3_600_000;

/** Drags the own tile with the pointer. */
async function dragOwnTileToLobby(page: Page) {
  // A pattern, because `control` compares a plain string with the whole name, and more text after
  // "Lobby" would then not match.
  await control(page, /^Lobby/).click();
  const lobby = page.getByRole("region", { name: /^Lobby/ });
  // `mouse.down` has no target and presses wherever the pointer is, so `hover` must first bring
  // the pointer onto the tile.
  await page.locator("all-groups app-me").hover();
  await page.mouse.down();
  await lobby.hover({ force: true }); // under the tile that is held
  await page.mouse.up();
  // Waits until the drop has taken effect, so that a caller may close the page right after.
  await expect(lobby.locator("app-me")).toBeVisible();
}

test("a host reads who was at a past event, holds it again and answers who asks to come", async ({
  person,
  visitor,
}) => {
  const [maya, omar] = [await person("Maya Lindqvist"), await visitor()];
  // From two hours ago to one hour ago: over before anybody enters, yet the host can start it and
  // a guest can join.
  const times = { startTime: Date.now() - 2 * hour, endTime: Date.now() - hour };
  const planning = await createMeeting(maya, times);
  await start(maya, planning);
  // The guest needs a camera, as `seesAndHears` waits for new video frames as well as for sound.
  await join(omar, planning, "Omar Said", withCamera);
  await expect(omar.getByText("Omar Said, welcome to Planning")).toBeVisible();
  await seesAndHears(maya, "Omar Said");
  await switchGroupsOn(maya);
  await dragOwnTileToLobby(omar);
  await omar.close();

  await maya.goto("/dashboard");
  await maya.getByRole("searchbox", { name: "Search events" }).fill("plan");
  await maya.getByRole("button", { name: /^Planning/ }).click();
  const details = maya.getByRole("dialog", { name: "Past Event" });
  await details.getByRole("button", { name: "Actions for Planning" }).click();
  await maya.getByRole("menuitem", { name: "View Log" }).click();
  const log = maya.getByRole("dialog", { name: "Planning" });
  await expect(log.getByRole("row").filter({ hasText: "Omar Said" })).toContainText("No");
  await expect(log.getByRole("columnheader", { name: "Is Host? (1)" })).toBeVisible();
  // The wait begins before the click and is awaited after it, as a download that starts in between
  // would otherwise be missed.
  const download = maya.waitForEvent("download");
  await log.getByRole("button", { name: "Export" }).click();
  const workbook = new Workbook();
  await workbook.xlsx.load(readFileSync(await (await download).path()));
  const names = workbook.getWorksheet("Meeting logs")?.getColumn(1).values;
  // `arrayContaining` ignores order and further cells, but each listed value must equal a whole
  // cell: the host stands there by first name, the guest by the full name that was typed at the
  // door.
  expect(names).toEqual(expect.arrayContaining([longName, "Participant", "Maya", "Omar Said"]));
  await log.getByRole("button", { name: "Close" }).click();
  await details.getByRole("button", { name: "Close" }).click();

  await maya.getByRole("tab", { name: "Past 1" }).click();
  await maya.getByRole("tabpanel").getByRole("button", { name: "Reschedule" }).click();
  const form = maya.getByRole("dialog", { name: "Reschedule Meeting" });
  // The form is sent as it opens, so the times it proposes must be valid by themselves. The event
  // then counts under "Upcoming" instead of "Past".
  await form.getByRole("button", { name: "Reschedule Event" }).click();
  await expect(form).toBeHidden();
  await maya.getByRole("tab", { name: "Upcoming 1" }).click();

  // This event is made by a request and not in the dashboard's dialogs, so the list is refreshed
  // before the card is looked for.
  const party = await createMeeting(maya, { eventName: "Film night", isWatchPartyMode: true, isMakeitPrivate: true });
  await maya.getByRole("button", { name: "Refresh" }).click();
  const card = maya.getByRole("listitem").filter({ hasText: "Film night" }).first();
  await card.getByRole("button", { name: "Details" }).click();
  const replies = maya.getByRole("dialog", { name: "RSVP replies" });
  await expect(replies.getByText("No requests")).toBeVisible();
  await replies.getByRole("button", { name: "Copy RSVP Form Link" }).click();
  await replies.getByRole("button", { name: "Close" }).click();

  const ida = await visitor();
  await ida.goto(`/RSVP/watchparty/qm7tkr2wxb9hnc3v/${party.eventNumber}`);
  await expect(ida.getByText("Film night by Maya Lindqvist")).toBeVisible();
  await ida.getByLabel("First name").fill("Ida");
  await ida.getByLabel("Email").fill("ida@example.com");
  await ida.getByRole("button", { name: "Send request" }).click();
  await expect(ida.getByText("Your request was sent to the host")).toBeVisible();
  // The locators search anew at each use, so `card` and `replies` serve again for the dialog that
  // was closed before the request came.
  await card.getByRole("button", { name: "Details" }).click();
  await replies.getByRole("button", { name: "Accept", exact: true }).click();
  await replies.getByRole("tab", { name: "Accepted (1)" }).click();
  const accepted = replies.getByRole("tabpanel", { name: "Accepted (1)" }); // the others slide away with the same words
  await expect(accepted.getByText("No link sent yet")).toBeVisible();
  await accepted.getByRole("button", { name: "Send invitation" }).click();
  await expect(maya.getByText("Invitation Mail is Sent.")).toBeVisible();
  await expect(accepted.getByText("No link sent yet")).toBeHidden();
});

test("a host who drops out of a meeting that goes on past its end finds the way back", async ({
  backend,
  person,
  visitor,
}) => {
  const [maya, omar] = [await person("Maya Lindqvist"), await visitor()];
  // The end is the present moment, so it has passed by the time the back end restarts.
  const times = { startTime: Date.now() - hour, endTime: Date.now() };
  const meeting = await createMeeting(maya, { eventName: "Standup", lockLobby: 0, ...times });
  await start(maya, meeting);
  await join(omar, meeting, "Omar Said");
  await backend.restart({}); // it looks at once for meetings that go on, and then each minute
  await expect(omar.getByText("Connection lost")).toBeHidden();
  // Leaves by going to another page and not by ending the event, so the meeting goes on for the
  // guest.
  await maya.goto("/dashboard");
  const card = maya.getByRole("listitem").filter({ hasText: "Standup" }).first();
  // Takes the dashboard's own button, since the helper `start` would open the room's address
  // directly and pass over the way back that is tried here.
  await card.getByRole("button", { name: "Start" }).click();
  await maya.getByRole("button", { name: "Start event" }).click();
  await expect(maya.getByText("Omar Said")).toBeVisible();
});
