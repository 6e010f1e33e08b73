/*
 * Drives the event endpoints of a test backend through `call`, with the path, body and token that
 * a page would send, and checks status, answer and what is stored. Before each test three people
 * sign up: Ana hosts, Bo is invited, and Ann is a signed-in stranger unless a test gives her a
 * role. Most tests create a variant of `breakfast` or `pastNight` and then look at it through
 * other people's eyes. Where no endpoint can bring about a state, a test opens the same database
 * beside the backend, or joins the event's room as a `Person`.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { demoEventNumber } from "../../protocol/demo-event.ts";
import { openDatabase } from "../database.ts";
import { Person } from "../room/room-fixture.ts";
import { RoomStore } from "../room/room-store.ts";
import { testBackend } from "../testing.ts";

const { call, signUp, restart, url, dataFolder } = testBackend();
const hour = 60 * 60 * 1000;
/**
 * Taken once, so that tests can compare stored times with it exactly. An event from `soon` to
 * `soon + hour` is neither running nor over while the tests run.
 */
const soon = Date.now() + hour;
const breakfast = {
  eventName: "Breakfast",
  eventNumber: "Breakfast1",
  eventPass: "milk.2",
  enablePassword: true,
  startTime: soon,
  endTime: soon + hour,
  isScheduleMode: true,
  toInviteEmaillist: "Bo@example.com,n@example.com,",
  inviteEmaillist: "Bo@example.com,n@example.com,",
};

let ana = "";
let bo = "";
let ann = ""; // her address ends like one that is invited
beforeEach(async () => {
  ana = await signUp("ana@example.com");
  bo = await signUp("bo@example.com", "Bo Chen");
  ann = await signUp("ann@example.com", "Ann Bell");
});

/**
 * Over since two milliseconds after the epoch. With party mode and a `vodLink` it meets each
 * condition for a public recording except the status, which the host has to set first.
 */
const pastNight = {
  ...breakfast,
  startTime: 1,
  endTime: 2,
  isWatchPartyMode: 1,
  linkType: "karaoke",
  vodLink: "/film",
};
/**
 * Creates as Ana unless another token is given. The answer is returned unchecked, so that tests
 * can also expect refusals from it.
 */
const create = (event: object = breakfast, token = ana) => call("/event/createEvent", { event }, token);
const idOf = async () => (await create())["event"].eventId as number;

it("keeps an event for its host, with switches as 1 and 0", async () => {
  const eventId = await idOf();
  // After the restart the answer can only come from what was stored, not from memory.
  await restart();
  const { event } = await call("/event/getEventById", { eventId }, ana);
  // `breakfast` names no layout and no host: the layout is a default, and the host's name is
  // joined from the first and last name of the account.
  expect(event).toMatchObject({ eventName: "Breakfast", enablePassword: 1, hostName: "Ana Lopez", layout: "square" });
  // The name is read from the users table with each query and laid over the record, so a new
  // surname shows in events that were created before it.
  await call("/user/completeUserDetail", { firstName: "Ana", lastName: "Weber", confirmAge: true }, ana);
  const { events } = await call("/event/getOnlyMyEvents", { startTime: Date.now() }, ana);
  expect(events).toMatchObject([{ hostName: "Ana Weber" }]);
});

it("invites by whole address, and shows nobody who else is invited, or a party's film before its time", async () => {
  await create({ ...breakfast, isWatchPartyMode: 1, linkType: "HLS", partyLink: "/film", vodLink: "/film" });
  const { events } = await call("/event/getInvitationEvents", {}, bo);
  expect(events).toMatchObject([{ eventNumber: "Breakfast1", eventPass: "milk.2", linkType: "HLS" }]);
  // No "@" at all means that even Bo's own address and the host's are left out, not just those of
  // the other guests. "film" would betray either of the two links.
  expect(JSON.stringify(events)).not.toMatch(/@|film/);
  expect((await call("/event/getInvitationEvents", {}, ann))["events"]).toEqual([]);

  const { mails } = await call("/outbox/getMails", {}, bo);
  expect(mails).toMatchObject([{ from: "Ana Lopez", subject: "Invitation: Breakfast" }]);
  // The `pwd` in a mailed link is more than the passcode: a dash and ten further characters follow
  // it.
  expect(mails[0].html).toMatch(/href="\/home\/Breakfast1\?pwd=milk\.2-\w{10}"/);

  // Ann would broadcast it, had the host not chosen a film in the end.
  await create({ ...pastNight, endTime: soon, eventNumber: "Film", broadcasterEmailId: "ann@example.com" });
  expect((await call("/outbox/getMails", {}, ann))["mails"]).toEqual([]);
});

