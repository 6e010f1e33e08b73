/*
 * Takes a premium webinar from its form to the stage. The first webinar is created although the
 * answer gets lost, then edited and looked up in the calendar. A copy of it is moved to start
 * soon, and its invitation brings a presenter in from a browser that is signed out. The steps
 * build on each other: the copy needs the first webinar, and the presenter needs the mail that the
 * copy causes and a host who is already live.
 */
import type { Page } from "@playwright/test";
import { addDays, format } from "date-fns";
import { control, seesAndHears } from "./meeting.ts";
import { emailOf, expect, password, test } from "./people.ts";
import { typedDay } from "./visitors.ts";

const invitees = "Name;Email\r\nAna Lopez;ana@example.com\r\n\r\nnobody\r\nBo Chen;bo@example.com;\r\n";

/** The link that a mail brought. */
const invitationOf = (page: Page, subject: string) =>
  page.evaluate(async (wanted) => {
    // The request carries the token of the page's user, so the page must belong to somebody who is
    // signed in.
    const headers = { authorization: localStorage.getItem("jwt") ?? "" };
    const answer = await fetch("/outbox/getMails", { method: "POST", headers, body: "{}" });
    const { mails } = (await answer.json()) as { mails: { subject: string; html: string }[] };
    // While no such mail has come, the empty defaults lead to a document without a link and so to
    // an empty string, which lets a caller poll instead of failing.
    const { html = "" } = mails.find((mail) => mail.subject === wanted) ?? {};
    return new DOMParser().parseFromString(html, "text/html").querySelector("a")?.getAttribute("href") ?? "";
  }, subject);

