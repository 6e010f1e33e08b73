/*
 * Runs a real back end and reads what lands in people's mailboxes when they register, are invited,
 * rejected or promoted, or when their webinar moves or disappears. The setup before each test
 * signs up a host and a registrant and creates one event, whose id the helpers read from a shared
 * variable at the moment they are called. Time passes by faking the clock and restarting the back
 * end, which then catches up on what is due. Some tests write to the SQLite file directly, to
 * reach states that the calls can't produce, such as a full disk or thousands of registrations.
 */
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { beforeEach, expect, it, onTestFinished, vi } from "vitest";
import { defaultMails, newEmailBlock } from "../../protocol/webinar/mail-template.ts";
import { mailbox } from "../../e2e/mailbox.ts";
import { testBackend } from "../testing.ts";

const { call, dataFolder, signUp, restart, url } = testBackend();
const [minute, hour] = [60_000, 60 * 60_000];
/**
 * Thirty hours ahead leaves six hours until the reminder for 24 hours before is due, so whoever
 * registers at the start of a test is in time for it.
 */
const start = Date.now() + 30 * hour;
/**
 * The markup in the title is deliberate: subjects and calendar entries have to keep it as plain
 * text, while the HTML of a mail must not let it through as a tag.
 */
const webinar = {
  eventName: "Design <b>systems</b>",
  eventNumber: "PW123456",
  startTime: start,
  endTime: start + hour,
  isWebinarMode: true,
  isPaid: true,
  enableRegistrationForm: true,
  clientInfo: { timeZone: "Europe/Berlin" },
};

let [maya, nora, eventId] = ["", "", 0];
beforeEach(async () => {
  maya = await signUp("maya@example.com", "Maya Lind");
  nora = await signUp("nora@example.com", "Nora Petrova");
  eventId = (await call("/event/createEvent", { event: webinar }, maya))["event"].eventId as number;
  await change({});
});

/**
 * Sends the whole webinar with the given fields on top. A field of `webinar` that one call changed
 * therefore goes back to its first value with the next call, unless it is passed again.
 */
const change = (fields: object) =>
  call("/event/updateWebinarEventById", { event: { ...webinar, eventId, ...fields } }, maya);
/**
 * Without a token the caller is a stranger who merely typed the address. With Nora's token the
 * answer also carries her access code, which several tests need.
 */
const register = (email = "nora@example.com", token = "") =>
  call("/webinar/register", { eventid: eventId, responses: { email } }, token);
const mails = async (token = nora) =>
  (await call("/outbox/getMails", {}, token))["mails"] as { subject: string; html: string }[];
/**
 * The mailbox lists the newest mail first. Reversing it gives the order of sending, so `at(-1)` is
 * the latest subject here, whereas `[0]` is the latest in `mails`.
 */
const subjects = async (token = nora) => (await mails(token)).map(({ subject }) => subject).reverse();

/** Lets the back end sleep until this time. */
async function wakeAt(time: number) {
  // Just `Date` is faked. The timers stay real, or the wait of 50 ms below would never end.
  vi.useFakeTimers({ toFake: ["Date"], now: time });
  onTestFinished(() => void vi.useRealTimers());
  await restart();
  // What is due leaves after the start, so it gets a moment of real time before the test looks.
  await new Promise((later) => setTimeout(later, 50));
}

it("reminds each person once, across restarts, and thanks nobody who wasn't asked to", async () => {
  await register();
  await wakeAt(start - 24 * hour + minute);
  // A second start one minute later finds the same reminder due. Without a lasting note of what
  // was sent, it would go out twice.
  await wakeAt(start - 24 * hour + 2 * minute);
  await wakeAt(start - 5 * minute); // the one for an hour before is too late by now
  await wakeAt(start + minute);
  // An hour after the end. The default settings ask for no follow-up, so the list below ends with
  // the last reminder.
  await wakeAt(start + 2 * hour);
  expect(await subjects()).toEqual([
    "Confirmation: Your registration for Design <b>systems</b>",
    "Reminder: Design <b>systems</b> starts in 24 hours",
    "Starts in 10 minutes: Design <b>systems</b>",
  ]);
});

it("tells nobody on the day itself that they meet tomorrow, when the back end was off until then", async () => {
  await register();
  // The reminder for 24 hours before would be 16 hours late here, and its words would be untrue,
  // so the confirmation stays the one mail.
  await wakeAt(start - 8 * hour);
  expect(await subjects()).toHaveLength(1);
  // Half an hour before the start, one more mail is still welcome, although the mark of one hour
  // before passed 30 minutes ago.
  await wakeAt(start - hour / 2);
  expect(await subjects()).toHaveLength(2);
});