it("makes no event whose invitations could not be written", async () => {
  // The trigger becomes part of the database file, so it also holds for the backend's own
  // connection after this one is closed.
  const database = openDatabase(dataFolder());
  database.exec(
    "CREATE TRIGGER full BEFORE INSERT ON mails WHEN NEW.recipient LIKE 'n@%' BEGIN SELECT RAISE(ABORT, 'full'); END",
  );
  database.close();
  // The failure is provoked, so its log is kept out of the test output. The spy is removed before
  // the checks that follow.
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  expect(await create()).toMatchObject({ status: 500 });
  log.mockRestore();
  expect((await call("/event/getOnlyMyEvents", { startTime: 0 }, ana))["events"]).toEqual([]);
  expect((await call("/outbox/getMails", {}, bo))["mails"]).toEqual([]);
});

it.each(["endTime", "registrationCloseTime"])("takes no %s that other pages couldn't show", async (time) => {
  // January 275760 is still a valid JavaScript date, but dates end in September of that year. A
  // page that adds a year to it would get an invalid one.
  expect(await create({ ...breakfast, [time]: Date.UTC(275_760, 0) })).toMatchObject({ status: 400 });
  expect(await create({ ...breakfast, [time]: Date.UTC(2099, 0) })).toMatchObject({ status: 200 });
});

it("lets nobody but the host read, change or delete an event", async () => {
  const eventId = await idOf();
  for (const [path, body] of [
    ["getEventById", { eventId }],
    ["getEventByEventNumber", { eventnumber: "Breakfast1" }],
    ["updateEventById", { event: { ...breakfast, eventId, eventName: "Mine" } }],
    ["deleteEventById", { eventId }],
    ["deleteEventImageById", { eventId }],
  ] as const) {
    // The answer is 404 and not 403, so that Bo can't learn from it whether the event exists.
    // Without a token the answer is 401 in each case.
    expect(await call(`/event/${path}`, body, bo), path).toMatchObject({ status: 404, success: false });
    expect(await call(`/event/${path}`, body), path).toMatchObject({ status: 401 });
  }
  // A refusal alone doesn't prove that nothing happened: the event must still be there, under its
  // old name and not as "Mine".
  expect((await call("/event/getEventById", { eventId }, ana))["event"].eventName).toBe("Breakfast");
});

it("gives a number to one event only, whatever its case", async () => {
  await create();
  // The column compares without regard to case, so the table itself refuses the second spelling,
  // and `create` in the store turns that failure into null.
  expect(await create({ ...breakfast, eventNumber: "BREAKFAST1" }, bo)).toMatchObject({
    status: 409,
    error: "This event id is already in use. Please try another.",
  });
  expect(await call("/event/checkEventNumberExists", { eventNumber: "breakfast1" }, bo)).toMatchObject({ exist: true });
});

