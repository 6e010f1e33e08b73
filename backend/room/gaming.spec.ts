/*
 * Plays out gaming events and tournaments against a started server, through the requests that
 * people's own pages send, and checks the answers, what others are told and what the server holds.
 * The gaming tests follow a stream from the player's key to the name under which it is watched,
 * through stopping, a changed key, a restart and a lost connection. The tournament tests register
 * people first, then put them into a team and only then into its room, since that is the order a
 * page goes through. Refusals are compared by `errorCode`, so their wording may change freely.
 */
import { afterEach, expect, it } from "vitest";
import { DeviceKind } from "../../protocol/enumerations.ts";
import { guestToken, hostToken, type Person, startRooms } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
// Closes whatever `rooms` holds by then, so a test has to assign it before anything else.
afterEach(() => rooms.close());

const keyOf = async (player: Person) => String((await player.ask("getGameStreamKey")).data);
/**
 * Asks for the key anew at each call, because a start is accepted only with the current one. The
 * result is the name for watchers, not the key.
 */
const play = async (player: Person) =>
  String((await player.ask("startGameStreaming", { streamKey: await keyOf(player) })).data);

it("shows a player's game under a name that opens nothing but the game, and only as long as it is shown", async () => {
  rooms = await startRooms({ isGamingMode: 1 });
  const { host, ana } = await rooms.meet();
  const [key, name] = [await keyOf(host), await play(host)];
  expect(await ana.hears("addGameStream")).toEqual({ peerId: host.id, streamKey: name });
  // The key counts as a token to stream with, while the name that everybody is told does not.
  expect([rooms.games.nameOfToken(key), rooms.games.nameOfToken(name)]).toEqual([expect.any(String), null]);
  // Comes after the announcement, so the snapshot is the only way to learn of the running game.
  const late = rooms.person("late0000", { token: guestToken });
  const snapshot = await late.join();
  expect(snapshot.gameStreamersInfo).toEqual({ [host.id]: name });
  // Searching the serialized text finds the key at whatever depth it might turn up.
  expect(JSON.stringify([snapshot, ana.told, late.told])).not.toContain(key);

  expect(rooms.games.admit(name)).not.toBeNull();
  await host.ask("stopGameStreaming");
  expect(await ana.hears("removeGameStream")).toEqual({ peerId: host.id });
  expect(rooms.games.admit(name)).toBeNull();
  // A name is used for one showing only, so whoever kept the old one can't watch the next game
  // with it.
  expect(await play(host), "the next time it has another").not.toBe(name);

  // Changing the key takes effect at once: the old one stops being a token as soon as the answer
  // is there.
  const fresh = String((await host.ask("changeGameStreamKey")).data);
  expect([rooms.games.nameOfToken(key), rooms.games.nameOfToken(fresh)]).toEqual([null, expect.any(String)]);
});

it("streams for nobody without an account, with another one's key, or from the lobby", async () => {
  rooms = await startRooms({ isGamingMode: 1, lockLobby: 1 });
  const { host, ana } = await rooms.meet();
  const waiting = rooms.person("cy000000", { token: guestToken });
  await waiting.join();
  expect(await ana.send("getGameStreamKey")).toMatchObject({ errorCode: "SIGNED_OUT" });
  // Somebody in the lobby may already fetch their key, though not stream with it.
  const [streamKey, own] = [await keyOf(host), await keyOf(waiting)];
  // Sent with the right key, so that waiting is the only reason left for the refusal.
  expect(await waiting.send("startGameStreaming", { streamKey: own })).toMatchObject({ errorCode: "WAITING" });
  await play(host);
  expect(await waiting.heard("addGameStream"), "before they are let in").toEqual([]);
  await host.ask("updateLockLobbyStatus", false);
  expect((await waiting.isLetIn()).gameStreamersInfo).toHaveProperty(host.id);
  // By now they are inside and signed in, so what is refused is the host's key.
  expect(await waiting.send("startGameStreaming", { streamKey })).toMatchObject({ errorCode: "WRONG_KEY" });
});

it("goes on with the same games after a restart", async () => {
  rooms = await startRooms({ isGamingMode: 1 });
  const { host, ana } = await rooms.meet();
  const name = await play(host);
  // The waits begin before the restart, so that a reconnection can't slip by unnoticed.
  const back = [host, ana].map((person) => person.reconnects());
  await rooms.restart();
  await Promise.all(back);
  // The same name as before the restart, so those who watch need no new one.
  expect((await ana.join()).gameStreamersInfo).toEqual({ [host.id]: name });
  await host.join();
  // Drops the connection without `stopGameStreaming`: leaving has to end the stream by itself.
  host.socket.disconnect();
  expect(await ana.hears("removeGameStream")).toEqual({ peerId: host.id });
});

it("streams games in game events alone", async () => {
  rooms = await startRooms();
  const host = rooms.person("host0000", { token: hostToken });
  await host.join();
  // The key is given out in other kinds of events too; only the start depends on the kind.
  const streamKey = await keyOf(host);
  expect(await host.send("startGameStreaming", { streamKey })).toMatchObject({ errorCode: "NOT_AVAILABLE" });
});

