/*
 * Checks who gets mail when an event is changed, moved, cancelled or loses guests, and how many
 * strangers a new host can write to. Each test acts through the backend's own calls as host and
 * guest, then reads the result from the guest's outbox or straight from the `mails` table. The
 * first test also follows the link in the latest mail, since a mail that no longer leads in would
 * be useless. Registration states that the calls here don't produce are written into the database
 * file directly.
 */
import { join } from "node:path";
import { DatabaseSync } from "node:sqlite";
import { expect, it } from "vitest";
import { mailbox } from "../../e2e/mailbox.ts";
import { testBackend } from "../testing.ts";

const { call, createEvent, dataFolder, restart, signUp } = testBackend();
const hour = 3_600_000;
const address = "bo@vimo.test";
const premium = { isWebinarMode: true, isPaid: true };
/**
 * Read once when the tests load: the event starts an hour from then and lasts an hour.
 */
const times = { startTime: Date.now() + hour, endTime: Date.now() + 2 * hour };

const [moved, relinked, cancelled] = ["Changed", "Changed", "Cancelled"];
/**
 * Three mails: for the new time, the new passcode and the deletion. The change of name in between
 * brings none.
 */
const byLink = [moved, relinked, cancelled];
/**
 * Whoever holds a code of their own isn't told of a new passcode, because their link doesn't
 * depend on it.
 */
const byCode = [moved, cancelled];

interface Case {
  kind: object;
  /** What happened to them before the event changes. */
  before?: "accepted" | "player" | "registered" | "rejected" | "cancelled";
  /**
   * How the subjects begin, oldest first. Use the constants above rather than an equal list: the
   * test compares with `byLink` by identity.
   */
  hears: string[];
}

// Each row is one way of having been asked, and expects one mail for each change that matters to
// it. A rejected registration outweighs the invitation, so that person hears nothing, while a
// cancelled one leaves them invited by the link.
it.each<[string, Case]>([
  ["is invited", { kind: { toInviteEmaillist: address }, hears: byLink }],
  ["is invited as a copy", { kind: { ccInviteEmaillist: `ann@vimo.test,${address}` }, hears: byLink }],
  ["is invited unseen", { kind: { bccInviteEmaillist: address }, hears: byLink }],
  ["was accepted", { kind: { isWatchPartyMode: true, isMakeitPrivate: true }, before: "accepted", hears: byLink }],
  ["acts", { kind: { isStudioMode: true, actorEmaillist: address }, hears: byLink }],
  ["plays", { kind: { isTournamentMode: true }, before: "player", hears: byLink }],
  ["presents", { kind: { ...premium, presenterInviteList: address }, hears: byLink }],
  ["has registered", { kind: premium, before: "registered", hears: byCode }],
  [
    "has registered, and presents",
    { kind: { ...premium, presenterInviteList: address }, before: "registered", hears: byCode },
  ],
  ["gave up paying", { kind: { ...premium, toInviteEmaillist: address }, before: "cancelled", hears: byLink }],
  ["was rejected", { kind: { ...premium, toInviteEmaillist: address }, before: "rejected", hears: [] }],
])("tells who %s once of each change, and by a link that leads in", async (_, { kind, before, hears }) => {
  const [hanna, bo] = [await signUp("hanna@vimo.test", "Hanna Berg"), await signUp(address)];
  const path = "isPaid" in kind ? "/event/updateWebinarEventById" : "/event/updateEventById";
  // `eventId` is declared further down; that works because `save` first runs after it is set.
  const save = async (fields: object) =>
    expect(await call(path, { event: { eventId, ...fields } }, hanna)).toMatchObject({ success: true });
  const { eventId, eventNumber } = await createEvent(
    { ...times, ...kind, enablePassword: true, eventPass: "tea" },
    hanna,
  );
  // Invitations to a premium webinar wait until its page is saved. Without this step nobody would
  // have been asked yet.
  if ("isPaid" in kind) await save({ registrationPageConfig: "{}" });
  if (before === "accepted") {
    const person = { email: address, firstName: "Bo", lastName: "", companyName: "", region: "" };
    await call("/event/askForInvitation", { eventNumber, ...person });
    await call("/event/acceptWatchPartyRsvpReply", { eventId, email: address }, hanna);
  } else if (before === "player") {
    const service = "/form/rest/gaming/rsvp";
    const playerDetails = [{ name: "Bo", email: address }];
    await call(`${service}/createRSVP`, { tournamentId: eventNumber, teamName: "Owls", playerDetails });
    const { teams } = await call(`${service}/getRSVPTeams`, { tournamentId: eventNumber }, hanna);
    await call(`${service}/finalizeRSVP`, { teamId: (teams as [{ teamId: string }])[0].teamId }, hanna);
  } else if (before) {
    await call("/webinar/register", { eventid: eventId, responses: { email: address } }, bo);
    const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
    // Only "registered" comes out of the call itself; the other two states are set by hand.
    if (before !== "registered") database.prepare("UPDATE registrations SET status = ?").run(before);
    database.close();
  }
  const mails = async () => (await call("/outbox/getMails", {}, bo))["mails"] as { subject: string; html: string }[];
  // Invitations and confirmations sent so far, which the comparison at the end leaves out.
  const earlier = (await mails()).length;

  await save({ startTime: times.startTime + hour, endTime: times.endTime + hour });
  await save({ eventPass: "cake" });
  const [latest] = await mails();
  // For `byLink` the latest mail is about the passcode. For `byCode` it is still the one about the
  // new time, and its link has to work after the passcode has changed.
  if (hears.length) expect(await isLedIn(latest?.html ?? "", bo)).toBe(true);
  if (hears === byLink) expect(latest?.html).toMatch(/Hanna Berg has changed.*Use this link from now on/);
  await save({ eventName: "Friday" });
  await call("/event/deleteEventById", { eventId }, hanna);
  // The outbox lists the newest first. With 2 earlier mails out of 5, the first 3 are kept and
  // then turned round. With none, `-0 || undefined` keeps the whole list, where `slice(0, -0)`
  // would give an empty one.
  const told = (await mails()).slice(0, -earlier || undefined).reverse();
  expect(told.map(({ subject }) => subject.split(":")[0])).toEqual(hears);
});

