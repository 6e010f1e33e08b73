/*
 * Switches running rooms from one kind of event to another and checks what outlasts the change:
 * announcements, groups and their locks, the stage, the film, and who directs a studio. A test
 * starts its rooms, lets host, ana and bo meet, sends requests as one of them, and then joins
 * again, because the answer to a join describes the whole room. Where a break is tested, the room
 * goes to another kind and back. The rooms variable is shared: each test fills it, and it is
 * closed after each.
 */
import { setTimeout } from "node:timers/promises";
import { afterEach, expect, it } from "vitest";
import type { EventKind } from "../../protocol/enumerations.ts";
import type { EventRecord } from "../../protocol/event-record.ts";
import { guestToken, hostToken, newcomerToken, type Person, startRooms } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
afterEach(() => rooms.close());

/** The room as a newcomer sees it. */
const look = async (person: Person) => {
  // Whoever joins gets their own record as "me" and the others as peers, so the host is looked for
  // in both. Group ids are left out and peers and groups are sorted, so that tests can compare who
  // is together without regard to order.
  const { groups = [], me, peers, ...room } = await person.join();
  const speaker = [me, ...peers].find((one) => one?.id === "host0000");
  return {
    ...room,
    isAnnouncing: speaker?.isBroadcastMode,
    groups: groups.map(({ peers }) => peers.toSorted()).toSorted(),
  };
};

/**
 * Everything a host can switch on here, and the same with all of it off. A row of the table below
 * names only what stays on, and is laid over "none": for a conference, listening to all and Bo's
 * microphone stay, while the other two must be off.
 */
const all = { isListenAll: true, isHostOnlyListenAll: true, isAnnouncing: true, micPeerId: "bo000000" };
const none = { isListenAll: false, isHostOnlyListenAll: false, isAnnouncing: false, micPeerId: null };

it.each<[kind: `${EventKind}`, held: Partial<typeof all>]>([
  ["conference", { isListenAll: true, micPeerId: "bo000000" }],
  ["trivia", { isListenAll: true, isHostOnlyListenAll: true, isAnnouncing: true }],
  ["normal", { isAnnouncing: true }],
])("becomes a %s, and only what its hosts can switch off goes on, also on the way back", async (kind, held) => {
  rooms = await startRooms({ isWatchPartyMode: true });
  const { host, ana, bo } = await rooms.meet();
  await host.ask("setListenAllStatus", { status: true });
  await host.ask("setHostOnlyListenAllStatus", { status: true });
  await host.ask("startBrodcastAudio");
  await host.ask("passMicToPeer", { peerId: bo.id });
  // Makes sure that all four were really on. Otherwise a switch that never worked would pass for
  // one that was ended by the change.
  expect(await look(ana)).toMatchObject(all);
  await host.ask("switchEventManage", kind);
  expect(await look(ana)).toMatchObject({ ...none, ...held });
  // Pages are told that the announcement is over only where the change ends it, which is the
  // conference. In the other two kinds it goes on, so no notice may come.
  const told = { peerId: host.id, status: false };
  expect(await host.heard("peerBroadcastModeChanged")).toEqual(held.isAnnouncing ? [] : [told]);
  if (kind === "normal")
    expect(await host.send("setListenAllStatus", { status: true }), "pressed too late").toMatchObject({
      errorCode: "NOT_AVAILABLE",
    });
  // The way back revives nothing: what the first change ended stays off, and what it kept is still
  // on, so the same expectation holds again.
  await host.ask("switchEventManage", "watchparty");
  expect(await look(ana)).toMatchObject({ ...none, ...held });
});