it("tells of a new time, which has reminders of its own, and of a webinar that is gone", async () => {
  await register();
  await wakeAt(start - 24 * hour + minute);
  const later = start + 72 * hour;
  await change({ startTime: later, endTime: later + hour });
  // The first start had its 24-hour reminder already. That must not count for the new start three
  // days later, so a second one is expected.
  await wakeAt(later - 24 * hour + minute);
  await call("/event/deleteEventById", { eventId }, maya);
  expect((await subjects()).map((subject) => subject.split(":")[0])).toEqual([
    "Confirmation",
    "Reminder",
    "Changed",
    "Reminder",
    "Cancelled",
  ]);
});

it("tells of a new time also when the disk was full as it was saved, or the back end stopped", async () => {
  await register();
  // A second connection to the file that the back end has open. It is closed after each statement,
  // so it holds no lock while the next call runs.
  const edit = (sql: string) => {
    const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
    database.exec(sql);
    database.close();
  };
  // From here on, each insert into `mails` fails, so the change can be noted but not told.
  edit("CREATE TRIGGER full BEFORE INSERT ON mails BEGIN SELECT RAISE(ABORT, 'disk is full'); END");
  const later = { startTime: start + 2 * hour, endTime: start + 3 * hour };
  expect(await change(later)).toMatchObject({ status: 500 });
  expect(await subjects()).toHaveLength(1);
  edit("DROP TRIGGER full");
  // The mail and the removal of its row in `heldMails` share a transaction, so the failed attempt
  // has left nobody marked as told. Sending the same times again now brings the mail.
  expect(await change(later)).toMatchObject({ status: 200 });
  // The restart looks for held mails once more. A row that was left behind would show up as a
  // second "Changed".
  await restart();
  expect((await subjects()).map((subject) => subject.split(":")[0])).toEqual(["Confirmation", "Changed"]);
});

it("tells nobody the former time at last whose host changes it while reminders, and mails that had to wait, leave", async () => {
  await register();
  const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
  // One registration exists when the join reads the table, so it yields exactly 3000 guests. Their
  // negative ids can't collide with Nora's. Everybody then gets a row in `heldMails`, which gives
  // the next start a long queue to work through.
  database.exec(`
    UPDATE registrations SET registeredAt = 0;
    WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 3000)
    INSERT INTO registrations (registrationId, eventId, email, name, status, accessCode, answers, registeredAt)
    SELECT -n, eventId, 'guest' || n || '@example.com', 'Guest', status, 'CODE' || n, '{}', 0 FROM registrations, numbers;
    INSERT INTO heldMails SELECT registrationId, '' FROM registrations;
  `);
  database.close();
  await restart();
  // Arrives while the queue is being sent. `#release` reads the event anew for each part, so later
  // parts tell the new time, and those who had the former one hear of the change. The year 2040 is
  // easy to find in the text.
  await change({ startTime: Date.UTC(2040, 4, 1), endTime: Date.UTC(2040, 4, 2) });
  expect((await mails())[0]?.html).toContain("2040");
});

it("tells those whom their host imports of the time that holds by then", async () => {
  // Nora comes last, after 999 others, so that the change can overtake the import before her mail
  // is written.
  const guests = Array.from({ length: 999 }, (_, at) => ({ name: "Guest", email: `guest${String(at)}@example.com` }));
  const attendees = [...guests, { name: "Nora Petrova", email: "nora@example.com" }];
  const [imported] = await Promise.all([
    call("/webinar/importAttendees", { eventId, attendees }, maya),
    change({ startTime: Date.UTC(2040, 4, 1), endTime: Date.UTC(2040, 4, 2) }),
  ]);
  expect(imported).toMatchObject({ results: { successCount: 1000 } });
  expect((await mails())[0]?.html).toContain("2040");
});

