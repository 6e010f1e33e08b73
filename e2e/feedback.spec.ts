/*
 * Follows the feedback on one webinar from the host's questions to the exported table. Three
 * visitors enter through `attend` and take different ways: Tomas leaves early and answers, Nora
 * answers after a reload and a lost reply, and Sam closes his page without answering. The host's
 * results must then hold two answers and name Sam as registered without one.
 */
import { devices, type Page } from "@playwright/test";
import { ask, control, type Meeting } from "./meeting.ts";
import { expect, test } from "./people.ts";
import { publishWebinar } from "./registration-page.ts";
import { cellsOf } from "./sheet.ts";

/** Registers quickly, and enters with the code. */
async function attend(guest: Page, { eventNumber, link }: Meeting, eventid: number, name: string) {
  const responses = { "Full Name": name, email: `${name.split(" ")[0]?.toLowerCase() ?? ""}@example.com` };
  await guest.goto(`/join-paid-event/${eventNumber}`);
  const answer = (await ask(guest, "/webinar/register", { eventid, responses })) as unknown as {
    registration: { accessCode: string };
  };
  // The link may carry a query already, in which case the code is appended with `&`.
  await guest.goto(`${link}${link.includes("?") ? "&" : "?"}accessCode=${answer.registration.accessCode}`);
  await guest.getByLabel("Full Name").fill(name);
  await guest.getByRole("button", { name: "Join Event", exact: true }).click();
  // The host's tile proves that the guest is really in the room, so callers can go on to leave it
  // or end the event.
  await expect(guest.getByRole("group", { name: /Maya/ }).first()).toBeVisible();
  return guest.url();
}