it("keeps friends in their groups, and their film where it was, while a watch party has a break", async () => {
  rooms = await startRooms({ isWatchPartyMode: true, linkType: "HLS" });
  const { host, ana, bo } = await rooms.meet();
  await bo.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "bosgroup" });
  await host.ask("watchPartyLinkCurrentTimeDuration", { watchPartyLinkCurrentTimeDuration: 90 });
  await host.ask("watchPartyPlayingMode", { playingMode: "Play" });
  // Bo has left the group in which all three met, which leaves two groups. They have to be the
  // same during the break and after it.
  const groups = [[ana.id, host.id], [bo.id]];
  for (const kind of ["trivia", "watchparty"] as const) {
    await host.ask("switchEventManage", kind);
    expect(await look(ana)).toMatchObject({ groups, isBreakoutRoomEnabled: true });
  }
  const { watchPartyData } = await look(ana);
  // The film was playing when the break began, and has to stand still after it. With 0 digits,
  // toBeCloseTo accepts less than half a second of difference from 90, which leaves room for the
  // moment it ran between the two requests.
  expect(watchPartyData?.playback).toMatchObject({ isPlaying: false });
  expect(watchPartyData?.playback?.position).toBeCloseTo(90, 0);
});

it("locks the group of friends again that a break had opened, without who came late, and whoever is away keeps the stage", async () => {
  rooms = await startRooms({ isWatchPartyMode: true }, { grace: 50 });
  const { host, ana, bo } = await rooms.meet();
  // Joining again is how the test learns the id of the group in which the host is.
  const id = (await host.join()).me?.iGroupId ?? "";
  await host.ask("setGroupLockStatus", { id, lockStatus: true });
  await host.ask("addPeerToGroup", { gId: "thestage", peerId: bo.id, isPanelGroup: true });
  const standing = async () => {
    const { groups = [] } = await ana.join();
    // Sorting compares each entry as text, so groups of friends come before the stage ("false"
    // before "true"), and open ones before locked ones. The expected lists below are written in
    // that order.
    return groups.map(({ isPanelGroup, lockStatus, peers }) => [isPanelGroup, lockStatus, peers.toSorted()]).toSorted();
  };
  await host.ask("switchEventManage", "trivia");
  const cy = rooms.person("cy000000");
  await cy.join();
  expect(await standing()).toEqual([[false, false, [ana.id, bo.id, cy.id, host.id]]]);
  bo.socket.disconnect();
  // The room has to have given Bo up before the host switches back, or he would still count as
  // present. The short grace above keeps this wait short.
  await ana.hears("peerClosed");
  await host.ask("switchEventManage", "watchparty");
  const friends = [false, true, [ana.id, host.id]];
  // Cy came while the group stood open, but didn't belong to it before the break, so she gets an
  // open group of her own when the lock returns. There is no stage yet, as the only one who stood
  // there is away.
  expect(await standing()).toEqual([[false, false, [cy.id]], friends]);
  bo.socket.connect();
  await bo.join();
  expect(await standing()).toEqual([[false, false, [cy.id]], friends, [true, false, [bo.id]]]);
});

it("leaves a friend who came during a break in the locked group that let them in", async () => {
  rooms = await startRooms({ isWatchPartyMode: true });
  const { host, ana, bo } = await rooms.meet();
  await bo.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "bosgroup" });
  const id = (await host.join()).me?.iGroupId ?? "";
  await host.ask("setGroupLockStatus", { id, lockStatus: true });
  await host.ask("switchEventManage", "trivia");
  const cy = rooms.person("cy000000");
  await cy.join();
  // This request makes the difference to the test above: there cy merely came during the break and
  // ended up outside the locked group, here a host puts her into it, and she stays.
  await host.ask("addPeerToGroup", { gId: id, peerId: cy.id });
  await host.ask("switchEventManage", "watchparty");
  expect((await look(ana)).groups).toEqual([[ana.id, cy.id, host.id], [bo.id]]);
});