it("ends for its people when it is deleted, and keeps its number until then", async () => {
  const event = { ...breakfast, eventNumber: "100", enablePassword: false };
  const { eventId } = (await create(event))["event"];
  const port = Number(new URL(url()).port);
  const host = new Person(port, "host0000", { token: ana });
  await host.join();
  const renamed = { event: { ...event, eventId, eventNumber: "101" } };
  // While the host is in the room the number can't change, because the room is found by it.
  expect(await call("/event/updateEventById", renamed, ana)).toMatchObject({ status: 409 });
  await call("/event/deleteEventById", { eventId }, ana);
  await host.hears("meetingEnded");
  const database = openDatabase(dataFolder());
  // Who was there is kept under the event's id, so it must go with the event even though the
  // number may come back.
  expect(new RoomStore(database).occurrencesOf(eventId as number), "nor who was there").toEqual([]);
  database.close();
  // A deleted event's number stays barred for 30 days, but only to other users. Ana may take "100"
  // again at once.
  const { eventId: next } = (await create(event))["event"];
  const guest = new Person(port, "guest000", {});
  // A guest outside hears two different answers: NOT_LIVE while the event exists and nobody has
  // opened it, and NO_EVENT once it is deleted, so that waiting can stop.
  expect(await guest.send("getRoomStatus")).toMatchObject({ error: "NOT_LIVE" });
  await call("/event/deleteEventById", { eventId: next }, ana);
  expect(await guest.send("getRoomStatus"), "nobody waits in vain").toMatchObject({ errorCode: "NO_EVENT" });
  guest.socket.disconnect();
});

it("lets back in who was in when the passcode changed, unless the host has put them out", async () => {
  const event = { ...breakfast, eventNumber: "100" };
  const { eventId } = (await create(event))["event"];
  const port = Number(new URL(url()).port);
  const host = new Person(port, "host0000", { token: ana });
  const guest = new Person(port, "guest000", { passcode: "milk.2" });
  for (const person of [host, guest]) await person.join();
  await call("/event/updateEventById", { event: { ...event, eventId, eventPass: "tea.3" } }, ana);
  // Sends the old passcode each time, so only the place can make a difference to the answer.
  const enter = (place?: object) =>
    call("/event/roomJoinVerify", { eventnumber: "100", eventpass: "milk.2", place: place ?? null });
  // A place that the room still knows skips the passcode check, and the answer brings the new
  // passcode along.
  expect(await enter(guest.place)).toMatchObject({ event: { eventPass: "tea.3" } });
  const refused = { status: 403, error: { message: "Wrong passcode" } };
  expect(await enter()).toMatchObject(refused);
  // The guest's id with the host's secret: an id alone, or one paired with another person's
  // secret, must not count as a place.
  expect(await enter({ ...guest.place, secret: host.place.secret }), "everybody knows the ids").toMatchObject(refused);
  await host.ask("kickOutPeer", { peerId: guest.id });
  // The very place that was good enough above no longer counts once the host has put the guest
  // out, so the old passcode is checked and fails.
  expect(await enter(guest.place)).toMatchObject(refused);
  for (const { socket } of [host, guest]) socket.disconnect();
});

it("keeps what an edit leaves out, and what only the platform sets", async () => {
  const eventId = await idOf();
  const { event } = await call(
    "/event/updateEventById",
    { event: { eventId, eventName: "Brunch", userId: 99, ticketsSold: 7 } },
    ana,
  );
  // The edit names only the event and its new name. The passcode and the switch must come from the
  // stored event, as a plain replacement would lose them.
  expect(event).toMatchObject({ eventName: "Brunch", eventPass: "milk.2", isScheduleMode: 1 });
  // `userId` decides who owns the event and `ticketsSold` is not the host's to claim, so both are
  // dropped without an error while the rest of the edit is stored.
  expect(event.userId).not.toBe(99);
  expect(event.ticketsSold).toBeUndefined();
});

// Each row spoils one field of an otherwise valid event, so a 400 can only be due to that field.
it.each([
  ["no name", { eventName: " " }],
  ["a number with a path", { eventNumber: "../x" }],
  ["an end before its start", { endTime: 1 }],
  ["no times", { startTime: null }],
  ["a text for a switch", { enablePassword: "yes" }],
])("refuses an event with %s", async (_, wrong) => {
  expect(await create({ ...breakfast, ...wrong })).toMatchObject({ status: 400, success: false });
});