it("tells people who are taken off the list, if they can't get in any more", async () => {
  const hanna = await signUp("hanna@vimo.test", "Hanna Berg");
  const lists = { toInviteEmaillist: `${address},ann@vimo.test`, presenterInviteList: "cy@vimo.test" };
  // The same two people are taken off four kinds of event. The names return in the subjects and so
  // tell which event a mail was about.
  const cases: [string, object][] = [
    ["/event/updateEventById", { eventName: "Open" }],
    ["/event/updateEventById", { eventName: "Closed", isOnlyInvitedAttendees: true }],
    ["/event/updateWebinarEventById", { eventName: "Seats", ...premium, enableRegistrationForm: false }],
    ["/event/updateWebinarEventById", { eventName: "Free to register", ...premium }],
  ];
  for (const [path, kind] of cases) {
    const { eventId } = await createEvent({ ...times, ...lists, ...kind }, hanna);
    const save = (fields: object) => call(path, { event: { eventId, ...fields } }, hanna);
    if ("isPaid" in kind) await save({ registrationPageConfig: "{}" });
    await save({ toInviteEmaillist: "ann@vimo.test", presenterInviteList: "" });
  }
  const lastTo = async (email: string) => {
    const { mails } = await call("/outbox/getMails", {}, await signUp(email));
    // Other mails yield an empty array, which `flatMap` drops; what remains are event names,
    // newest first.
    return (mails as { subject: string }[]).flatMap(
      ({ subject }) => /^No longer invited: (.*)/.exec(subject)?.[1] ?? [],
    );
  };
  // Nothing is said about "Open", whose link still lets him in, nor about "Free to register",
  // where he can sign up by himself.
  expect(await lastTo(address)).toEqual(["Seats", "Closed"]);
  expect(await lastTo("ann@vimo.test")).toEqual([]);
  // A presenter also loses the way to the stage of "Free to register", which registering wouldn't
  // give back.
  expect(await lastTo("cy@vimo.test")).toEqual(["Free to register", "Seats"]);
});

it("cancels nothing that has taken place", async () => {
  const [hanna, bo] = [await signUp("hanna@vimo.test", "Hanna Berg"), await signUp(address)];
  const { eventId } = await createEvent({ ...times, toInviteEmaillist: address }, hanna);
  // The host moves the event into the past, so neither this save nor the deletion is told. The one
  // mail expected below is the invitation.
  const event = { eventId, startTime: Date.now() - 2 * hour, endTime: Date.now() - hour };
  await call("/event/updateEventById", { event }, hanna);
  await call("/event/deleteEventById", { eventId }, hanna);
  expect((await call("/outbox/getMails", {}, bo))["mails"]).toHaveLength(1);
});

