/*
 * Checks against a running backend when an event counts as over, and what follows for lists,
 * mails, teams, joining and the reuse of its number. Accounts and events are made by REST calls,
 * while people enter rooms over sockets as `Person`. Several tests wait in real time until an end
 * has passed, so the order of creating, joining, restarting and waiting matters. Each test that
 * opens sockets disconnects them itself.
 */
import { setTimeout } from "node:timers/promises";
import { expect, it } from "vitest";
import { DeviceKind } from "../../protocol/enumerations.ts";
import { Person } from "../room/room-fixture.ts";
import { testBackend } from "../testing.ts";

const { call, signUp, createEvent, restart, url } = testBackend();
/**
 * The lists come in two shapes: some rows are the event itself, others hold it under `event`. The
 * nested name wins where there is one.
 */
const namesIn = async (path: string, token: string) => {
  const { events } = await call(`/event/${path}`, { pageIndex: 0 }, token);
  return (events as { eventName?: string; event?: { eventName: string } }[]).map(
    ({ eventName, event }) => event?.eventName ?? eventName,
  );
};
const person = (id: string, token: string) => new Person(Number(new URL(url()).port), id, { token });

it("stands in all lists while people stay longer, and is over when its host ends it", async () => {
  const [hanna, ana] = [await signUp("hanna@vimo.test"), await signUp("ana@vimo.test")];
  const endTime = Date.now() + 2000;
  const { eventId } = await createEvent({ eventNumber: "100", endTime, inviteEmaillist: "ana@vimo.test," }, hanna);
  const [host, guest] = [person("host0000", hanna), person("guest000", ana)];
  for (const one of [host, guest]) await one.join();
  await restart(); // it looks at once for ends that are near, and then each minute
  // Waits for what is left of the two seconds, as joining and the restart have used some of them,
  // and one millisecond more, so that the planned end has passed. If it passed already, Node turns
  // the negative delay into 1 ms.
  await setTimeout(endTime - Date.now() + 1);
  expect(await namesIn("getMyEvents", hanna)).toEqual(["Thursday"]);
  expect(await namesIn("getInvitationEvents", ana)).toEqual(["Thursday"]);
  expect(await namesIn("getMyPastEvents", hanna)).toEqual([]);

  const save = async (change: object) =>
    (await call("/event/updateEventById", { event: { eventId, ...change } }, hanna))["event"] as object;
  // The people still inside have moved `endTime` on, while `plannedEnd` keeps the moment the host
  // chose. A save that doesn't send an end must leave both alone.
  expect(await save({ eventName: "Friday" })).toMatchObject({ plannedEnd: endTime });
  const back = person("host0000", hanna);
  await back.join();
  await back.ask("endMeeting");
  // Polls, so that the test doesn't rely on the list having changed by the time `endMeeting` is
  // answered.
  await expect.poll(() => namesIn("getMyPastEvents", hanna)).toEqual(["Friday"]);
  expect(await call("/event/roomJoinVerify", { eventnumber: "100" }, ana)).toMatchObject({ error: { code: "ENDED" } });
  expect(await save({ eventName: "Monday" }), "as it was planned").toMatchObject({ endTime });
  // An end that differs from the stored one is a new plan, so `saveEvent` clears `plannedEnd`.
  expect(await save({ endTime: Date.now() + 60_000 })).toMatchObject({ plannedEnd: null });
  // The invitation and the new end make two. The renames to Friday and Monday must not add any.
  expect((await call("/outbox/getMails", {}, ana))["mails"], "of the new end").toHaveLength(2);
  for (const { socket } of [host, guest, back]) socket.disconnect();
});

it("has one end for a tournament and its teams, while one of them plays", async () => {
  const [hanna, ana, bo] = [
    await signUp("hanna@vimo.test"),
    await signUp("ana@vimo.test"),
    await signUp("bo@vimo.test"),
  ];
  const { eventId } = await createEvent(
    {
      eventNumber: "100",
      endTime: Date.now() + 60_000,
      isTournamentMode: true,
      maxnumofteams: 2,
      maxnumofplayersperteam: 1,
    },
    hanna,
  );
  const service = "/form/rest/gaming/rsvp";
  for (const name of ["ana", "bo"]) {
    const playerDetails = [{ name, email: `${name}@vimo.test` }];
    await call(`${service}/createRSVP`, { tournamentId: "100", teamName: name, playerDetails });
  }
  const { teams } = await call(`${service}/getRSVPTeams`, { tournamentId: "100" }, hanna);
  const teamIds = (teams as { teamId: string }[]).map(({ teamId }) => teamId);
  // Finalizing gives each team an event of its own, whose number is the team's id; the ends are
  // compared by these numbers below.
  for (const teamId of teamIds) await call(`${service}/finalizeRSVP`, { teamId }, hanna);

  const player = person("player00", ana);
  const { peerId, peerDisplayName, password, token, secret } = player.registration;
  const newcomer = { peerId, peerDisplayName, password, token, secret, tournamentId: "100", isNewTournament: false };
  // The order counts: the peer registers with the tournament, picks its team, and then joins that
  // team's room. Just one of the two teams gets a player.
  await player.ask("GAME_REGISTER_PEER", newcomer);
  await player.ask("joinTeamInTournament", { teamId: teamIds[0] ?? "", token });
  await player.ask("joinRoom", { device: { flag: DeviceKind.Web }, rtpCapabilities: null, isViewOnly: false });
  await restart();
  const endOf = async (eventnumber: string) =>
    ((await call("/event/getEventByEventNumber", { eventnumber }, hanna))["event"] as { endTime: number }).endTime;
  // Three ends are read, of the tournament and its two teams. A set of size 1 means that they are
  // equal, also for the team that nobody plays in.
  const ends = await Promise.all(["100", ...teamIds].map(endOf));
  expect(new Set(ends).size).toBe(1);
  // The end was planned one minute after creation. Lying over ten minutes ahead shows that it was
  // moved for all three, and not merely copied to the teams.
  expect(ends[0]).toBeGreaterThan(Date.now() + 600_000);
  await call("/event/updateEventById", { event: { eventId, eventName: "Cup" } }, hanna);
  expect((await call("/outbox/getMails", {}, bo))["mails"], "the invitation alone").toHaveLength(1);
  player.socket.disconnect();
});