// `expectPasscode` itself only evens out the case, so the space that a phone adds must be gone
// before it compares. "milk" shows that the beginning of a passcode isn't enough.
it.each([
  ["the passcode", "milk.2", 200],
  ["the passcode as phones write it", "Milk.2 ", 200],
  ["a wrong passcode", "milk", 403],
  ["no passcode", undefined, 403],
])("answers a guest with %s", async (_, eventpass, status) => {
  await create();
  // The event number is in small letters here, unlike the stored one, and has to be found all the
  // same.
  const answer = await call("/event/roomJoinVerify", { eventnumber: "breakfast1", eventpass });
  expect(answer.status).toBe(status);
  if (status === 200) expect(JSON.stringify(answer)).not.toContain("@");
});

it("lets only invited people into an event that is for them", async () => {
  // The passcode is switched off so that the invitation alone decides.
  await create({ ...breakfast, enablePassword: false, isOnlyInvitedAttendees: 1 });
  const enter = (token?: string) => call("/event/roomJoinVerify", { eventnumber: "Breakfast1" }, token);
  expect((await enter(bo)).status).toBe(200);
  const refusal = { status: 403, error: { code: "NOT_INVITED" } };
  expect(await enter(ann)).toMatchObject(refusal);
  // Without an account there is no proved address that could stand in the list, so the refusal is
  // the same as Ann's.
  expect(await enter()).toMatchObject(refusal);
});

it("keeps guests out of an event that is over, and the demo meeting open", async () => {
  // With `soon` an hour ahead, this event began two hours ago and ended one hour ago, and nobody
  // is in its room.
  await create({ ...breakfast, enablePassword: false, startTime: soon - 3 * hour, endTime: soon - 2 * hour });
  const enter = (eventnumber: string, token?: string) => call("/event/roomJoinVerify", { eventnumber }, token);
  expect(await enter("Breakfast1", bo)).toMatchObject({ status: 410, error: { code: "ENDED" } });
  // The owner is let in before the end is even looked at, while Bo, though invited, gets 410.
  expect((await enter("Breakfast1", ana)).status).toBe(200);
  // The demo event comes from a constant and not from the database, so it needs no creating here,
  // and no account to enter.
  expect((await enter(demoEventNumber)).status).toBe(200);
});

it("takes real pictures as banners, and serves them as nothing else", async () => {
  const eventId = await idOf();
  // Name and type claim a PNG whatever the bytes are, so only a look at the content can tell the
  // script from the picture.
  const send = (bytes: Uint8Array<ArrayBuffer> | string) => {
    const form = new FormData();
    form.set("eventId", String(eventId));
    form.set("file", new File([bytes], "banner.png", { type: "image/png" }));
    return call("/event/uploadEventImage", form, ana);
  };
  expect(await send("<script>alert(1)</script>")).toMatchObject({ status: 400 });
  // These eight bytes are the signature that each PNG file begins with. Latin-1 keeps \x89 as one
  // byte, where UTF-8 would make two of it and spoil the signature.
  const png = new Uint8Array(Buffer.from("\x89PNG\r\n\x1a\n", "latin1"));
  expect(await send(png)).toMatchObject({ success: true });

  const { imagePath } = await call("/event/getImagePathByEventId", { eventId });
  const picture = await fetch(`${url()}/event/getImageByEventId/${String(eventId)}/${imagePath}`);
  expect(picture.headers.get("content-type")).toBe("image/png");
  // `nosniff` keeps browsers to the declared type, so a file that also reads as a page isn't run
  // as one.
  expect(picture.headers.get("x-content-type-options")).toBe("nosniff");
  const ask = (headers = {}) => fetch(`${url()}/event/getImageByEventId/${String(eventId)}`, { headers });
  const version = (await ask()).headers.get("etag") ?? "";
  expect((await ask({ "if-none-match": version })).status).toBe(304); // the lists ask at each visit

  // `editImg` with a null file takes the picture away. The path then names the general
  // placeholder, so pages always have something to show.
  const withoutPicture = { event: { ...breakfast, eventId }, editImg: true, imgFile: null };
  await call("/event/updateEventById", withoutPicture, ana);
  expect(await call("/event/getImagePathByEventId", { eventId })).toMatchObject({ imagePath: "vimoNoEvent.png" });

  await send(png);
  await call("/event/deleteEventById", { eventId }, ana);
  // Deleting the picture of an event that is already gone counts as done, unlike the 404 for the
  // picture of somebody else's event.
  expect(await call("/event/deleteEventImageById", { eventId }, ana)).toMatchObject({ success: true });
  expect(await call("/event/getImagePathByEventId", { eventId })).toMatchObject({ imagePath: "vimoNoEvent.png" });
});