it("gives the floor to whom a host calls onto the stage first after a restart, in another kind of event than was saved", async () => {
  rooms = await startRooms({ isWatchPartyMode: true });
  const { host, ana, bo } = await rooms.meet();
  await host.ask("switchEventManage", "conference");
  await host.ask("mutePeer", { peerId: bo.id });
  // The reconnections are waited for from the moment the restart begins, not after it, so that an
  // early one isn't missed. A new connection alone doesn't bring anybody back into the room: each
  // has to join again.
  await Promise.all([rooms.restart(), ...[host, ana, bo].map((one) => one.reconnects())]);
  for (const one of [host, ana, bo]) await one.join();
  const { groups = [] } = await bo.join();
  const gId = groups.find(({ isPanelGroup }) => isPanelGroup)?.id ?? "";
  await host.ask("addPeerToGroup", { gId, peerId: bo.id });
  // Bo was muted before the restart. Being called onto the stage has to lift that, though the room
  // runs as a conference while its event was saved as a watch party.
  expect(await bo.join()).toMatchObject({ me: { iGroupId: gId, isMutedByHost: false } });
});

it("opens locked groups for good when a break begins just after a host has switched locks off", async () => {
  rooms = await startRooms({ isWatchPartyMode: true }, { groupNotice: 50 });
  const { host, ana, bo } = await rooms.meet();
  await bo.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "bosgroup" });
  await bo.ask("setGroupLockStatus", { id: "bosgroup", lockStatus: true });
  await host.ask("enableBreakoutRoom");
  // The locks don't go at once: the answer announces a delay, here 50 milliseconds. The break
  // begins within it.
  expect(await host.ask("updateLockUnlockGroupFeatureStatus", false)).toMatchObject({ startCooldown: true });
  await host.ask("switchEventManage", "trivia");
  // Twice the notice, so the delay has surely run out during the break. The way back must not lock
  // again what the host wanted open.
  await setTimeout(100);
  await host.ask("switchEventManage", "watchparty");
  expect((await ana.join()).groups?.map(({ lockStatus }) => lockStatus)).toEqual([false, false]);
});

it("brings friends back into their groups after breaks in which they parted, and who came late to the host", async () => {
  rooms = await startRooms({ isWatchPartyMode: true });
  const { host, ana, bo } = await rooms.meet();
  await bo.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "bosgroup" });
  await host.ask("switchEventManage", "conference");
  const cy = rooms.person("cy000000");
  // This is cy's first join, in the middle of a conference, where each person has a group of their
  // own. She has no earlier group to return to.
  expect((await look(cy)).groups).toEqual([[ana.id], [bo.id], [cy.id], [host.id]]);
  await host.ask("switchEventManage", "normal");
  const people = [host, ana, bo, cy];
  // What the groups were before the first break has to outlive two changes of kind and a restart,
  // so it can't be kept in memory alone.
  await Promise.all([rooms.restart(), ...people.map((one) => one.reconnects())]);
  for (const one of people) await one.join();
  expect((await look(ana)).groups).toEqual([[ana.id, bo.id, cy.id, host.id]]);
  await host.ask("switchEventManage", "watchparty");
  // Bo is alone again as before the breaks, and cy, who had no group then, is with the host.
  const groups = [[ana.id, cy.id, host.id], [bo.id]];
  expect((await look(ana)).groups).toEqual(groups);

  await host.ask("switchEventManage", "trivia");
  // A team made during the break lasts only as long as the break: Ana and Bo go back to their
  // separate groups afterwards.
  await ana.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "anasteam" });
  await bo.ask("changeGroup", { myGid: "anything", newGid: "anasteam" });
  // The phone has Bo's secret, so it counts as his and follows him into his group. A stranger who
  // came late, like cy above, would have gone to the host.
  const bosPhone = rooms.person("bosphone", { secret: bo.place.secret });
  await bosPhone.join();
  await host.ask("switchEventManage", "watchparty");
  expect((await look(ana)).groups).toEqual([groups[0], [bo.id, bosPhone.id]]);
});