it("writes what the host wrote, and nothing that a title or a name smuggles in", async () => {
  // The text leaves `<i>` open, hides a script inside it and has a line break. The button carries
  // a URL that would run code. The expectations below show what becomes of each.
  const blocks = [
    newEmailBlock("text", { content: "Hi {first_name} <i>and <script>alert(1)</script>all\n{join_link}" }),
    newEmailBlock("button", { text: "Go", url: "javascript:alert(1)" }),
  ];
  const templates = { confirmation: { subject: "{first_name}, see {{webinar_name}}", blocks } };
  await change({ emailSectionConfig: JSON.stringify({ ...defaultMails(), templates }) });
  const { registration } = await register("nora@example.com", nora);
  const [mail] = await mails();
  // The registration gave no name, so the greeting falls back to "there", even though Nora's
  // account has one. A subject is plain text and keeps the title's tags as they are.
  expect(mail?.subject).toBe("there, see Design <b>systems</b>");
  expect(mail?.html).toContain(
    `Hi there <i>and all<br><a href="/home/PW123456?accessCode=${registration.accessCode as string}">Join the webinar</a></i>`,
  );
  // The pattern `script` covers both the tag and the button's `javascript:` URL.
  expect(mail?.html).not.toMatch(/script|<b>systems/);

  const entry = await (await fetch(`${url()}/webinar/calendar/${registration.accessCode as string}`)).text();
  expect(entry).toContain("SUMMARY:Design <b>systems</b>\r\n");
  expect(entry).toContain(`accessCode=${registration.accessCode as string}\r\n`);
  // Calendar files fold long lines with a line break and a space. Removing those joins the
  // description again, so that one pattern can span it.
  expect(entry.replaceAll("\r\n ", "")).toMatch(/^DESCRIPTION:Hosted by .*Join: http.*accessCode=/m);
});

// A comma turns the name round if one word stands before it, as in "Groß, Jörg", or if that part
// begins in lower case, as in "von Hohenstein". "Jörg Groß, PhD" is neither, so its first word
// counts. A first word with a dot, colon or slash, or with more than 40 characters, gives "there".
it.each([
  ["Nora Lind", "Nora"],
  ["Groß, Jörg", "Jörg"],
  ["von Hohenstein, Maximiliane", "Maximiliane"],
  ["Jörg Groß, PhD", "Jörg"],
  ["https://evil.example Nora", "there"],
  ["evil.example", "there"],
  ["N".repeat(41), "there"],
])("greets who registered as %j with %j", async (name, greeting) => {
  const fields = [{ type: "text", label: "Name" }];
  await change({
    registrationPageConfig: JSON.stringify({ blocks: [{ id: "form", type: "form", data: { fields } }] }),
  });
  await call("/webinar/register", { eventid: eventId, responses: { email: "nora@example.com", name } });
  expect((await mails())[0]?.html).toContain(`Hi ${greeting},`);
});

it("sends no confirmation that the host has switched off, unless it alone brings the code", async () => {
  const settings = { ...defaultMails().settings, confirmationEmail: false };
  const emailSectionConfig = JSON.stringify({ ...defaultMails(), settings });
  await change({ emailSectionConfig });
  await register();
  expect(await mails()).toEqual([]);
  // Presenters open the stage with a code that comes by mail alone. Holding theirs back would lock
  // them out, so the host's switch doesn't apply to them.
  await change({ emailSectionConfig, presenterInviteList: "bo@example.com" });
  expect((await register("bo@example.com"))["message"]).toContain("emailed to you");
});

it("sends by hand to those who come and still want to hear, and tells how many", async () => {
  const { accessCode } = (await register("nora@example.com", nora))["registration"] as { accessCode: string };
  await register("bo@example.com");
  expect(await call("/event/sendReminderEmail", { eventId, type: "1h" }, maya)).toMatchObject({ sent: 2 });
  expect(await call("/webinar/endReminders", { accessCode })).toMatchObject({ status: 200 });
  expect(await call("/event/sendReminderEmail", { eventId, type: "1h" }, maya)).toMatchObject({ sent: 1 });
  expect(await subjects()).toContain("Starting Soon: Design <b>systems</b>");
  // Nora is signed in but isn't the host, and is answered as if the event didn't exist.
  expect(await call("/event/sendReminderEmail", { eventId, type: "1h" }, nora)).toMatchObject({ status: 404 });
  expect(await call("/webinar/endReminders", { accessCode: "ABCDEFGHJ" })).toMatchObject({ status: 404 });
});

it("sends no reminder again that its host has sent when it was nearly due", async () => {
  await register(); // 30 hours before
  // Both are sent 30 hours before the start. That is 6 hours early for "24h", which then counts as
  // sent, but 29 hours early for "1h", which comes again by itself. Hence "Starting Soon" appears
  // twice below.
  for (const type of ["24h", "1h"]) await call("/event/sendReminderEmail", { eventId, type }, maya);
  await wakeAt(start - 23 * hour);
  await wakeAt(start - hour + minute);
  expect((await subjects()).map((subject) => subject.split(":")[0])).toEqual([
    "Confirmation",
    "Reminder",
    "Starting Soon",
    "Starting Soon",
  ]);
});