/**
 * 2000 different addresses, such as ana0 to ana1999. The two crowds share none, so a second one
 * that got through would bring the count to 4000.
 */
const crowd = (name: string) => Array.from({ length: 2000 }, (_, at) => `${name}${String(at)}@vimo.test`).join();
const past = { startTime: Date.now() - 2 * hour, endTime: Date.now() - hour };

type Save = (fields: object, isWebinar?: boolean) => Promise<unknown>;

// The number is how many different people may have mail after both events. Each row tries another
// way to reach a second crowd; the first row reaches nobody, as its webinar never gets a page.
it.each<[string, number, object, (save: Save) => unknown]>([
  ["plans a webinar without a page", 0, premium, () => {}],
  ["makes a meeting of such a webinar", 2000, premium, (save) => save({ isPaid: false, isWebinarMode: false })],
  ["moves an event that was over", 2000, past, (save) => save(times)],
  [
    "gives seats in a webinar that was over",
    2000,
    { ...premium, ...past, enableRegistrationForm: false },
    async (save) => {
      // The page is saved while the webinar is still over, and only the next save moves it ahead,
      // so seats become due in that second step.
      await save({ registrationPageConfig: "{}" }, true);
      return save({ registrationPageConfig: "{}", ...times }, true);
    },
  ],
])("lets a new host write to no more strangers than they may invite who %s: %i", async (_, people, kind, change) => {
  const hanna = await signUp("hanna@vimo.test", "Hanna Berg");
  for (const name of ["ana", "bo"]) {
    const { eventId } = await createEvent({ ...times, ...kind, toInviteEmaillist: crowd(name) }, hanna);
    const save = (fields: object, isWebinar = false) =>
      call(`/event/update${isWebinar ? "Webinar" : ""}EventById`, { event: { eventId, ...fields } }, hanna);
    // The answers aren't checked, because the save for the second crowd may be refused; only the
    // mails decide.
    await change(save);
    await call("/event/deleteEventById", { eventId }, hanna);
  }
  const database = new DatabaseSync(join(dataFolder(), "vimo.sqlite"));
  // Counts people, not mails: an invitation and a cancellation to one address are one.
  const told = database.prepare("SELECT count(DISTINCT recipient) AS people FROM mails").get();
  database.close();
  expect(told).toEqual({ people });
});

it("counts seats as invitations also while their codes wait for the host to prove an address", async () => {
  // With a mail server set up, the host's address is unproved after signing up, so the codes have
  // to wait.
  await restart({
    VIMO_SMTP: (await mailbox()).url,
    VIMO_MAIL_FROM: "vimo@example.org",
    VIMO_PUBLIC_URL: "http://127.0.0.1:4280",
  });
  const hanna = await signUp("hanna@vimo.test");
  const answers = [];
  for (const name of ["ana", "bo"]) {
    const kind = { ...premium, enableRegistrationForm: false, toInviteEmaillist: crowd(name) };
    const { eventId } = await createEvent({ ...times, ...kind }, hanna);
    const { status } = await call("/event/updateWebinarEventById", { event: { eventId } }, hanna);
    const { attendees } = await call("/webinar/getAttendees", { eventid: eventId }, hanna);
    answers.push({ status, seats: (attendees as unknown[]).length });
  }
  // The first 2000 seats use up the allowance. The second save is refused as a whole, so not even
  // a part of its crowd is seated.
  expect(answers).toEqual([
    { status: 200, seats: 2000 },
    { status: 429, seats: 0 },
  ]);
});

/**
 * Follows the first link of a mail as its reader would, and tells whether it leads in. A
 * registration page only has to load; any other link has to pass the check at the room's door with
 * the passcode and code that it carries.
 */
async function isLedIn(html: string, token: string) {
  const { pathname, searchParams } = new URL(
    /href="([^"]+)"/.exec(html.replaceAll("&amp;", "&"))?.[1] ?? "",
    "http://vimo",
  );
  // The path starts with a slash, so the first piece is empty: "/page/123" gives "page" and "123".
  const [, page, eventnumber = ""] = pathname.split("/");
  if (page === "join-paid-event")
    return (await call("/event/getRegistrationPageData", { eventNumber: eventnumber }))["success"] as boolean;
  const [eventpass, accesscode] = [searchParams.get("pwd") ?? "", searchParams.get("accessCode") ?? ""];
  return (await call("/event/roomJoinVerify", { eventnumber, eventpass, accesscode }, token))["success"] as boolean;
}