it("brings back onto a watch party's stage who stood there before a break, also after a restart and on a new page", async () => {
  rooms = await startRooms({ isWatchPartyMode: true });
  const { host, ana, bo } = await rooms.meet();
  // One after the other, so that the first request makes the stage and the second finds it there.
  for (const { id: peerId } of [host, bo])
    await host.ask("addPeerToGroup", { gId: "thestage", peerId, isPanelGroup: true });
  const standing = async () => {
    const { groups = [] } = await ana.join();
    return groups.map(({ isPanelGroup, peers }) => [isPanelGroup, peers.toSorted()]).toSorted();
  };
  const before = await standing();
  expect(before).toEqual([
    [false, [ana.id]],
    [true, [bo.id, host.id]],
  ]);
  await host.ask("switchEventManage", "trivia");
  expect(await standing()).toEqual([[false, [ana.id, bo.id, host.id]]]);
  // Bo is muted during the break. He gets his place on the stage back, but not the floor: unlike
  // in the test where a host calls him up, nobody has called him since.
  await host.ask("mutePeer", { peerId: bo.id });
  await Promise.all([rooms.restart(), ...[host, ana, bo].map((one) => one.reconnects())]);
  for (const one of [host, ana, bo]) await one.join();
  const cy = rooms.person("cy000000");
  await cy.join();
  host.socket.disconnect();
  // The laptop shares nothing with the page that left but the host's token, and still takes the
  // host's place on the stage. Cy, who is new, is put with Ana.
  const laptop = rooms.person("laptop00", { token: hostToken });
  await laptop.join();
  await laptop.ask("switchEventManage", "watchparty");
  expect(await standing()).toEqual([
    [false, [ana.id, cy.id]],
    [true, [bo.id, laptop.id]],
  ]);
  expect(await bo.join(), "no host has given him the floor").toMatchObject({ me: { isMutedByHost: true } });
});

it.each<[event: Partial<EventRecord>, kind: `${EventKind}`, groups: string[][]]>([
  [{ isWatchPartyMode: true }, "watchparty", [["ana00000", "cy000000", "host0000"], ["bo000000"]]],
  [
    { isStudioMode: true, broadcasterEmailId: "hanna@vimo.test" },
    "studio",
    [["ana00000", "cy000000"], ["bo000000"], ["host0000"]],
  ],
])(
  "leaves friends in their groups, which they can lock, after a break that ended groups: %o",
  async (event, kind, groups) => {
    rooms = await startRooms(event, { groupNotice: 200 });
    const { host, ana, bo } = await rooms.meet();
    await bo.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "bosgroup" });
    const allowed = { isLockUnlockGroupEnabled: true, isPrivateVideoEnabled: true, isPrivateScreenShareEnabled: true };
    // The delay after a host ends the groups is 200 milliseconds. With a pause of 0 the break is
    // over before it runs out, with 300 after it. Both have to end alike.
    for (const pause of [0, 300]) {
      await host.ask("switchEventManage", "trivia");
      expect(await ana.heard("breakoutRoomStatusChanged"), "no host has pressed anything").toEqual([]);
      const cy = rooms.person("cy000000");
      await cy.join();
      expect(await host.ask("disableBreakoutRoom")).toMatchObject({ startCooldown: true });
      await setTimeout(pause);
      // Forgets what Ana was told during the break, so that the notice awaited below can only come
      // from the way back.
      ana.forget();
      await host.ask("switchEventManage", kind);
      // Longer than the delay, so that an ending of the groups that was still pending would have
      // struck by now and would show in the groups.
      await setTimeout(300);
      expect(await look(ana)).toMatchObject({ groups, ...allowed });
      expect(await ana.hears("groupFeaturesChanged")).toMatchObject(allowed);
      // The next round begins by checking that Ana has heard nothing about breakout rooms, so this
      // round's notices have to go.
      ana.forget();
    }
  },
);

it("begins a conference with whoever began it on the stage, and ends one with all together", async () => {
  rooms = await startRooms();
  const { host, ana, bo } = await rooms.meet();
  await host.ask("makeCoHost", { peerId: ana.id });
  await ana.ask("switchEventManage", "conference");
  const stage = async () => (await bo.join()).groups?.find(({ isPanelGroup }) => isPanelGroup)?.peers.toSorted();
  // Ana began it as a co-host, and the host stands there too. Bo, who is neither, is left off the
  // stage.
  expect(await stage()).toEqual([ana.id, host.id]);
  await ana.ask("switchEventManage", "normal");
  expect(await look(bo)).toMatchObject({ groups: [[ana.id, bo.id, host.id]] });
});