/**
 * Registers somebody with the tournament "100" itself, before they choose a team. With
 * `isNewTournament`, a host gets one going again that had ended.
 */
const come = (person: Person, isNewTournament = false) => {
  const { peerId, peerDisplayName, password, token, secret } = person.registration;
  const newcomer = { peerId, peerDisplayName, password, token, secret };
  return person.send("GAME_REGISTER_PEER", { ...newcomer, tournamentId: "100", isNewTournament });
};

it("lets who was put out of one team's room into no other", async () => {
  rooms = await startRooms({ isTournamentMode: 1, endTime: Date.now() + 3_600_000 });
  const [host, viewer] = [rooms.person("host0000", { token: hostToken }), rooms.person("viewer00")];
  for (const person of [host, viewer]) {
    await come(person, true);
    await person.ask("joinTeamInTournament", { teamId: "101", token: person.registration.token });
    await person.ask("joinRoom", { device: { flag: DeviceKind.Web }, rtpCapabilities: null, isViewOnly: false });
  }
  await host.ask("kickOutPeer", { peerId: viewer.id });
  // Has another peer id and no account, so only the secret tells that this is the person who was
  // put out.
  const again = rooms.person("viewer11", { secret: viewer.place.secret });
  await come(again);
  const otherTeam = { teamId: "102", token: null };
  expect(await again.send("joinTeamInTournament", otherTeam)).toMatchObject({ errorCode: "REMOVED" });
});

it("shows a tournament's teams as they come, and ends it in the rooms of all, for its host alone", async () => {
  rooms = await startRooms({ isTournamentMode: 1, endTime: Date.now() + 3_600_000 });
  const [host, player] = [
    rooms.person("host0000", { token: hostToken }),
    rooms.person("player00", { token: guestToken }),
  ];
  // Registers but joins no team yet, to find out later whether an earlier registration outlasts
  // the end.
  const undecided = rooms.person("viewer00", { token: guestToken });
  for (const person of [host, player, undecided]) expect(await come(person)).toMatchObject({ success: true });
  await player.ask("getTeamsInfo");
  rooms.save({ eventName: "Foxes" });
  // `toMatchObject` compares the length of arrays too, so there must be exactly these two teams.
  expect(await player.hears("updateTeamsInfo")).toMatchObject({
    teamsInfo: [{ id: "101", name: "Foxes" }, { id: "102" }],
  });
  await player.ask("joinTeamInTournament", { teamId: "101", token: guestToken });
  await player.ask("joinRoom", { device: { flag: DeviceKind.Web }, rtpCapabilities: null, isViewOnly: false });
  expect(await player.send("endTournament")).toMatchObject({ errorCode: "NOT_ALLOWED" });
  // The refused request must not have ended anything on its way.
  expect(rooms.runningEvents().isRunning("101")).toBe(true);
  await host.ask("endTournament");
  expect(await player.hears("tournamentEnded")).toEqual({ message: "The host has ended this tournament." });
  expect(rooms.runningEvents().isRunning("101")).toBe(false);
  const team = { teamId: "101", token: guestToken };
  expect(await undecided.send("joinTeamInTournament", team)).toMatchObject({ errorCode: "NOT_LIVE" });

  const again = rooms.person("player00", { token: guestToken });
  expect(await come(again), "nobody plays on").toMatchObject({ errorCode: "NOT_LIVE" });
  expect(await again.send("getRoomStatus")).toMatchObject({ errorCode: "ENDED" });
  // Sets the start one minute ahead, which makes the ended event available again. The next `save`
  // takes this back, so that the refusal after the restart comes from the remembered end.
  rooms.save({ startTime: Date.now() + 60_000 });
  expect(await again.send("getRoomStatus"), "its host has moved it").toMatchObject({ success: true });
  rooms.save({ startTime: 0 });
  await Promise.all([rooms.restart(), host.reconnects(), again.reconnects()]);
  expect(await come(again), "also after an update").toMatchObject({ errorCode: "NOT_LIVE" });
  await come(host, true);
  expect(await come(again)).toMatchObject({ success: true });
  await host.ask("getTeamsInfo");
  await again.ask("joinTeamInTournament", { teamId: "101", token: guestToken });
  await again.ask("joinRoom", { device: { flag: DeviceKind.Web }, rtpCapabilities: null, isViewOnly: false });
  // The host's page stays connected, so this shows that the right to end is checked against the
  // session at each request, not just on arrival.
  rooms.endSession(hostToken);
  expect(await host.send("endTournament"), "who was signed out").toMatchObject({ errorCode: "NOT_ALLOWED" });
  // Ends the tournament by its own number, and the news must reach both the host, who is in no
  // team, and a player in a team's room.
  rooms.runningEvents().end("100");
  for (const person of [host, again])
    expect(await person.hears("tournamentEnded"), "it was deleted").toHaveProperty("message");
});