it("finds an event on its day and by its name", async () => {
  await create();
  // Midnight in the local time zone of the day on which the event starts, which may already be
  // tomorrow when the tests run late in the evening.
  const midnight = new Date(soon).setHours(0, 0, 0, 0);
  const day = { data: { type: "date", customVal: midnight } };
  expect((await call("/event/getCustomCalendarEvents", day, ana))["events"]).toMatchObject([{ isOwnEvent: 1 }]);
  expect((await call("/event/getCustomCalendarEvents", day, bo))["events"]).toMatchObject([{ isOwnEvent: 0 }]);
  const month = { data: { startTime: midnight, endTime: midnight + 24 * hour } };
  // Dots are keyed by the start time and tell own events from invitations. For Bo the same start
  // is `invE` and not `myE`.
  expect((await call("/event/getCalendarDots", month, bo))["data"]).toEqual({ [soon]: { myE: false, invE: true } });
  // "fást" finds "Breakfast": the search ignores accents and case and looks anywhere in the name.
  expect((await call("/event/getEventsByName", { name: "fást" }, bo))["events"]).toMatchObject([
    { typeOfEvent: "Invitation" },
  ]);
  // `until` is where the asker's day ends, and it is exclusive. An event that starts exactly at
  // `soon` is upcoming when the day ends at `soon`, and today's when it ends one millisecond
  // later.
  for (const [until, typeOfEvent] of [
    [soon, "Upcoming Event"],
    [soon + 1, "Today's Event"],
  ])
    expect((await call("/event/getEventsByName", { name: "FAST", until }, ana))["events"]).toMatchObject([
      { typeOfEvent },
    ]);
});

it("finds the latest class first, as hosts look for that one most", async () => {
  // Created in mixed order, so that neither the ids nor the numbers YOGA0000 to YOGA0004 happen to
  // give the expected result.
  for (const [at, week] of [-3, -1, -2, 2, 1].entries()) {
    const startTime = soon + week * 7 * 24 * hour;
    await create({ eventName: "Yoga", eventNumber: `YOGA000${String(at)}`, startTime, endTime: startTime + hour });
  }
  const { events } = await call("/event/getEventsByName", { name: "yoga" }, ana);
  const found = (events as { event: { startTime: number } }[]).map(({ event }) => event.startTime);
  // Coming classes stand first, the nearest of them leading, and then the past ones from the
  // latest back. Dividing by a week turns the times into the week numbers from above.
  expect(found.map((time) => (time - soon) / (7 * 24 * hour))).toEqual([1, 2, -1, -2, -3]);
});