it.each<Partial<EventRecord>>([{ isStudioMode: true }, { isWatchPartyMode: true, linkType: "cricket-studio" }])(
  "brings a stream back after a break: %o",
  async (event) => {
    rooms = await startRooms({ ...event, broadcasterEmailId: "hanna@vimo.test" });
    const { host, ana } = await rooms.meet();
    const before = await look(ana);
    await host.ask("switchEventManage", "trivia");
    // Refused even though the room is in a break: an event with a stream can't turn into just any
    // kind.
    expect((await host.send("switchEventManage", "gaming")).errorCode).toBe("NOT_AVAILABLE");
    // The kind to return to is read from the room, as the two rows of the table may differ in it.
    await host.ask("switchEventManage", before.eventMode ?? "normal");
    expect(await look(ana)).toMatchObject({ groups: before.groups, eventMode: before.eventMode });
  },
);

it("lets hosts direct their own studio before they have proved their address, and nobody else", async () => {
  const broadcasterEmailId = "new@vimo.test";
  // The event belongs to the newcomer by user and by address, which is what lets them direct while
  // the address is unproved.
  rooms = await startRooms({ isStudioMode: true, broadcasterEmailId, userId: 3, hostEmail: broadcasterEmailId });
  const host = rooms.person("new00000", { token: newcomerToken });
  const directs = { me: { isCricketStudioBroadcaster: true } };
  expect(await host.join()).toMatchObject(directs);
  rooms.save({ eventName: "The Friday show" });
  expect(await host.join()).toMatchObject(directs);
  // The event now belongs to somebody else, while nothing here takes the newcomer's address off
  // the broadcaster's field. An unproved address alone must not let anyone direct.
  rooms.save({ userId: 1, hostEmail: "hanna@vimo.test" });
  expect(await rooms.person("new11111", { token: newcomerToken }).join()).not.toMatchObject(directs);
});

it("brings an actor onto the stage who watched until they had proved their address", async () => {
  rooms = await startRooms({ isStudioMode: true, actorEmaillist: "new@vimo.test" });
  const { ana } = await rooms.meet();
  const actor = rooms.person("actor000", { token: newcomerToken });
  const groupOf = async () => (await actor.join()).groups?.find(({ peers }) => peers.includes(actor.id));
  // Until the address is proved, the actor is among the audience, in Ana's group.
  expect((await groupOf())?.peers).toContain(ana.id);
  rooms.verifyNewcomer();
  // Proving the address ends the connection, and the join after it places the actor anew. Joining
  // before the loss could still be answered by the old state.
  await actor.losesConnection();
  expect(await groupOf()).toMatchObject({ isPanelGroup: true, peers: [actor.id] });
});

it("takes from a studio's cast whom its host takes off the list", async () => {
  rooms = await startRooms({ isStudioMode: true, broadcasterEmailId: "guest@vimo.test" });
  const { host, ana } = await rooms.meet();
  const guest = rooms.person("guest000", { token: guestToken });
  expect(await guest.join()).toMatchObject({ me: { isCricketStudioBroadcaster: true } });
  // The guest's first arrival was told to Ana as well. Without this, the newPeer awaited below
  // could be that one.
  ana.forget();
  rooms.save({ broadcasterEmailId: "hanna@vimo.test" });
  const { me, groups } = await guest.isLetIn();
  expect(me).toMatchObject({ isCricketStudioBroadcaster: false });
  expect(groups?.some(({ isPanelGroup }) => isPanelGroup)).toBe(false);
  expect(await ana.hears("newPeer")).toMatchObject({ id: guest.id });
  // A second page of the same guest finds out that the list counts at each join, not only for who
  // was inside when it changed.
  expect(await rooms.person("guest111", { token: guestToken }).join()).toMatchObject({
    me: { isCricketStudioBroadcaster: false },
  });
  await host.losesConnection();
  expect(await host.join()).toMatchObject({ me: { isCricketStudioBroadcaster: true } });
});