it("takes no requests to join, and isn't shown as live, once its host has ended it early", async () => {
  const hanna = await signUp("hanna@vimo.test");
  const show = { isWatchPartyMode: true, linkType: "cricket-studio", isMakeitLive: true };
  await createEvent({ eventNumber: "100", ...show }, hanna);
  // This second event isn't ended, so the count must fall from 2 to 1: a list that came back empty
  // would fail the test.
  await createEvent({ eventNumber: "101", ...show, startTime: Date.now() + 60_000 }, hanna);
  const live = async () =>
    ((await call("/event/getPublicWatchParty", { type: "cricket-studio" }, hanna))["events"] as object[]).length;
  const [host, guest] = [person("host0000", hanna), person("guest000", "")];
  for (const one of [host, guest]) await one.join();
  expect(await live()).toBe(2);
  await host.ask("endMeeting");
  expect(await live()).toBe(1);
  const { event } = await call("/event/getEventByEventNumber", { eventnumber: "100" }, hanna);
  // Sends the whole event back as it was read, with one field changed. Making an ended event
  // private must not open it to requests.
  await call("/event/updateEventById", { event: { ...(event as object), isMakeitPrivate: true } }, hanna);
  expect(await call("/event/getRequestedEvent", { eventNumber: "100" })).toMatchObject({ error: { code: "ENDED" } });
  for (const { socket } of [host, guest]) socket.disconnect();
});

it("gives its id, and its link, to the next event of its host once it is over", async () => {
  const [hanna, ana] = [await signUp("hanna@vimo.test"), await signUp("ana@vimo.test")];
  const lesson = { eventNumber: "mathclass", eventPass: "pi", enablePassword: true };
  // The start lies far in the past and the end 300 ms ahead, so the event is still on for the
  // first check and over after the wait of 301 ms.
  const over = { startTime: 1, endTime: Date.now() + 300 };
  const { eventId } = await createEvent({ ...lesson, ...over }, hanna);
  // Asks in another spelling than the stored "mathclass", as numbers that differ in case alone
  // count as the same.
  const isTaken = async (token: string) =>
    (await call("/event/checkEventNumberExists", { eventNumber: "MathClass" }, token))["exist"] as boolean;
  expect(await isTaken(hanna)).toBe(true);
  const stored = async (id: number) => (await call("/event/getEventById", { eventId: id }, hanna))["event"] as object;
  const former = await stored(eventId);

  await setTimeout(301);
  expect(await isTaken(ana)).toBe(true);
  expect(await isTaken(hanna)).toBe(false);
  const next = await createEvent({ ...lesson, eventNumber: "MathClass" }, hanna);
  // The passcode "pi" is a short one, so its link passcode is "pi-" and ten random letters. Equal
  // values therefore mean that it was handed on, and links sent earlier keep working.
  expect(next).toMatchObject({ linkPasscode: (former as { linkPasscode: string }).linkPasscode });
  // The former event stays stored under its name, but with a ten-digit number in place of the one
  // it gave up.
  expect(await stored(eventId)).toMatchObject({
    eventName: "Thursday",
    eventNumber: expect.stringMatching(/^\d{10}$/),
  });
  const later = await createEvent({ eventNumber: "later" }, hanna);
  const rename = { event: { eventId: later.eventId, eventNumber: "mathclass" } };
  // Once the next event holds the number, it can't be taken from it by a rename, not even by the
  // same host.
  expect(await call("/event/updateEventById", rename, hanna), "while the next one is to come").toMatchObject({
    status: 409,
  });
});

it("gives its id to the next one also while its room waits for a laptop that was closed", async () => {
  const [hanna, ana] = [await signUp("hanna@vimo.test"), await signUp("ana@vimo.test")];
  const endTime = Date.now() + 1000;
  const { eventId } = await createEvent({ eventNumber: "100", endTime }, hanna);
  const [host, guest] = [person("host0000", hanna), person("guest000", ana)];
  for (const one of [host, guest]) await one.join();
  const isTaken = async () => (await call("/event/checkEventNumberExists", { eventNumber: "100" }, hanna))["exist"];
  // Reconnecting is turned off first; otherwise the client would come back by itself after its
  // connection is cut, and the guest wouldn't stay away.
  guest.socket.io.reconnection(false);
  guest.socket.io.engine.close();
  await setTimeout(endTime - Date.now() + 1);
  expect(await isTaken(), "its host is there").toBe(true);
  // With the host gone, the guest's place that is still being kept must not hold the number any
  // longer.
  host.socket.disconnect();
  await expect.poll(isTaken).toBe(false);

  await createEvent({ eventNumber: "100" }, hanna);
  const late = person("late0000", ana);
  expect(await late.send("getRoomStatus"), "nobody is led into the former room").toMatchObject({ error: "NOT_LIVE" });
  const next = person("host0000", hanna);
  await next.join();
  // The registration names the former event's id. The number "100" now leads to another event, and
  // the id is what tells the two apart; joining without it succeeds below.
  const back = { ...late.registration, eventId };
  expect(await late.send("REGISTER_PEER", back), "the laptop wakes up").toMatchObject({ error: "NOT_LIVE" });
  await late.join();
  for (const { socket } of [next, late]) socket.disconnect();
});