test("people answer a host's questions after a webinar, at the second try and once", async ({
  backend,
  person,
  visitor,
}) => {
  const maya = await person("Maya Lindqvist");
  const { meeting, eventid } = await publishWebinar(maya, { ticketQuantity: 10 });
  await maya.goto(`/paid-webinar/manage/${String(eventid)}?tab=feedback`);
  for (const kind of ["Short Text", "Dropdown"]) {
    await maya.getByRole("button", { name: "Add Question" }).click();
    await maya.getByRole("button", { name: new RegExp(`^${kind}`) }).click();
  }
  await expect(maya.getByLabel("Option 1")).toBeVisible(); // until then the first question is open
  // An empty label must be refused with an alert. The question stays open, and the second Update
  // saves it.
  await maya.getByLabel("Question Label").fill("");
  await maya.getByRole("button", { name: "Update" }).click();
  await expect(maya.getByRole("alert")).toBeVisible();
  // Quotes and commas in the label, and an option that begins with `=`, are there for the export
  // at the end, where they could break a cell or pass for a formula.
  await maya.getByLabel("Question Label").fill('Where, "exactly", did you watch?');
  await maya.getByLabel("Option 1").fill("=1+1, at home");
  await maya.getByRole("button", { name: "Update" }).click();
  await maya.getByRole("dialog", { name: "Update Complete" }).getByRole("button", { name: "Done" }).click();

  // `sessionStorage` belongs to the tab and outlasts the navigation, so the room page finds this
  // value when it loads.
  await maya.evaluate((id) => sessionStorage.setItem("lseid", id), meeting.eventNumber);
  await maya.goto(meeting.link.replace("/home/", "/room/"));
  await control(maya, "Microphone").click();
  const nora = await visitor({ ...devices["Pixel 7"], baseURL: backend.url });
  const [tomas, sam] = [await visitor(), await visitor()];
  await attend(nora, meeting, eventid, "Nora");
  const way = await attend(tomas, meeting, eventid, "Tomas");
  await attend(sam, meeting, eventid, "Sam Oduya");

  // Tomas leaves early, goes back for a moment, and answers.
  await control(tomas, "Leave").click();
  await tomas.getByRole("button", { name: "Back to the webinar" }).click();
  await expect(tomas.getByRole("group", { name: /Maya/ }).first()).toBeVisible();
  await control(tomas, "Leave").click();
  await tomas.getByRole("radio", { name: "3 stars" }).press("Space");
  await tomas.getByRole("radio", { name: "Met expectations" }).check();
  await tomas.getByRole("radio", { name: "6", exact: true }).press("Space");
  await tomas.getByRole("button", { name: "Send feedback" }).click();
  await expect(tomas.getByText("Your feedback has arrived")).toBeVisible();

  await control(maya, "End Meeting").click();
  await maya.getByRole("menuitem", { name: "Leave Meeting" }).click();
  await maya.getByRole("button", { name: "End webinar" }).click();
  // Sam has filled in nothing, so there is nothing to send. He goes without answering and is
  // looked for in the host's list later.
  await expect(sam.getByRole("button", { name: "Send feedback" })).toBeDisabled();
  await sam.close();

  await nora.getByLabel("What did you like").fill('Clear, "calm", and on time');
  await nora.getByRole("radio", { name: "5 stars" }).press("Space");
  await nora.getByRole("radio", { name: "Exceeded expectations" }).check();
  await nora.getByRole("checkbox", { name: "Practical examples" }).check();
  await nora.getByRole("radio", { name: "10", exact: true }).press("Space");
  await nora.getByLabel("Your question").fill("None");
  await nora.reload(); // as when a phone drops the page
  await expect(nora.getByLabel("Your question")).toHaveValue("None");
  await expect(nora.getByRole("checkbox", { name: "Practical examples" })).toBeChecked();
  await nora.getByRole("combobox").selectOption("=1+1, at home");
  // The answers arrive, but the page never hears of it.
  await nora.route("**/webinar/submitFeedback", async (route) => {
    await route.fetch();
    await route.abort();
  });
  const send = nora.getByRole("button", { name: "Send feedback" });
  await send.click();
  await expect(nora.getByRole("alert")).toContainText("They are still here");
  await nora.unroute("**/webinar/submitFeedback");
  // The server has these answers from the first try already. Sending them again must succeed for
  // Nora without counting twice.
  await send.click();
  await expect(nora.getByText("Your feedback has arrived")).toBeVisible();

  await tomas.goto(way); // his ticket still leads somewhere
  await expect(tomas.getByRole("heading", { name: "This event has ended" })).toBeVisible();
  await tomas.getByRole("button", { name: "Give feedback" }).click();
  await expect(tomas.getByRole("button", { name: "Send feedback" })).toBeVisible();

  await maya.goto(`/paid-webinar/manage/${String(eventid)}?view=feedback-responses-only`);
  await expect(maya.getByText("0 Fair", { exact: true })).toBeVisible();
  const written = maya.getByRole("list", { name: "What did you like, and what could be better?" });
  await expect(written).toContainText('Clear, "calm", and on time');
  await maya.getByRole("tab", { name: "Timing" }).click();
  await maya.getByText("Registered but No Feedback").scrollIntoViewIfNeeded();
  await expect(maya.getByRole("list", { name: "Registered but No Feedback" })).toContainText("Sam Oduya");
  const [file] = await Promise.all([
    maya.waitForEvent("download"),
    maya.getByRole("button", { name: "Export CSV" }).click(),
  ]);
  const [labels, ...rows] = await cellsOf(file);
  expect(labels?.at(-1)).toBe('Where, "exactly", did you watch?');
  // Exact rows in the order of answering: Tomas during the webinar, Nora after it. Her repeated
  // sending adds no third row, and Sam has none.
  expect(rows.map(([name, email]) => [name, email])).toEqual([
    ["Tomas", "tomas@example.com"],
    ["Nora", "nora@example.com"],
  ]);
  expect(rows[1]).toContain('Clear, "calm", and on time');
  // The apostrophe in front makes a spreadsheet take the cell as text and not calculate it.
  expect(rows[1]?.at(-1)).toBe("'=1+1, at home");
});