it("thanks those who were there, and not those of an evening that was broken off", async () => {
  const settings = { ...defaultMails().settings, followUp: true };
  await change({ emailSectionConfig: JSON.stringify({ ...defaultMails(), settings }) });
  const codes = [await register("nora@example.com", nora), await register("bo@example.com")].map(
    ({ registration }) => (registration as { accessCode: string }).accessCode,
  );
  const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
  // Position 0 is Nora, whose run fills the planned time. Position 1 is Bo, whose run lies 24
  // hours earlier, from `start - 24 * hour` to `start - 23 * hour`. Both stayed to the end of
  // their run, so the run alone decides who is thanked.
  for (const [at, accessCode] of codes.entries()) {
    const [startTime, endTime] = [start - at * 24 * hour, start + hour - at * 24 * hour];
    const run = { startTime, endTime, visits: [{ accessCode, stays: [{ from: startTime, to: endTime }] }] };
    // The values go in by position, so their order has to match the columns of `occurrences`.
    database
      .prepare("INSERT INTO occurrences VALUES (?, ?, ?, ?)")
      .run(eventId, run.startTime, JSON.stringify(run), run.endTime);
  }
  database.close();
  await wakeAt(start + 2 * hour);
  expect((await subjects()).at(-1)).toContain("Thank you");
  expect((await subjects(await signUp("bo@example.com"))).at(-1)).toContain("Confirmation");
});