it("tells the host, and nobody else, who was there", async () => {
  const eventId = await idOf();
  // Months count from 0, so this is 1 May 2026, 9:00 UTC.
  const startTime = Date.UTC(2026, 4, 1, 9);
  // Two stays of 65 seconds and one hour, with almost two hours away in between. They must come
  // out as "1m 5s" and "1h", each for itself and without the gap.
  const stays = [
    { from: startTime, to: startTime + 65_000 },
    { from: startTime + 2 * hour, to: startTime + 3 * hour },
  ];
  const visit = {
    peerId: "1",
    peerName: "Bo Chen",
    secretHash: "",
    personKey: "",
    email: "",
    accessCode: "",
    stays,
    totalHandRaised: 2,
  };
  const roles = { isHost: false, isCoHost: false, isWebinarPresenter: false, isKickedOut: true };
  const database = openDatabase(dataFolder());
  // Written straight into the store, as real visits of several hours can't be waited for. The
  // occurrence lasts from 0 to 3 hours, hence the "3h" below.
  new RoomStore(database).keepOccurrence(eventId, {
    startTime,
    endTime: startTime + 3 * hour,
    visits: [{ ...visit, ...roles }],
  });
  database.close();

  const { data } = await call("/event/getEventLogByEventNumber", { eventid: "Breakfast1" }, ana);
  expect(data).toMatchObject([{ eventName: "Breakfast", eventStartTime: startTime, eventDuration: "3h" }]);
  // A range wide enough to hold any occurrence, so that only the event and the name filter the
  // log.
  const always = { joindatetime: "2021-10-14 07:08:29", enddatetime: "9999-12-31 23:59:59" };
  const log = (eventid: string | number, path: string, more: object, token = ana) =>
    call(`/event/${path}`, { eventid, ...always, ...more }, token);
  expect((await log("Breakfast1", "getEventPeerLogByEventNumber", {}))["data"]).toMatchObject([
    { peerName: "Bo Chen", durationList: '["1m 5s","1h"]', iskickout: true, totalHandRaised: 2 },
  ]);
  expect((await log(eventId, "findOccurrenceParticipants", { peername: "ann" }))["event"]).toEqual([]);
  // Bo was there himself and still gets 404: the log is for the host alone.
  expect(await log(eventId, "findOccurrenceParticipants", { peername: "bo" }, bo)).toMatchObject({ status: 404 });
});

it("lets people ask to join a private event, and mails the link to those whom the host takes", async () => {
  // Asks without an account, and with a capital letter in the address. The host's answer below
  // uses small letters and must still find the request.
  const ask = () =>
    call("/event/askForInvitation", {
      eventNumber: "Breakfast1",
      email: "Cy@example.com",
      firstName: "Cy",
      lastName: "",
      companyName: "",
      region: "",
    });
  const { eventId } = (await create({ ...breakfast, isMakeitPrivate: true }))["event"];
  expect(await ask()).toMatchObject({ success: true });
  const reply = { eventId, email: "cy@example.com" };
  // Only the host may accept. To Bo, who is invited, the event looks as if it didn't exist.
  expect(await call("/event/acceptWatchPartyRsvpReply", reply, bo)).toMatchObject({ status: 404 });
  expect((await call("/event/acceptWatchPartyRsvpReply", reply, ana))["rsvpData"]).toMatchObject([
    { email: "cy@example.com", isAccepted: true, isVimoUser: false },
  ]);
  await ask(); // asking again changes no answer
  // The stranger never asked to come, so the host can't use this call to mail just anybody: Cy
  // gets one mail and the stranger none.
  const emailsData = [reply.email, "stranger@example.com"].map((id) => ({ id, isVimoUser: false }));
  await call("/event/sendEmailToRsvpReply", { eventId, emailsData }, ana);
  expect((await call("/outbox/getMails", {}, await signUp("cy@example.com")))["mails"]).toHaveLength(1);
  expect((await call("/outbox/getMails", {}, await signUp("stranger@example.com")))["mails"]).toEqual([]);
  const { rsvpData } = await call("/event/getWatchPartyRsvpReplies", { eventId: "Breakfast1" }, ana);
  expect(rsvpData).toMatchObject([{ isAccepted: true, isLinkSent: true }]);
  // Cy's token from the sign-up above wasn't kept, so Cy logs in for another one.
  const cy = (await call("/user/login", { email: "cy@example.com", password: "a good password" }))["token"] as string;
  // Cy is already accepted, so a second acceptance must not list the event twice. Cancelling takes
  // it out of Cy's invitations again.
  for (const [answer, count] of [
    ["accept", 1],
    ["cancel", 0],
  ] as const) {
    await call(`/event/${answer}WatchPartyRsvpReply`, reply, ana);
    expect((await call("/event/getInvitationEvents", {}, cy))["events"], answer).toHaveLength(count);
  }
});

