/*
 * Plays out in whole rooms who may speak and show themselves while hosts mute, hand out the floor,
 * leave and return. Each test starts rooms with its own event settings, acts through requests, and
 * then reads the outcome from messages or from a renewed join. Two rules run through the tests:
 * what a host did to somebody by name outranks the switches for all, and being given the floor
 * wipes out an earlier mute by name.
 */
import { afterEach, expect, it } from "vitest";
import type { EventRecord } from "../../protocol/event-record.ts";
import { guestToken, hostToken, type Person, startRooms } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
afterEach(() => rooms.close());

/**
 * Joins again to read the person's own record as the room has it now. The flags are turned round:
 * true means that they may.
 */
const marksOf = async (person: Person) => {
  const { me } = await person.join();
  return { sound: !me?.isMutedByHost, video: !me?.isVideoDisabledByHost };
};
const silent = { sound: false, video: false };
const both = { sound: true, video: true };
const bo = { peerId: "bo000000" };
type Act = (host: Person) => Promise<unknown>;

// The last column says what the gift allows, and both sound and video when it is left out. The
// microphone brings sound alone, so its holder's video stays off.
it.each<[string, Partial<EventRecord>, give: Act, takeBack: Act, given?: typeof both]>([
  [
    "the microphone",
    { isConferenceMode: true },
    (host) => host.ask("passMicToPeer", bo),
    (host) => host.ask("removeMicFromPeer", bo),
    { sound: true, video: false },
  ],
  [
    "a place on the stage",
    { isWatchPartyMode: true },
    (host) => host.ask("addPeerToGroup", { ...bo, gId: "thestage", isPanelGroup: true }),
    (host) => host.ask("addPeerToGroup", { ...bo, gId: "newgroup" }),
  ],
  [
    "a host's role",
    {},
    (host) => host.ask("makeCoHost", bo),
    (host) => host.ask("removeCoHost", { ...bo, recValue: false }),
  ],
  [
    "a presenter's role",
    { isWebinarMode: true, enableShowParticipantsAudio: true },
    (host) => host.ask("makePresenter", bo),
    (host) => host.ask("removePresenter", bo),
  ],
])(
  "lets who is given %s speak at once, and no more when it is taken back",
  async (_what, event, give, takeBack, given) => {
    rooms = await startRooms(event);
    const trio = await rooms.meet();
    const { host, ana } = trio;
    await host.ask("muteAllPeers");
    await host.ask("disableAllVideo");
    expect(await marksOf(trio.bo)).toEqual(silent);
    // Muting everyone has already sent Bo a `mutePeer`, which could otherwise answer the wait for
    // one further down.
    trio.bo.forget();
    await give(host);
    await trio.bo.hears("allowToUnmutePeer");
    expect(await marksOf(trio.bo)).toEqual(given ?? both);
    await takeBack(host);
    await trio.bo.hears("mutePeer");
    expect(await marksOf(trio.bo)).toEqual(silent);

    // Lifts the mute for all but leaves video switched off, which is why Ana ends with sound and
    // no video. Bo's mute by name is then cleared by the gift, while one that follows the gift
    // holds in spite of the floor.
    await host.ask("allowToUnmuteAll");
    await host.ask("mutePeer", bo);
    await give(host);
    expect(await marksOf(trio.bo), "muted by name before").toMatchObject({ sound: true });
    await host.ask("mutePeer", bo);
    expect(await marksOf(trio.bo), "and after").toMatchObject({ sound: false });
    expect(await marksOf(ana)).toEqual({ sound: true, video: false });
  },
);

it("keeps a studio's cast on the air while the audience is muted", async () => {
  // The actor's role comes from the address list, so the account behind `guestToken` must have
  // this address.
  rooms = await startRooms({ isWatchPartyMode: true, linkType: "cricket-studio", actorEmaillist: "guest@vimo.test" });
  const { host, ana } = await rooms.meet();
  const actor = rooms.person("actor000", { token: guestToken });
  await actor.join();
  await host.ask("muteAllPeers");
  expect([await marksOf(actor), await marksOf(ana)]).toEqual([both, { sound: false, video: true }]);
});

