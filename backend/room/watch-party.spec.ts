/*
 * Plays through watch parties with a host and guests who come, wait in the lobby, drop out and
 * return, and checks what the room answers and sends to each. Most cases have the host act first,
 * then compare what a guest heard with what somebody gets who joins afterwards, since both must
 * agree on the film. Others check who may learn of the film at all, and what is left of its state
 * after a restart, a saved change or a break.
 */
import { afterEach, expect, it } from "vitest";
import { EventKind } from "../../protocol/enumerations.ts";
import { positionAt } from "../../protocol/playback.ts";
import { guestToken, startRooms } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
// Each test has to assign `rooms` itself, as this closes whatever was started last.
afterEach(() => rooms.close());

/**
 * `linkType` decides where joiners find the film: "HLS" fills `watchPartyData`, "karaoke" fills
 * `karaokeEventData`.
 */
const party = (linkType: string) => startRooms({ isWatchPartyMode: 1, linkType });

it("runs the film by the clock for whoever comes, also after a restart", async () => {
  rooms = await party("HLS");
  const { host, ana } = await rooms.meet();
  await host.ask("watchPartyPlayingMode", { playingMode: "Play" });
  await host.ask("watchPartyLinkCurrentTimeDuration", { watchPartyLinkCurrentTimeDuration: 90 });
  const { playback } = await ana.hears("watchPartyLinkCurrentTimeDurationCase");
  expect(playback).toMatchObject({ position: 90, isPlaying: true });

  const late = await rooms.person("late0000").join();
  expect(late).toMatchObject({ watchPartyData: { playback }, karaokeEventData: null, triviaEventData: null });
  await rooms.restart();
  await host.reconnects();
  // The comparison is exact although the film has run on meanwhile, so `playback` has to stay the
  // same object in content while time passes; `positionAt` works out the current position from it
  // and a time.
  expect((await host.join()).watchPartyData).toEqual({ playback });

  const pause = async () => (await host.ask("watchPartyPlayingMode", { playingMode: "Pause" })).data;
  // The two calls run one after the other, and the second has to answer just as the first did, so
  // pausing a paused film changes nothing.
  expect(await pause(), "pressed by two at once").toEqual(await pause());
});

it("gives whoever comes late the singer that the host has chosen, from the start", async () => {
  rooms = await party("karaoke");
  const { host, ana } = await rooms.meet();
  const labels = {
    watchpartyLinkStatus: "player",
    currentTeamPlayingplayerNameStatus: "Mia Chen",
    karaokeIndexCurrentValue: "Mia Chen",
    karaokeIndexMobileCurrentValue: "Mia Chen",
  };
  const watchPartyLink = "https://streams.example.com/night/_Mia Chen.m3u8";
  // Moves the position away from the start, so that the 0 expected below shows that choosing a
  // singer resets it.
  await host.ask("karaokeIndexWatchPartyLinkCurrentTimeDuration", { watchPartyLinkCurrentTimeDuration: 50 });
  await host.ask("karaokeIndexWatchPartyLink", { ...labels, watchPartyLink });
  const { playback, ...told } = await ana.hears("karaokeIndexWatchPartyLinkCase");
  expect(told).toEqual({ ...labels, watchPartyLink });
  expect(playback && positionAt(playback, Date.now())).toBe(0);
  const { karaokeEventData } = await rooms.person("late0000").join();
  // Whoever joins finds the link as `watchPartyKaraokeIndexLink`, while those present were told it
  // as `watchPartyLink`.
  expect(karaokeEventData).toEqual({ ...labels, watchPartyKaraokeIndexLink: watchPartyLink, playback });
});

const film = "https://films.example.com/film.m3u8";