it("shows strangers of a public recording no way into the event, and nobody the host's address", async () => {
  const { event } = await create(pastNight);
  const shown = { eventId: event.eventId, iswatchpartypublic: true, status: "public" };
  await call("/event/pastEventPrivacyUpdate", { data: shown }, ana);
  const { events } = await call("/event/getPublicWatchParty", { type: "karaoke" }, ann);
  // The link is made of the event's name and id. Its slash also keeps it from matching
  // "Breakfast1" in the last check.
  const highlightlink = `Breakfast/${String(event.eventId)}`;
  expect(events).toMatchObject([{ event: { eventName: "Breakfast", hostName: "Ana Lopez" }, highlightlink }]);
  await create({ ...breakfast, eventNumber: "Next" });
  const entered = await call("/event/roomJoinVerify", { eventnumber: "Next", eventpass: "milk.2" });
  expect(entered).toMatchObject({ event: { eventName: "Breakfast" } });
  // The host's address is hidden both from Ann, who only sees the recording, and from a guest who
  // has entered with the passcode.
  for (const seen of [events, entered]) expect(JSON.stringify(seen)).not.toContain("ana@example.com");
  // Only the recording is checked for these: whoever has entered "Next" already knows its
  // passcode.
  expect(JSON.stringify(events)).not.toMatch(/milk|Breakfast1/);
});

it("opens a recording by its link to those alone whom the host shows it to, as a party of their own", async () => {
  const { event } = await create(pastNight);
  const { eventId } = event;
  // Takes the two halves of a `highlightlink` apart, as name and id. An unopened recording gives
  // an empty list here, while `open` answers 404.
  const behindLink = async (token: string) =>
    (await call("/event/resolveHighlightLink", { teamName: "Breakfast", highlightKey: String(eventId) }, token))[
      "data"
    ];
  const open = (token: string) => call("/event/createWatchpartyHighlight", { eventId }, token);
  const show = (status: string) =>
    call("/event/pastEventPrivacyUpdate", { data: { eventId, iswatchpartypublic: true, status } }, ana);

  // The host has shown the recording to nobody yet, so not even Bo, who was invited to the party,
  // gets it.
  expect([await behindLink(bo), (await open(bo)).status]).toEqual([[], 404]);
  await show("private");
  // "private" means the invited: Ann is still refused, while Bo now finds the recording behind the
  // link.
  expect([await behindLink(ann), (await open(ann)).status]).toEqual([[], 404]);
  expect(await behindLink(bo)).toMatchObject([{ eventId, linkType: "karaoke" }]);
  await show("public");
  // Ann becomes the host of a new party. The past event had no `partyLink`, so "/film" must come
  // from its `vodLink`.
  expect((await open(ann))["event"]).toMatchObject({ hostName: "Ann Bell", partyLink: "/film", linkType: "karaoke" });
});

it("lists studio streams for everyone while they run, unless they are protected", async () => {
  // It started long ago and ends at `soon`, so it is running now. A stream leaves this list when
  // its end has passed.
  const stream = { ...pastNight, endTime: soon, linkType: "cricket-studio", isMakeitLive: true };
  await create(stream);
  await create({ ...stream, eventNumber: "Protected1", isMakeitPrivate: true });
  const { events } = await call("/event/getPublicWatchParty", { type: "cricket-studio" }, bo);
  // Exactly one event comes back, so the protected stream, equal in all but its number and that
  // switch, is left out.
  expect(events).toMatchObject([{ event: { eventNumber: "Breakfast1" } }]);
  expect(JSON.stringify(events)).not.toMatch(/@|film/);
});