it("keeps an actor muted who steps off the stage and back", async () => {
  rooms = await startRooms({ isStudioMode: true, actorEmaillist: "guest@vimo.test" });
  const { host } = await rooms.meet();
  const actor = rooms.person("actor000", { token: guestToken });
  const { groups = [] } = await actor.join();
  const stage = groups.find(({ isPanelGroup }) => isPanelGroup)?.id ?? "";
  // A mute by name outranks the floor. Returning to the stage would clear it for somebody who was
  // put there, but a member of the cast is there by themselves, so it stays.
  await host.ask("mutePeer", { peerId: actor.id });
  await actor.ask("leaveAndCreateGroup", { myGid: stage, newGid: "dressing" });
  await actor.ask("createGroup", { id: "thestage", isPanelGroup: true });
  expect(await marksOf(actor)).toMatchObject({ sound: false });
});

it("lets people speak again once no host is left, and mutes them when one is back", async () => {
  rooms = await startRooms({ muteAll: 1 }, { reload: 100 });
  const host = rooms.person("host0000", { token: hostToken });
  // A host who has registered but not come in doesn't count as having been there, so the event's
  // saved `muteAll` still holds for Early.
  await host.register(); // as pages do at the device check
  const [early, ana] = [rooms.person("early000"), rooms.person("ana00000")];
  expect(await early.join(), "before the first host comes").toMatchObject({
    isMutedAll: true,
    me: { isMutedByHost: true },
  });
  await ana.join();
  await host.join();
  await host.ask("mutePeer", { peerId: ana.id });
  // If this page counted as a host who is still around, the switches would stay on after the real
  // one leaves.
  await rooms.person("phone000", { token: hostToken }).register(); // it never comes in
  host.socket.disconnect();
  await early.hears("allowToUnmutePeer");
  await early.hears("allowToUnmuteAll");
  const late = rooms.person("late0000");
  const { isMutedAll, me, peers } = await late.join();
  expect({ isMutedAll, isMuted: me?.isMutedByHost }).toEqual({ isMutedAll: false, isMuted: false });
  // The switches rest without a host, but Ana was muted by name, and that remains.
  expect(peers.find(({ id }) => id === ana.id)?.isMutedByHost, "by name").toBe(true);

  early.forget();
  // While it rested, the switch kept its value, so a host's arrival is enough to mute again, even
  // Late, who came in meanwhile.
  expect(await rooms.person("host1111", { token: hostToken }).join()).toMatchObject({ isMutedAll: true });
  await early.hears("mutePeer");
  expect(await marksOf(late)).toMatchObject({ sound: false });
});

it("lets no group hear the others once no host is left, and leaves the microphone with its holder", async () => {
  rooms = await startRooms({ isWatchPartyMode: true }, { reload: 100 });
  const { host, ana } = await rooms.meet();
  await host.ask("setListenAllStatus", { status: true });
  await host.ask("setHostOnlyListenAllStatus", { status: true });
  await host.ask("passMicToPeer", bo);
  ana.forget();
  host.socket.disconnect();
  expect(await ana.hears("listenAllStatusChanged")).toEqual({ status: false });
  expect(await ana.hears("hostOnlyListenAllStatusChanged")).toEqual({ status: false });
  const now = { isListenAll: false, isHostOnlyListenAll: false, micPeerId: bo.peerId };
  expect(await ana.join()).toMatchObject(now);
  // Unlike the mute for all, listening is ended and not paused, so it stays off when a host
  // returns.
  expect(await rooms.person("host1111", { token: hostToken }).join(), "and back").toMatchObject(now);
});

it("ends an announcement when its speaker joins a group, and takes the microphone from who comes onto the stage", async () => {
  rooms = await startRooms({ isWatchPartyMode: true });
  const { host, ana } = await rooms.meet();
  await ana.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "anagroup" });
  await host.ask("startBrodcastAudio");
  // `heard` looks at what has come so far and `hears` waits. Nothing yet means that the message
  // below stems from the change of group.
  expect(await host.heard("peerBroadcastModeChanged")).toEqual([]);
  await host.ask("changeGroup", { myGid: "anything", newGid: "anagroup" });
  expect(await host.hears("peerBroadcastModeChanged")).toEqual({ peerId: host.id, status: false });

  await host.ask("passMicToPeer", bo);
  await host.ask("addPeerToGroup", { ...bo, gId: "thestage", isPanelGroup: true });
  await host.ask("addPeerToGroup", { ...bo, gId: "anagroup" });
  // Bo has left the stage again by now, and the list still ends with the second entry: stepping
  // down doesn't bring the microphone back.
  expect(await ana.heard("micPeerChanged")).toEqual([{ micPeerId: bo.peerId }, { micPeerId: null, isOnStage: true }]);
});
