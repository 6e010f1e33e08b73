/*
 * Three browser tests follow the people registered for a webinar, from the host's list to their
 * own mail and calendar. Each publishes its own webinar and mixes clicks in the page with direct
 * calls through ask, which set things up or read back what was stored. Results are checked where
 * they end up: in the exported sheet, in mail that a mail server received, in the answer to an
 * access code and in a downloaded calendar file.
 */
import { defaultMails, newEmailBlock } from "../protocol/webinar/mail-template.ts";
import { mailbox } from "./mailbox.ts";
import { ask } from "./meeting.ts";
import { emailOf, expect, test } from "./people.ts";
import { proveAddress, publishWebinar } from "./registration-page.ts";
import { cellsOf } from "./sheet.ts";

/**
 * Semicolons separate the cells, so the comma in the quoted name must not split it. Row 3 lacks an
 * @ and row 4 repeats the address of row 1: once row 3 is mended, 4 rows less 1 repeat leave the 3
 * people that the import button counts.
 */
const list =
  'Name;Email\r\n"O\'Brien, Ana";ana@example.com\r\nJosé Nuñez;jose@example.com\r\nTomás;tomas at example.com\r\nAna;ana@example.com\r\n';

test("a host brings a list, mends it, and decides about people while another tab holds unsaved changes", async ({
  person,
}) => {
  const maya = await person("Maya Lindqvist");
  const grace = await person("Grace Mbeki");
  const { meeting, eventid } = await publishWebinar(maya, { ticketQuantity: 10 });
  // A spreadsheet would read the leading = as a formula. The host's page sends this registration
  // for somebody else's address, and its code is kept to compare with the one mailed later.
  const responses = { "Full Name": "=Grace Mbeki", email: emailOf("Grace Mbeki") };
  const { registration } = (await ask(maya, "/webinar/register", { eventid, responses })) as unknown as {
    registration: { accessCode: string };
  };

  await maya.goto(`/paid-webinar/manage/${String(eventid)}`);
  // This is typed and never saved. The promotion below stores a presenter on the same event, which
  // must still have its published name when it is read back.
  await maya.getByRole("textbox", { name: "Webinar name" }).fill("Not yet public");
  await maya.getByRole("button", { name: "Registrations" }).click();
  await maya.locator("app-registrations").getByRole("button", { name: "Import" }).click(); // the details have one too
  const dialog = maya.getByRole("dialog", { name: "Import Registrations" });
  // In latin1 the accented letters are single bytes that aren't valid UTF-8 here, so the names
  // found later show that the import copes with such a file.
  const file = { name: "guests.csv", mimeType: "text/csv", buffer: Buffer.from(list, "latin1") };
  await dialog.locator("input[type=file]").setInputFiles(file);
  await dialog.getByRole("button", { name: "Row 3: No @" }).click();
  await dialog.getByLabel("Email 3").fill("tomas@example.com");
  await expect(dialog.getByRole("listitem").last()).toContainText("Twice in the list");
  await dialog.getByRole("button", { name: "Import 3 people" }).click();
  await expect(maya.getByText("Import complete: 3 added")).toBeVisible();
  await expect(dialog).toBeHidden();

  const row = (name: string) => maya.getByRole("listitem").filter({ hasText: name });
  const choose = async (name: string, action: string) => {
    await row(name)
      .getByRole("button", { name: /^Actions for/ })
      .click();
    await maya.getByRole("menuitem", { name: action }).click();
  };
  // The search is in lower case, the name is not. Waiting for another row to vanish makes sure
  // that the filter has taken effect.
  await maya.getByRole("searchbox").fill("tomás");
  await expect(row("José Nuñez")).toBeHidden();
  await choose("Tomás", "Reject");
  await maya
    .getByRole("dialog")
    .getByLabel(/^Reason/)
    .fill("<b>Full</b>");
  await maya.getByRole("dialog").getByRole("button", { name: "Reject" }).click();
  await expect(row("Tomás")).toContainText("rejected");
  await choose("Tomás", "Approve");
  await maya.getByRole("button", { name: "Approve", exact: true }).click();
  await expect(row("Tomás")).toContainText("confirmed");
  await maya.getByRole("searchbox").fill("");
  await choose("Grace Mbeki", "Promote to Presenter");
  await expect(row("Grace Mbeki")).toContainText("Presenter");

  const { event } = await ask(maya, "/event/getEventByEventNumber", { eventnumber: meeting.eventNumber });
  expect(event).toMatchObject({
    eventName: "Design systems that last",
    presenterInviteList: emailOf("Grace Mbeki"),
  });
  // The wait for the download starts before the click, as an event that fires earlier than its
  // listener is lost.
  const [sheet] = await Promise.all([
    maya.waitForEvent("download"),
    maya.getByRole("button", { name: "Export CSV" }).click(),
  ]);
  const [head, ...rows] = await cellsOf(sheet);
  expect(head?.slice(0, 6)).toEqual(["Name", "Email", "Date", "Time", "Status", "Access Code"]);
  // The first registration comes first and the imported people follow in list order, without the
  // repeated address. The apostrophe makes a spreadsheet take the cell as text.
  expect(rows.map(([name]) => name)).toEqual(["'=Grace Mbeki", "O'Brien, Ana", "José Nuñez", "Tomás"]);

  // The stage needs the code from her own mail, as somebody else has typed her address before.
  const { mails } = (await ask(grace, "/outbox/getMails", {})) as unknown as { mails: { html: string }[] };
  const newCode = /accessCode=(\w+)/.exec(mails[0]?.html ?? "")?.[1];
  const isPresenter = async (accessCode: string | undefined) =>
    ask(grace, "/webinar/verifyAccessCode", { eventId: meeting.eventNumber, accessCode });
  expect(await isPresenter(newCode)).toMatchObject({ valid: true, isPresenter: true });
  // The first code still lets her in after the promotion, but not as a presenter.
  expect(await isPresenter(registration.accessCode)).toMatchObject({ valid: true, isPresenter: false });
});