it("gives invited people their seat where nobody registers by themselves", async () => {
  const invited = { enableRegistrationForm: false, toInviteEmaillist: "nora@example.com,bo@example.com" };
  await change({ ...invited, invitationMessage: "Bring tea<br/>& <cake>" });
  // The same list once more must not invite anybody a second time.
  await change(invited);
  const { attendees } = await call("/webinar/getAttendees", { eventid: eventId }, maya);
  expect(attendees).toHaveLength(2);
  expect(await subjects()).toEqual(["Invitation: Design <b>systems</b>"]);
  // The host's line break survives as a tag, while "&" and "<" arrive as character references,
  // whether named or numeric.
  expect((await mails())[0]?.html).toMatch(/Maya Lind invites you.*Bring tea<br>&#?\w+; &#?\w+;cake/);

  // Taking somebody off the list makes room.
  const others = { enableRegistrationForm: false, toInviteEmaillist: "cy@example.com,bo@example.com" };
  // Two seats for three known people work because Nora, who is no longer on the list, gives hers
  // up before Cy gets one.
  expect(await change({ ...others, ticketQuantity: 2 })).toMatchObject({ status: 200 });
  const { attendees: now } = await call("/webinar/getAttendees", { eventid: eventId }, maya);
  const seats = (now as { email: string; access_code: string | null }[]).map((one) => [one.email, !!one.access_code]);
  expect(Object.fromEntries(seats)).toEqual({
    "nora@example.com": false,
    "bo@example.com": true,
    "cy@example.com": true,
  });
});

it("sends invited people the confirmation that the host has written", async () => {
  const blocks = [newEmailBlock("text", { content: "You are in" })];
  const templates = { confirmation: { subject: "Welcome", blocks } };
  const emailSectionConfig = JSON.stringify({ ...defaultMails(), templates });
  await change({ enableRegistrationForm: false, toInviteEmaillist: "nora@example.com", emailSectionConfig });
  // `#sendEntry` prefers the host's own confirmation to the built-in invitation, so invited people
  // get "Welcome" too.
  expect(await subjects()).toEqual(["Welcome"]);
});

it("stores nothing of a webinar that would give seats to more people than it has", async () => {
  const invited = {
    enableRegistrationForm: false,
    toInviteEmaillist: "nora@example.com,bo@example.com,cy@example.com",
  };
  expect(await change({ ...invited, ticketQuantity: 2, eventName: "Full" })).toMatchObject({
    status: 400,
    error: expect.stringContaining("no seat for 1 of the people") as string,
  });
  // The new title came in the same call as the list that was too long, so it must be refused along
  // with it.
  expect((await call("/event/getEventById", { eventId }, maya))["event"]).toMatchObject({
    eventName: webinar.eventName,
  });
  expect(await subjects()).toEqual([]);
  expect(await change({ ...invited, ticketQuantity: 3 })).toMatchObject({ status: 200 });
});

it("keeps what it promised until the host's address is proved, and tells each person once how things stand", async () => {
  const server = await mailbox();
  // Leaves out the host's own mails, as the code that proves the address goes out before anything
  // else may.
  const told = () => server.mails.filter(({ to }) => to[0] !== "maya@example.com");
  await restart({
    VIMO_SMTP: server.url,
    VIMO_MAIL_FROM: "vimo@example.org",
    VIMO_PUBLIC_URL: "http://127.0.0.1:4280",
  });
  await register();
  await register("sam@example.com");
  await register("ida@example.com");
  const again = await register();
  expect(again["registration"]).toMatchObject({ isMailHeld: true });
  expect(again["message"]).toContain("once the host has verified");
  const { attendees } = await call("/webinar/getAttendees", { eventid: eventId }, maya);
  const [, sam, ida] = (attendees as { registration_id: number }[]).map((one) => one.registration_id);
  await call("/webinar/reject-attendee", { registrationId: sam, reason: "Full" }, maya);
  await call("/webinar/promoteAttendee", { registrationId: ida, eventId }, maya);
  // The list is passed again so that Ida stays a presenter. The later end also notes a change for
  // those who may come, on top of what already waits for them.
  await change({ presenterInviteList: "ida@example.com", endTime: start + 2 * hour });
  // Four registrations, a rejection, a promotion and a change leave three waiting mails, because
  // `heldMails` has one row for each registration and a newer note replaces the older.
  expect(await call(`/webinar/mailState/${String(eventId)}`, undefined, maya)).toMatchObject({ waiting: 3 });
  expect(told()).toEqual([]);

  await call("/user/sendLinkCredentialOtp", { email: "maya@example.com" }, maya);
  const code = () => /\d{6}(?= is your code)/.exec(server.mails[0]?.text ?? "")?.[0];
  await expect.poll(code).toBeTruthy();
  await call("/user/verifyLinkCredentialOtp", { otp: code(), email: "maya@example.com" }, maya);
  await expect.poll(() => told().filter(({ text }) => !text.includes("Subject: Invitation"))).toHaveLength(3);
  const textTo = (email: string) => told().find(({ to }) => to[0] === email)?.text;
  // Nora hears of her seat and not of a change, since she never knew the former end.
  expect(textTo("nora@example.com")).toContain("Subject: Confirmation");
  expect(textTo("sam@example.com")).toContain("Full");
  expect(told().some(({ to, text }) => to[0] === "ida@example.com" && text.includes("Subject: You present"))).toBe(
    true,
  );
  expect(await call(`/webinar/mailState/${String(eventId)}`, undefined, maya)).toMatchObject({ waiting: 0 });
});

it("tells who had a seat that it is gone, not that there was none", async () => {
  await register();
  const { attendees } = await call("/webinar/getAttendees", { eventid: eventId }, maya);
  const [{ registration_id: registrationId }] = attendees as [{ registration_id: number }];
  await call("/webinar/reject-attendee", { registrationId, reason: "As you asked" }, maya);
  // Nora had a code, so `#tellRejected` writes "has cancelled". Without one it would say "could
  // not accept".
  expect((await mails())[0]?.html).toMatch(/Maya Lind has cancelled your registration .*As you asked/);
});

it("floods nobody's mailbox, whatever the host does", async () => {
  await register();
  const { attendees } = await call("/webinar/getAttendees", { eventid: eventId }, maya);
  const [{ registration_id: registrationId }] = attendees as [{ registration_id: number }];
  // Each round ends with a promotion, which mails the code for the stage again.
  const toggle = async () => {
    await call("/webinar/downgradeAttendee", { registrationId, eventId }, maya);
    return call("/webinar/promoteAttendee", { registrationId, eventId }, maya);
  };
  let last = await toggle();
  for (let times = 1; times < 15; times++) last = await toggle();
  expect(last).toMatchObject({ status: 429, error: expect.stringContaining("tomorrow") as string });
  // One confirmation and twelve more. The other promotions were refused, and the moves below add
  // nothing to her mailbox either.
  expect(await mails()).toHaveLength(1 + 12);
  for (let times = 1; times < 10; times++) last = await change({ startTime: start + times * minute });
  expect(last).toMatchObject({ status: 429, error: { message: expect.stringContaining("moved this") as string } });
  expect(await mails()).toHaveLength(1 + 12);
  await call("/event/deleteEventById", { eventId }, maya);
  // The cancellation is sent with `isLast`, and reaches her although her limit for this host is
  // used up.
  expect((await subjects()).at(-1), "nobody comes in vain").toContain("Cancelled");
});
