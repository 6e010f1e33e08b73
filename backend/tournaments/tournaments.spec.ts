/*
 * Plays tournaments through the back end's calls, from the host's event to the teams' own events
 * and mails. Teams get their events at three moments: when they sign up, when their last player
 * proves an address, and when the tournament changes. The tests therefore depend on the order in
 * which accounts and teams are made, and a team may have its place before a test asks for it.
 */
import { expect, it } from "vitest";
import type { TournamentTeam } from "../../protocol/rest/tournament-calls.ts";
import { testBackend } from "../testing.ts";

const { call, createEvent, signUp } = testBackend();
const service = "/form/rest/gaming/rsvp";
const player = (name: string) => ({ name, email: `${name.toLowerCase()}@vimo.test` });

/**
 * Signs up a host with a tournament and returns calls bound to both. Enrolling sends no token, as
 * teams sign up without an account, while listing and approving use the host's.
 */
async function tournament(limits = { maxnumofteams: 3, maxnumofplayersperteam: 2 }) {
  const token = await signUp("hanna@vimo.test", "Hanna Berg");
  const kind = { isTournamentMode: true, eventPass: "cup", enablePassword: true, ...limits };
  const event = await createEvent(kind, token);
  const { eventNumber: tournamentId } = event;
  const enrol = (teamName: string, ...names: string[]) =>
    call(`${service}/createRSVP`, { tournamentId, teamName, playerDetails: names.map(player) });
  const teams = async () =>
    (await call(`${service}/getRSVPTeams`, { tournamentId }, token))["teams"] as TournamentTeam[];
  const approve = (teamId: string) => call(`${service}/finalizeRSVP`, { teamId }, token);
  return { token, event, enrol, teams, approve };
}

it("gives a team its event once all its players have accounts, and only once", async () => {
  const { token, event, enrol, teams, approve } = await tournament();
  const ana = await signUp("ana@vimo.test");
  await enrol("Foxes", "Ana");
  await enrol("Owls", "Ana", "Stranger");
  const [foxes = "", owls = ""] = (await teams()).map(({ teamId }) => teamId);
  // Ana had her account first, so Foxes got its event on signing up. Both calls find it there and
  // return the team as it is, while Owls still lacks the stranger's account.
  const answers = await Promise.all([approve(foxes), approve(foxes), approve(owls)]);
  expect(answers.map(({ team }) => (team as TournamentTeam).isFinalized)).toEqual([1, 1, 0]);
  expect((answers[2]["team"] as TournamentTeam).playerDetails.map(({ isVerifiedUser }) => isVerifiedUser)).toEqual([
    1, 0,
  ]);
  const { mails } = await call("/outbox/getMails", {}, ana);
  // The list has to match in length too, so a second invitation would fail here.
  expect(mails).toMatchObject([
    { html: expect.stringContaining("Sign in with the address that got this email") as string },
  ]);

  const eventOf = async (eventnumber: string) =>
    (await call("/event/getEventByEventNumber", { eventnumber }, token))["event"] as Record<string, unknown>;
  const times = { startTime: Date.now() + 3_600_000, endTime: Date.now() + 7_200_000 };
  // The events of approved teams follow the tournament's times but keep their own names, as the
  // name isn't among the fields they share.
  await call("/event/updateEventById", { event: { eventId: event.eventId, ...times } }, token);
  const shared = {
    ...times,
    tournamentNumber: event.eventNumber,
    tournamentPass: expect.stringMatching(/^cup-\w{10}$/) as string,
    eventName: "Foxes",
  };
  expect(await eventOf(foxes)).toMatchObject(shared);
  expect(await call("/event/roomJoinVerify", { eventnumber: foxes }), "by its own number").toMatchObject({
    status: 403,
  });

  const listed = await call("/event/getMyEvents", { pageIndex: 0 }, token);
  expect(listed["events"], "its host has one event").toEqual([expect.objectContaining({ eventId: event.eventId })]);

  // The team's event goes with its tournament.
  await call("/event/deleteEventById", { eventId: event.eventId }, token);
  expect(await call("/event/getEventByEventNumber", { eventnumber: foxes }, token)).toMatchObject({ status: 404 });
});

it("lets teams take part that are ready while nobody looks, and nobody play twice without the host", async () => {
  const { token, event, enrol, teams } = await tournament({ maxnumofteams: 2, maxnumofplayersperteam: 2 });
  const ana = await signUp("ana@vimo.test");
  await enrol("Foxes", "Ana");
  // Ana plays for Foxes already, so this team waits for the host although all its players are
  // ready.
  await enrol("Hares", "Ana");
  await enrol("Owls", "Bo", "Cy");
  await enrol("Wolves", "Dan");
  const approved = async () => (await teams()).filter(({ isFinalized }) => isFinalized).map(({ teamName }) => teamName);
  expect(await approved()).toEqual(["Foxes"]);
  const { mails } = await call("/outbox/getMails", {}, ana);
  expect(mails).toMatchObject([{ subject: "Invitation: Foxes" }]);
  await signUp("bo@vimo.test");
  expect(await approved(), "not before all are there").toEqual(["Foxes"]);
  await signUp("cy@vimo.test");
  expect(await approved()).toEqual(["Foxes", "Owls"]);
  // Dan's team is ready now, but both places are taken. The refusal is swallowed, and signing up
  // works all the same.
  await signUp("dan@vimo.test");
  expect(await approved(), "not without a place").toEqual(["Foxes", "Owls"]);
  await call("/event/updateEventById", { event: { eventId: event.eventId, maxnumofteams: 4 } }, token);
  // Hares would fit into the fourth place, but it still waits because of Ana.
  expect(await approved(), "once there are more places").toEqual(["Foxes", "Owls", "Wolves"]);
});