it("shows strangers past matches, and the way into what anybody may watch, but no address", async () => {
  // Asks without a token, as the home screen does for visitors. An empty `eventavailable` stands
  // for past matches.
  const home = async (type: string, eventavailable: string) =>
    (await call("/event/getHomeScreenPastGames", { type, eventavailable }))["events"];
  const stream = { ...breakfast, isWatchPartyMode: 1, linkType: "cricket-studio", isMakeitLive: true };
  // Started a second ago, so it counts as live, while "Later" with its start at `soon` belongs to
  // the future.
  await create({ ...stream, startTime: Date.now() - 1000, partyLink: "/secret" });
  await create({ ...stream, eventNumber: "Later", eventName: "Later" });
  await create({ ...stream, eventNumber: "Protected1", isMakeitPrivate: true });
  const { event } = await create({ ...pastNight, linkType: "cricket", eventNumber: "Past1" });
  // The match is over but not yet shown to everyone, so strangers don't see it until its status is
  // "public".
  expect(await home("cricket", "")).toEqual([]);
  await call(
    "/event/pastEventPrivacyUpdate",
    { data: { eventId: event.eventId, iswatchpartypublic: true, status: "public" } },
    ana,
  );
  const [past, live, later] = [
    await home("cricket", ""),
    await home("cricket-studio", "live"),
    await home("cricket-studio", "future"),
  ];
  expect(past).toMatchObject([{ event: { eventName: "Breakfast" }, highlightlink: expect.any(String) }]);
  // Anybody may watch this stream, so number and passcode are given out here, which the past match
  // below must not do.
  expect(live).toMatchObject([{ event: { eventNumber: "Breakfast1", eventPass: "milk.2" } }]);
  expect(later).toMatchObject([{ event: { eventNumber: "Later" } }]);
  expect(JSON.stringify(past)).not.toMatch(/milk|eventNumber/);
  // Besides addresses this rules out the party link "/secret", the owner's id and the host's name.
  expect(JSON.stringify([past, live, later])).not.toMatch(/@|secret|userId|Ana/);
  expect(await home("", "")).toEqual([]);
});

it("floods nobody with invitations in one host's name", async () => {
  const inviteEmaillist = Array.from({ length: 1998 }, (_, at) => `p${String(at)}@example.com`).join();
  const { event } = await create({ ...breakfast, inviteEmaillist });
  const move = (later: number) => call("/event/updateEventById", { event: { ...event, startTime: soon + later } }, ana);
  // Each move shifts the start by a millisecond, which is reason enough to write to all guests
  // again. Creation and eleven moves come to 12 × 2000 = 24,000 mails, and one more would make
  // 26,000.
  for (let later = 1; later <= 11; later++) expect(await move(later)).toMatchObject({ status: 200 });
  expect(await move(12)).toMatchObject({ status: 429 });
  const { event: kept } = await call("/event/getEventById", { eventId: event.eventId }, ana);
  // The refused twelfth move must leave nothing behind, so the start is still that of the
  // eleventh.
  expect(kept.startTime).toBe(soon + 11);
});

it("takes no event that would slow everybody's lists, and shows none of the long texts there", async () => {
  expect(await create({ ...breakfast, eventDescription: "x".repeat(5001) })).toMatchObject({ status: 413 });
  // These 2001 and the two in the other list are 2003 addresses, and too many, whereas the 2000 of
  // the test above were accepted.
  const crowd = Array.from({ length: 2001 }, (_, at) => `p${String(at)}@example.com`).join();
  expect(await create({ ...breakfast, inviteEmaillist: crowd })).toMatchObject({ status: 413 });
  const { event } = await create({ ...breakfast, eventDescription: "Tea and toast" });
  const { events } = await call("/event/getMyEvents", {}, ana);
  expect(events).toMatchObject([{ eventName: "Breakfast" }]);
  // Lists are read without the column for long texts, so the field is absent and not empty.
  // Reading the single event puts it back.
  expect(events[0].eventDescription).toBeUndefined();
  const stored = await call("/event/getEventById", { eventId: event.eventId }, ana);
  expect(stored["event"].eventDescription).toBe("Tea and toast");
});