test("a host changes what people hear, and it arrives with its picture", async ({ backend, person, visitor }) => {
  const maya = await person("Maya Lindqvist");
  const { eventid } = await publishWebinar(maya, { ticketQuantity: 10 });
  await maya.goto(`/paid-webinar/manage/${String(eventid)}?tab=email`);
  await maya.getByRole("button", { name: /^Confirmation/ }).click();
  await maya.getByRole("button", { name: "Image" }).click();
  const buffer = await maya.screenshot({ clip: { x: 0, y: 0, width: 200, height: 100 } });
  await maya.locator("media-field input").setInputFiles({ name: "map.png", mimeType: "image/png", buffer });
  await maya.locator(".subject").click();
  // Placeholders are tried in single and in double braces. The preview puts Attendee for the first
  // name, while the mail has Nora, taken from Nora Lind.
  await maya.getByLabel("Subject Line").fill("{first_name}, see you at {{webinar_name}}");
  await expect(maya.locator(".subject")).toContainText("Attendee, see you at Design systems that last");
  await maya.getByRole("button", { name: "Update" }).click();
  await maya.getByRole("dialog", { name: "Update Complete" }).getByRole("button", { name: "Done" }).click();

  const server = await mailbox();
  await backend.restart({ VIMO_SMTP: server.url, VIMO_MAIL_FROM: "vimo@example.org", VIMO_PUBLIC_URL: backend.url });
  await proveAddress(maya, server);
  const nora = await visitor();
  await nora.goto("/login");
  await ask(nora, "/webinar/register", { eventid, responses: { "Full Name": "Nora Lind", email: "nora@example.com" } });
  // One mail carried the code that proved the host's address and the other is the confirmation, so
  // 2 are awaited and the first is skipped.
  await expect.poll(() => server.mails.length).toBe(2);
  const [, mail] = server.mails;
  expect(mail?.text).toContain("Subject: Nora, see you at Design systems that last");
  expect(mail?.text).toMatch(/Content-Type: image\/png/);
  expect(mail?.text).toMatch(/text\/calendar/);
});

test("who registers finds their mail from the dashboard, and takes the webinar into their calendar", async ({
  person,
}) => {
  const [maya, grace] = [await person("Maya Lindqvist"), await person("Grace Mbeki")];
  const { eventid: eventId } = await publishWebinar(maya);
  const confirmation = { subject: "See you", blocks: [newEmailBlock("text", { content: "{calendar_link}" })] };
  // The new templates object replaces the default one as a whole, while the other default settings
  // stay.
  const emailSectionConfig = JSON.stringify({ ...defaultMails(), templates: { confirmation } });
  await ask(maya, "/event/updateWebinarEventById", { event: { eventId, emailSectionConfig } });
  const responses = { "Full Name": "Grace Mbeki", email: emailOf("Grace Mbeki") };
  await ask(grace, "/webinar/register", { eventid: eventId, responses });
  await grace.getByRole("button", { name: /^Account of/ }).click();
  await grace.getByRole("menuitem", { name: "Emails" }).click();
  const [entry] = await Promise.all([
    grace.waitForEvent("download"),
    grace.getByRole("link", { name: "Add to your calendar" }).click(),
  ]);
  expect(entry.suggestedFilename()).toBe("webinar.ics");
});