it("tells nothing of the film to who waits in a locked lobby, and all of it to who is let in", async () => {
  rooms = await startRooms({ isWatchPartyMode: 1, linkType: "HLS", partyLink: film, lockLobby: 1 });
  const { host, ana } = await rooms.meet();
  const seen = await rooms.person("late0000").join();
  await host.ask("watchPartyPlayingMode", { playingMode: "Play" });
  // Searches all that both waiting people got as text: "film" would match the link, and the quote
  // before "playback" ties that match to the start of a key or value.
  expect(JSON.stringify([seen, await ana.heard("watchPartyPlayingModeCase"), ana.told])).not.toMatch(/film|"playback/i);
  await host.ask("addPeerToGroup", { peerId: ana.id, gId: "newgroup" });
  expect(await ana.isLetIn()).toMatchObject({
    event: { partyLink: film },
    watchPartyData: { playback: { isPlaying: true } },
  });
});

it("lets only those watch past a locked lobby whom the event invites, or the host has let in", async () => {
  rooms = await startRooms({ isWatchPartyMode: 1, linkType: "HLS", partyLink: film, lockLobby: 1 });
  const { host, ana } = await rooms.meet();
  const stranger = rooms.person("stranger", { token: guestToken });
  const watches = (one = stranger) => one.join({ isViewOnly: true });
  await expect(watches()).rejects.toThrow("Please wait in the lobby");
  // Saved while the room runs: the same person who was just refused gets in on the next try,
  // without a new room.
  rooms.save({ inviteEmaillist: "Guest@vimo.test" });
  expect(await watches()).toMatchObject({ event: { partyLink: film } });

  ana.socket.disconnect();
  // Waits until the room has noticed the departure, so that coming back counts as a new arrival.
  await host.hears("peerClosed");
  ana.socket.connect();
  await expect(watches(ana), "waited, and went").rejects.toThrow("Please wait in the lobby");
  await ana.join();
  await host.ask("addPeerToGroup", { peerId: ana.id, gId: "newgroup" });
  // Drops the `peerClosed` heard earlier, so that the wait below is for this second departure.
  host.forget();
  ana.socket.disconnect();
  await host.hears("peerClosed");
  ana.socket.connect();
  expect(await watches(ana)).toMatchObject({ event: { partyLink: film } });
});

it("does to who only watches what hosts do to all, for when they take part again", async () => {
  rooms = await party("HLS");
  const { host, ana, bo } = await rooms.meet();
  const leaves = async (one: typeof ana) => {
    host.forget();
    one.socket.disconnect();
    await host.hears("peerClosed");
    one.socket.connect();
  };
  await leaves(ana);
  const { groups } = await ana.join({ isViewOnly: true });
  // As a mere viewer, Ana is in no group, though she is still in the room.
  expect(groups?.flatMap(({ peers }) => peers)).toEqual([host.id, bo.id]);
  await host.ask("muteAllPeers");
  await host.ask("recordHostAccess", { toggleButton: true, value: true });
  // Nothing reaches her while she watches; both changes show only in `me` once she joins as a
  // participant again.
  expect(await ana.heard("mutePeer")).toEqual([]);
  ana.socket.disconnect();
  ana.socket.connect();
  expect(await ana.join()).toMatchObject({ me: { isMutedByHost: true, recordingRole: "access" } });
});

it("follows what its host saves while it runs", async () => {
  rooms = await startRooms({ isWatchPartyMode: 1, linkType: "HLS", partyLink: film, eventName: "Film club" });
  const { host, ana } = await rooms.meet();
  await host.ask("watchPartyLinkCurrentTimeDuration", { watchPartyLinkCurrentTimeDuration: 90 });
  ana.forget();
  rooms.save({ eventName: "Film night", inviteEmaillist: "bo@vimo.test" });
  // The host is told the invitations too, while Ana gets the name alone; `toEqual` would fail if
  // the list reached her.
  expect(await host.hears("eventChanged")).toEqual({ eventName: "Film night", inviteEmaillist: "bo@vimo.test" });
  expect(await ana.hears("eventChanged")).toEqual({ eventName: "Film night" });
  expect(await ana.heard("filmChanged"), "the film goes on").toEqual([]);

  // Only a new link starts the film over: the position goes from 90 to 0, and it stands still.
  rooms.save({ partyLink: `${film}?second`, lockLobby: 1 });
  const begun = { watchPartyData: { playback: { position: 0, isPlaying: false } } };
  expect(await ana.hears("filmChanged")).toMatchObject({ partyLink: `${film}?second`, ...begun });
  expect(await ana.hears("updateLockLobbyStatus")).toBe(true);
  expect((await rooms.person("late0000").join()).groups).toHaveLength(1);
});

it("keeps the film as it is during a break, also from a score card that is still open", async () => {
  rooms = await party("HLS");
  const { host } = await rooms.meet();
  await host.ask("switchEventManage", EventKind.Normal);
  // `send` hands back the refusal as an answer, so that its `errorCode` can be compared.
  const answer = await host.send("watchPartyPlayingMode", { playingMode: "Play" });
  expect(answer).toMatchObject({ errorCode: "NOT_AVAILABLE" });
  // Joining again shows that the refused request left the film paused.
  expect(await host.join()).toMatchObject({ watchPartyData: { playback: { isPlaying: false } } });
});