it("leaves people their own events, in however many tournaments strangers have signed them up", async () => {
  const hanna = await signUp("hanna@vimo.test", "Hanna Berg");
  // Ana has no account yet, so all hundred teams wait until she signs up.
  for (let count = 0; count < 100; count++) {
    const { eventNumber: tournamentId } = await createEvent({ isTournamentMode: true }, hanna);
    const team = { tournamentId, teamName: "Foxes", playerDetails: [player("Ana")] };
    expect(await call(`${service}/createRSVP`, team)).toMatchObject({ status: 200 });
  }
  const ana = await signUp("ana@vimo.test");
  // Her sign-up sets off the approvals one by one, which may go on after its answer, hence the
  // polling. They count as her own attempts and stop at sixty, which leaves her enough for the
  // event below.
  await expect.poll(async () => (await call("/outbox/getMails", {}, ana))["mails"]).toHaveLength(60);
  expect(await createEvent({}, ana)).toMatchObject({ eventName: "Thursday" });
});

it("tells each team what keeps it from signing up", async () => {
  const { event, enrol, teams, approve } = await tournament({ maxnumofteams: 2, maxnumofplayersperteam: 2 });
  // Each call is awaited before the next, so the order matters: the first four store nothing, and
  // the name Foxes is free until the fifth takes it.
  const refusals = [
    await enrol("Foxes", "Ana", "Bo", "Cy"),
    await enrol("Foxes", "Ana", "Ana"),
    await enrol("Foxes"),
    await enrol(" ", "Ana"),
    await enrol("Foxes", "Ana"),
    await enrol("FOXES", "Bo"),
    await enrol("Owls", "Bo"),
    await enrol("Hares", "Cy"),
  ].map(({ error }) => error);
  expect(refusals).toEqual([
    "A team of this tournament has at most 2 players",
    "Each player needs an address of their own",
    "Name at least one player",
    "Enter the name of your team",
    undefined,
    "Another team has this name. Choose a different one",
    undefined,
    undefined,
  ]);
  // Three teams may wait for two places, as waiting takes none.
  expect((await teams()).map(({ teamName }) => teamName)).toEqual(["Foxes", "Owls", "Hares"]);
  // Ana's and Bo's accounts already bring their teams the two places. Approving those again
  // changes nothing and succeeds, and only Hares meets the limit.
  for (const name of ["ana", "bo", "cy"]) await signUp(`${name}@vimo.test`);
  const approved = [];
  for (const { teamId } of await teams()) approved.push((await approve(teamId)).status);
  expect(approved, "places are for those whom the host wants").toEqual([200, 200, 409]);
  expect((await enrol("Wolves", "Di")).error).toMatchObject({ code: "FULL" });
  const { error } = await call(`${service}/getRSVPTournament`, { tournamentId: event.eventNumber });
  expect(error, "before anybody fills in the form").toMatchObject({ code: "FULL" });
});

it("changes a team that is sent again by the form whose answer was lost, until it is approved", async () => {
  const { event, enrol, teams } = await tournament();
  const send = async (signUpId: string, teamName: string, name: string) => {
    const team = { tournamentId: event.eventNumber, teamName, playerDetails: [player(name)], signUpId };
    return (await call(`${service}/createRSVP`, team)).error;
  };
  const taken = "Another team has this name. Choose a different one";
  await enrol("Owls", "Cy");
  await send("form1", "Foxes", "Ana");
  expect(await send("form1", "Foxes", "Bo")).toBeUndefined();
  // Neither a new form nor a known one may take another team's name.
  expect([await send("form2", "Foxes", "Di"), await send("form1", "Owls", "Bo")]).toEqual([taken, taken]);
  // Foxes is still second after its change, since the change keeps its row.
  const [, foxes] = await teams();
  expect(await teams()).toHaveLength(2);
  expect(foxes?.playerDetails).toMatchObject([player("Bo")]);
  // Bo is the only player by now, so his account gets the team approved. From here on the form may
  // only repeat what is stored.
  await signUp("bo@vimo.test");
  expect(await send("form1", "Foxes", "Bo"), "once more").toBeUndefined();
  expect(await send("form1", "Foxes", "Ana")).toBe("Your team has its place already. Ask the host to change it");
});

it("shows teams and lets approve them to the tournament's host alone", async () => {
  const { event, enrol, teams } = await tournament();
  await enrol("Foxes", "Ana");
  const [{ teamId = "" } = {}] = await teams();
  const other = await signUp("bo@vimo.test");
  const asked = [
    call(`${service}/getRSVPTeams`, { tournamentId: event.eventNumber }, other),
    call(`${service}/finalizeRSVP`, { teamId }, other),
    call(`${service}/deleteRSVPByTeamId`, { teamId }, other),
  ];
  // Somebody else's tournament gets the same status as a deleted one.
  for (const { status } of await Promise.all(asked)) expect(status).toBe(404);
  // An event that names the tournament's number as its own doesn't become a team, as teams are
  // listed from their own table.
  const claimed = { isTournamentMode: true, tournamentNumber: event.eventNumber };
  await createEvent(claimed, other);
  expect(await teams()).toHaveLength(1);
});