test("a premium webinar is made over a bad line, moved, copied, and goes live with a presenter", async ({
  person,
  visitor,
}) => {
  const maya = await person("Maya Lindqvist");
  const grace = await person("Grace Mbeki");
  const tomorrow = addDays(new Date(), 1);
  const field = (name: string) => maya.getByRole("textbox", { name });
  const update = async () => {
    await maya.getByRole("button", { name: "Update" }).click();
    await maya.getByRole("dialog", { name: "Update Complete" }).getByRole("button", { name: "Done" }).click();
    await maya.waitForURL("/dashboard");
  };

  await maya.goto("/paid-webinar-create");
  const name = field("Webinar name");
  await name.fill("Design systems that last");
  // The day after tomorrow for now; the edit below moves the webinar to tomorrow, where the
  // calendar is asked for it.
  await field("Start date").fill(typedDay(addDays(tomorrow, 1)));
  await field("Start time").fill("10:00 am");
  await field("Duration").fill("1:30");
  await field("Presenters").fill(`${emailOf("Grace Mbeki")}; ida@example.com`);
  // 10:00 plus 1:30 gives 11:30. The closing time follows the start by itself, as nothing was
  // typed there.
  await expect(field("End time")).toHaveValue("11:30 AM");
  await expect(field("Closing time")).toHaveValue("10:00 AM");
  // A screenshot serves as the banner, so the upload is a real PNG without a file kept for it.
  const buffer = await maya.screenshot();
  await maya.getByLabel("Event banner").setInputFiles({ name: "banner.png", mimeType: "image/png", buffer });
  const list = { name: "invitees.csv", mimeType: "text/csv", buffer: Buffer.from(invitees) };
  await maya.getByLabel("List of invitees").setInputFiles(list);
  await expect(maya.getByText("Line 4: nobody")).toBeVisible();
  await expect(maya.getByRole("list", { name: "Invitees" }).getByRole("listitem")).toHaveCount(2);

  // The webinar is made, but its host never hears of it.
  await maya.route("**/event/createEvent", async (route) => {
    // The back end handles the request before the page is told that it failed, so the webinar
    // exists while the form still offers to create it.
    await route.fetch();
    await route.abort();
  });
  const create = maya.getByRole("button", { name: "Create", exact: true });
  await create.click();
  await expect(maya.getByText(/could not be saved/)).toBeVisible();
  await maya.unroute("**/event/createEvent");
  // The same press again must find the webinar of the first attempt and not make another. The
  // dashboard confirms this below with exactly one card.
  await create.click();
  const created = maya.getByRole("dialog", { name: "Webinar created" });
  await expect(created.getByLabel("Event Link")).toHaveValue(/\/join-paid-event\/PW\w{6}\?pwd=\w+$/);
  // After the reload the form can only show what was saved, which tells whether the texts, the
  // banner and the presenters arrived.
  await maya.reload();
  await expect(name).toHaveValue("Design systems that last");
  await expect(maya.getByAltText("Event Banner")).toBeVisible();
  await expect(maya.getByRole("list", { name: "Presenters" }).getByRole("listitem")).toHaveCount(2);
  await field("Start date").fill(typedDay(tomorrow));
  // Leaving the field makes the form take the new date over, and the close of registration moves
  // with it.
  await field("Start date").blur();
  await expect(field("Registration closes")).toHaveValue(typedDay(tomorrow));
  await maya.getByLabel("Number of tickets").fill("0");
  await update();

  const card = maya.getByRole("listitem").filter({ hasText: "Design systems that last" });
  await expect(card).toHaveCount(1);
  const calendar = maya.getByRole("complementary", { name: "Calendar" });
  await calendar.getByRole("radio", { name: "Tomorrow" }).click();
  await expect(calendar.getByText("Design systems that last")).toBeVisible();

  // A copy starts in two hours, which is soon enough when it is moved.
  await maya.goto(`/paid-webinar-create?cloneFrom=1`);
  // The day is computed from the moment two hours ahead, as late in the evening that is already
  // tomorrow.
  await expect(field("Start date")).toHaveValue(typedDay(new Date(Date.now() + 7_200_000)));
  await expect(maya.getByAltText("Event Banner")).toBeVisible();
  await expect(maya.getByLabel("Number of tickets")).toHaveValue("100"); // "0" said no more than an empty field
  await name.fill("Design systems, once more");
  // Twenty minutes from now, which may also fall on the next day, so the date is filled in along
  // with the time.
  const soon = new Date(Date.now() + 1_200_000);
  await field("Start date").fill(typedDay(soon));
  await field("Start date").blur(); // another day may bring another time
  await field("Start time").fill(format(soon, "hh:mm a"));
  await create.click();
  await created.getByRole("button", { name: "Done" }).click();

  const received: Promise<string>[] = [];
  const atHome = await visitor(); // Grace again, signed out
  // Listens before the first visit, so that no answer about the event is missed. A body that can't
  // be read any more counts as empty and doesn't fail the test.
  atHome.on("response", (response) => {
    if (response.url().includes("/event/")) received.push(response.text().catch(() => ""));
  });
  const invited = () => invitationOf(grace, "Invitation: Design systems, once more");
  // The mail may come some time after the copy is made, so the outbox is asked until the link is
  // there.
  await expect.poll(invited).toMatch(/^\/home\/PW/);

  const copy = maya.getByRole("listitem").filter({ hasText: "once more" }).first();
  await copy.getByRole("button", { name: "Start", exact: true }).click();
  const preview = maya.getByRole("dialog", { name: "Webinar Preview & Summary" });
  await expect(preview).toContainText("ida@example.com");
  await preview.getByRole("button", { name: "Go Live Now" }).click();
  await control(maya, "Microphone").click();

  await atHome.goto(await invited());
  await expect(atHome.getByRole("heading", { name: "You are invited onto the stage" })).toBeVisible();
  await atHome.getByRole("link", { name: "Sign in" }).click();
  await atHome.getByLabel("Email").fill(emailOf("Grace Mbeki"));
  await atHome.getByLabel("Password").fill(password);
  await atHome.getByRole("button", { name: "Sign in" }).click();
  await atHome.getByRole("button", { name: "Join Event", exact: true }).click();
  // The presenter turns on both devices, as the host's page is then checked for moving pictures
  // and sound.
  await control(atHome, "Microphone").click();
  await control(atHome, "Camera").click();
  await seesAndHears(maya, "Grace");
  const told = (await Promise.all(received)).join();
  // This shows that answers about the webinar were collected at all; without it, the next check
  // would also pass on an empty text. That one looks for an address from the list of invitees,
  // among others, which the presenter's browser must not receive.
  expect(told).toContain("once more");
  expect(told).not.toMatch(/We value your feedback|confirmationEmail|ana@example/);
});
