/*
 * Runs a real room server per test and plays people against it, checking who stands in which
 * group, who gets past a locked lobby, and who is told of what. Each test fills the shared
 * `rooms`, lets people join one after another, sends requests as their pages would, then compares
 * answers, notices heard and group lists. Short `grace`, `groupNotice` and `groupChanges` times
 * make delayed steps come quickly, and whatever comes after a delay is polled for instead of read
 * once. The order of joining and moving matters, because expected lists name groups and members in
 * order.
 */
import { setTimeout } from "node:timers/promises";
import { isDeepStrictEqual } from "node:util";
import { afterEach, describe, expect, it } from "vitest";
import { EventKind } from "../../protocol/enumerations.ts";
import { eventKinds } from "../../protocol/event-kinds.ts";
import { followGroups, type GroupNews } from "../../protocol/room/group-news.ts";
import type { GroupRecord } from "../../protocol/room/group-record.ts";
import { mayBeApart } from "../../protocol/room/groups.ts";
import { SOCK_NOTIFICATION } from "../../protocol/room/room.ts";
import { guestToken, hostToken, type Notice, noticesIn, startRooms, type Person } from "./room-fixture.ts";

/**
 * Shared by all tests and assigned at the start of each one. A test that forgets to call
 * `startRooms` would work on rooms that the hook below has already closed.
 */
let rooms: Awaited<ReturnType<typeof startRooms>>;
afterEach(() => rooms.close());

/**
 * Lets people join strictly one after another, since the expected lists depend on who came first.
 * Ids are filled up to eight characters, so "ana" becomes "ana00000" and "bo" becomes "bo000000".
 * The id "host" alone gets the host's token.
 */
async function enter(...ids: string[]) {
  const people: Person[] = [];
  for (const id of ids) {
    const person = rooms.person(id.padEnd(8, "0"), id === "host" ? { token: hostToken } : {});
    await person.join();
    people.push(person);
  }
  // The cast spares callers checks for undefined when they destructure. It promises four people
  // even if fewer ids were given, so a test must take out no more than it has named.
  return people as [Person, Person, Person, Person];
}

/**
 * The order counts: in a meeting nobody may found a group before the host switches groups on, and
 * the owner has to stand in the group to lock it. Host and owner may be the same person.
 */
async function openLockedGroup(id: string, owner: Person, host: Person) {
  await host.ask("enableBreakoutRoom");
  await owner.ask("leaveAndCreateGroup", { myGid: "anything", newGid: id });
  await owner.ask("setGroupLockStatus", { id, lockStatus: true });
}

/** The groups as this person sees them, each as its members' first names. */
async function groupsSeenBy(person: Person) {
  // Asks the server anew on each call, so the result is what this person may see at that moment,
  // and two people can get different lists from the same room.
  const groups = (await person.ask("getAllGroups")).data as GroupRecord[];
  // Takes off the zeros that `enter` has added, so "ana00000" reads "ana" again. Members are
  // joined in the order the server lists them, so a test also fixes that order.
  return groups.map(({ peers }) => peers.map((id) => id.replace(/0+$/, "")).join(" "));
}

describe("places in a meeting", () => {
  it("brings everyone together until the host switches groups on, and again after", async () => {
    // The merge has to stay pending until the COOLDOWN check further down has had its answer,
    // hence a longer notice than in other tests.
    rooms = await startRooms({}, { groupNotice: 300 });
    const [host, ana, bo] = await enter("host", "ana", "bo");
    expect(await groupsSeenBy(host)).toEqual(["host ana bo"]);
    expect(await ana.send("leaveAndCreateGroup", { myGid: "anything", newGid: "anagroup" })).toMatchObject({
      errorCode: "GROUPS_OFF",
    });

    await host.ask("enableBreakoutRoom");
    await ana.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "anagroup" });
    expect(await bo.ask("changeGroup", { myGid: "anything", newGid: "anagroup" })).toMatchObject({
      data: [{ name: "Group 1" }, { name: "Group 2", peers: ["ana00000", "bo000000"] }],
    });

    // Ana has already heard `breakoutRoomStatusChanged` with true when groups were switched on.
    // Without forgetting it, the check for false below could meet that older notice.
    ana.forget();
    // There are two groups and this is no conference, so a merge is scheduled and the reply says
    // so. While it is pending, switching groups on again is refused.
    expect(await host.ask("disableBreakoutRoom")).toMatchObject({ startCooldown: true });
    expect(await host.send("enableBreakoutRoom")).toMatchObject({ errorCode: "COOLDOWN" });
    expect(await ana.hears("breakoutRoomStatusChanged")).toEqual({ status: false });
    // The groups stay apart until the notice has run out, so the joint group can't be expected at
    // once.
    await expect.poll(() => groupsSeenBy(ana)).toEqual(["host ana bo"]);
  });

  it("brings everybody together also when the back end is started again before", async () => {
    // In a watch party people may part without the host switching groups on first. The notice is
    // long enough for the restart to fall before the merge.
    rooms = await startRooms({ isWatchPartyMode: true }, { groupNotice: 500 });
    const [host, ana, bo] = await enter("host", "ana", "bo");
    await ana.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "anagroup" });
    expect(await host.ask("disableBreakoutRoom")).toMatchObject({ startCooldown: true });
    // Waiting for the reconnections begins together with the restart, so that none is missed. The
    // pending merge survives because `GroupSwitches` keeps the step with the host's id and
    // schedules it again on restoring, with the full notice.
    await Promise.all([rooms.restart(), ...[host, ana, bo].map((one) => one.reconnects())]);
    for (const one of [host, ana, bo]) await one.join();
    await expect.poll(() => groupsSeenBy(ana)).toEqual(["host bo ana"]);
  });

  it("leaves no group locked where there are none, so that who comes later finds the others", async () => {
    rooms = await startRooms();
    const [host] = await enter("host");
    const [mine] = (await host.ask("getAllGroups")).data as GroupRecord[];
    const lock = { id: mine?.id ?? "", lockStatus: true };
    // With groups off no lock can be set, so the lock tested here has to be made between switching
    // on and switching off.
    expect(await host.send("setGroupLockStatus", lock)).toMatchObject({ errorCode: "GROUPS_OFF" });
    await host.ask("enableBreakoutRoom");
    await host.ask("setGroupLockStatus", lock);
    // With one group there is nobody to merge, so `#disable` takes its other branch and unlocks
    // right away. If the lock stayed, ana would not land beside the host below.
    await host.ask("disableBreakoutRoom");
    await enter("ana");
    expect(await groupsSeenBy(host)).toEqual(["host ana"]);
  });

  it("locks no group again whose people come back after the end of locks", async () => {
    rooms = await startRooms({}, { grace: 50 });
    const [host, ana] = await enter("host", "ana");
    await openLockedGroup("anagroup", ana, host);
    ana.socket.disconnect();
    // Ana must count as gone, which takes the short grace period, before locks are ended.
    // Otherwise this would test a group that is still there.
    await host.hears("peerClosed");
    await host.ask("updateLockUnlockGroupFeatureStatus", false);
    ana.socket.connect();
    await ana.reconnects();
    await ana.join();
    const groups = (await host.ask("getAllGroups")).data as GroupRecord[];
    // Each pair says whether it is ana's group and whether it is locked. Her group comes back
    // under its old id, but without the lock it had when she left.
    expect(groups.map(({ id, lockStatus }) => [id === "anagroup", lockStatus])).toEqual([
      [false, false],
      [true, false],
    ]);
  });

  it("opens a locked group only to who was let in", async () => {
    rooms = await startRooms({}, { groupNotice: 50 });
    const [host, ana, bo] = await enter("host", "ana", "bo");
    await openLockedGroup("anagroup", ana, host);
    const move = { myGid: "anything", newGid: "anagroup" };
    expect(await bo.send("changeGroup", move)).toMatchObject({ errorCode: "GROUP_LOCKED" });
    // Bo stands outside the group, so he can't open its lock himself either.
    expect(await bo.send("setGroupLockStatus", { id: "anagroup", lockStatus: false })).toMatchObject({
      errorCode: "NOT_ALLOWED",
    });

    await bo.ask("requestToJoinGroup", { notificationID: "n1", destGroupId: "anagroup" });
    const question = await ana.hears("newrequestToJoinGroup");
    expect(question).toMatchObject({ notificationID: "n1", srcPeerId: "bo000000", srcPeerName: "Person bo000000" });
    // The changed name shows that an answer is matched without regard to the name it carries:
    // ana's acceptance below still works.
    const answer = { ...question, srcPeerName: "Somebody" };
    expect(await bo.send("acceptGroupJoinRequest", answer)).toMatchObject({ errorCode: "NOT_ALLOWED" });
    // Bo's refused attempt to answer his own question must not use it up, so it is still open for
    // ana.
    expect(await ana.ask("getNotificationStatus", { notificationID: "n1" })).toMatchObject({ data: true });
    await ana.ask("acceptGroupJoinRequest", answer);
    await ana.ask("acceptGroupJoinRequest", answer); // the answer was lost
    expect(await bo.hears("simpleGroupNotification")).toMatchObject({ notificationID: "n1", destGroupId: "anagroup" });
    expect(await groupsSeenBy(bo)).toEqual(["host", "ana bo"]);

    // One group is locked, so a cooldown starts. Had none been locked, the reply would say false
    // and nobody would be told of an unlocking.
    expect(await host.ask("updateLockUnlockGroupFeatureStatus", false)).toMatchObject({ startCooldown: true });
    // The wording is a fixed text in the switch, so it doesn't change with the `groupNotice` of 50
    // that this room was started with.
    expect(await bo.hears("groupLockFeatureDisabled")).toEqual({
      message: "Every group will be unlocked in 10 Seconds.",
    });
    const locks = async () => ((await bo.ask("getAllGroups")).data as GroupRecord[]).map((group) => group.lockStatus);
    await expect.poll(locks).toEqual([false, false]);
  });

  it("lets a host through a lock at once", async () => {
    rooms = await startRooms();
    const [host, ana] = await enter("host", "ana");
    await openLockedGroup("anagroup", ana, host);
    // A host's question is accepted in the same step, without an answer from ana, and the host
    // hears the notice that an accepted guest would get.
    await host.ask("requestToJoinGroup", { notificationID: "n1", destGroupId: "anagroup" });
    const message = "Your request to join Group 2 was accepted.";
    expect(await host.hears("simpleGroupNotification")).toMatchObject({ notificationID: "n1", message });
    // The host was alone in the first group, so it disappears with the move and one group is left.
    expect(await groupsSeenBy(ana)).toEqual(["ana host"]);
  });

  it("lets an invited person into the group where the inviter is", async () => {
    rooms = await startRooms();
    const [host, ana, bo] = await enter("host", "ana", "bo");
    await openLockedGroup("anagroup", ana, host);
    const invitation = { notificationID: "n2", destPeerId: "bo000000", destGroupId: "anagroup", destGroupName: "" };
    await ana.ask("joinGroupInvitation", invitation);
    const { notificationID, srcPeerId, srcPeerName } = await bo.hears("newJoinGroupInvitation");
    const acceptance = { notificationID, destGroupId: "anagroup", srcPeerId, srcPeerName };
    // Even a host can't accept an invitation that was meant for somebody else.
    expect(await host.send("acceptJoinGroupInvitation", acceptance)).toMatchObject({ errorCode: "NOT_ALLOWED" });
    await bo.ask("acceptJoinGroupInvitation", acceptance);
    // The same acceptance sent twice must succeed both times and leave bo in the group once, as a
    // page may repeat it when a reply gets lost.
    await bo.ask("acceptJoinGroupInvitation", acceptance);
    expect(await groupsSeenBy(bo)).toEqual(["host", "ana bo"]);

    await ana.ask("joinGroupInvitation", { ...invitation, notificationID: "n3", destPeerId: host.id });
    // While n3 is open, ana can't invite the same person again, even under a new id. The refused
    // n4 leaves no trace, so that id is usable further down.
    expect(await ana.send("joinGroupInvitation", { ...invitation, notificationID: "n4", destPeerId: host.id })).toEqual(
      expect.objectContaining({ errorCode: "ASKED_ALREADY" }),
    );
    // Going to another group settles the open invitation: n3 is withdrawn and the host's page is
    // told to remove it.
    await host.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "hostgrup" });
    expect(await host.hears("removeGroupNotification")).toEqual({ notificationID: "n3" });
    await ana.ask("joinGroupInvitation", { ...invitation, notificationID: "n4", destPeerId: host.id });
    // Drops the notice about n3, so that the next one heard has to be about n4.
    host.forget();
    await host.ask("leaveGroup", { id: "hostgrup" });
    expect(await host.hears("removeGroupNotification")).toEqual({ notificationID: "n4" });
  });
});

it.each(Object.values(EventKind).filter((kind) => kind !== EventKind.Tournament))(
  "gives a group of one's own in a %s as its kind allows",
  async (kind) => {
    // The kind's own flag switches the event to that kind. Groups stay off, so the result depends
    // on the kind alone.
    rooms = await startRooms({ [eventKinds[kind].flag]: true });
    const [host] = await enter("host", "ana");
    const { success } = await host.send("leaveAndCreateGroup", { myGid: "anything", newGid: "newgroup" });
    // The expected value comes from the rule in the shared protocol, not from a table here. A
    // change to that rule therefore has to be matched by the server, or this fails for the kinds
    // concerned.
    expect(success).toBe(mayBeApart({ mode: eventKinds[kind].room, isBreakoutRoomEnabled: false }));
  },
);

describe("a locked lobby", () => {
  it("keeps newcomers outside until a host lets them in", async () => {
    rooms = await startRooms({ lockLobby: true });
    const [host, ana, bo] = await enter("host", "ana", "bo");
    // People who wait are in no group, so the host's list shows the host alone although three have
    // joined.
    expect(await groupsSeenBy(host)).toEqual(["host"]);
    // Ana waits outside but still learns the group's id, so the refusals below come from her
    // waiting and not from a wrong id.
    const [group] = (await ana.ask("getAllGroups")).data as GroupRecord[];
    const id = group?.id ?? "";
    for (const [request, payload] of [
      ["joinGroup", { id }],
      ["createGroup", { id: "anagroup" }],
      ["changeGroup", { myGid: id, newGid: id }],
      ["requestToJoinGroup", { notificationID: "n3", destGroupId: id }],
      ["raiseHand", undefined],
      ["recordAccessRequest", undefined],
    ] as const)
      expect(await ana.send(request, payload)).toMatchObject({ errorCode: "WAITING" });
    // She can't let herself in with the request that hosts use for it, either.
    expect(await ana.send("addPeerToGroup", { gId: id, peerId: ana.id })).toMatchObject({ errorCode: "WAITING" });

    const present = async () => ((await host.ask("getAttendeeList")).data as object[]).length;
    expect(await present(), "who only waits isn't there").toBe(1);
    ana.forget();
    await host.ask("addPeerToGroup", { gId: id, peerId: ana.id });
    await ana.hears("groupsChanged");
    expect(await groupsSeenBy(ana)).toEqual(["host ana"]);
    expect(await present()).toBe(2);

    // In a meeting the server seats everybody in the same step, so the list below is read without
    // polling. A conference without groups takes another path, with a delayed step.
    await host.ask("updateLockLobbyStatus", false);
    expect(await bo.hears("updateLockLobbyStatus")).toBe(false);
    expect(await groupsSeenBy(bo)).toEqual(["host ana bo"]);
  });
});

it.each([
  ["a conference", { isConferenceMode: true }, false],
  ["a watch party", { isWatchPartyMode: true }, true],
])("lets a guest invite whoever stands on the stage of %s: %s", async (_, event, success) => {
  rooms = await startRooms(event);
  const [host, ana] = await enter("host", "ana");
  // In the watch party nobody is on a stage yet, so the host is put on one first. In the
  // conference the host stands there from the start.
  if (success) await host.ask("addPeerToGroup", { gId: "thestage", peerId: host.id, isPanelGroup: true });
  const groups = (await ana.ask("getAllGroups")).data as GroupRecord[];
  // Looks for the group that holds ana herself, since an invitation leads to the inviter's own
  // group and the stage may be listed as well.
  const mine = groups.find(({ peers }) => peers.includes(ana.id))?.id ?? "";
  const invitation = { notificationID: "invite01", destPeerId: host.id, destGroupId: mine, destGroupName: "" };
  expect(await ana.send("joinGroupInvitation", invitation)).toMatchObject({ success });
});

it("lets in who accepts a host's invitation outside the locked lobby, and tells them when it is withdrawn", async () => {
  rooms = await startRooms({ lockLobby: true });
  const [host, ana] = await enter("host", "ana");
  const [group] = (await host.ask("getAllGroups")).data as GroupRecord[];
  const invitation = { notificationID: "invite01", destGroupId: group?.id ?? "", destGroupName: "Group 1" };
  await host.ask("joinGroupInvitation", { ...invitation, destPeerId: ana.id });
  await host.ask("cancelJoinGroupInvitation", { ...invitation, destPeerId: ana.id });
  expect(await ana.hears("removeGroupNotification")).toEqual({ notificationID: "invite01" });
  // After the withdrawal the same notification id can be used for a new invitation.
  await host.ask("joinGroupInvitation", { ...invitation, destPeerId: ana.id });
  const from = { srcPeerId: host.id, srcPeerName: "Host" };
  await ana.ask("acceptJoinGroupInvitation", { ...invitation, ...from });
  expect(await groupsSeenBy(host)).toEqual(["host ana"]);
});

it("lets nobody past a lobby that was locked after their question, unless a host says yes", async () => {
  rooms = await startRooms({ isConferenceMode: true });
  const [host, ana, bo, cy] = await enter("host", "ana", "bo", "cy");
  await openLockedGroup("anagroup", ana, host);
  // Both step out of their groups, so that they are outside when the lobby gets locked. Inside,
  // the lock wouldn't concern them.
  for (const person of [bo, cy]) await person.ask("leaveGroup", { id: "anything" });
  const question = { destGroupId: "anagroup", destGroupName: "Group 2", srcPeerName: "" };
  await ana.ask("joinGroupInvitation", { ...question, notificationID: "invite01", destPeerId: bo.id });
  await cy.ask("requestToJoinGroup", { ...question, notificationID: "request1" });

  await host.ask("updateLockLobbyStatus", true);
  const yes = { ...question, notificationID: "invite01", srcPeerId: ana.id };
  // The invitation was fine when ana sent it, but she is a guest, and with the lobby locked a
  // guest's word no longer lets anybody in.
  expect(await bo.send("acceptJoinGroupInvitation", yes)).toMatchObject({ errorCode: "NOT_ALLOWED" });
  const toCy = { ...question, notificationID: "request1", srcPeerId: cy.id };
  expect(await ana.send("acceptGroupJoinRequest", toCy)).toMatchObject({ errorCode: "NOT_ALLOWED" });

  await host.ask("makeCoHost", { peerId: ana.id });
  // The very answer that was refused before now works, because ana has become a co-host. The
  // question has outlived the refusal.
  await ana.ask("acceptGroupJoinRequest", toCy);
  const [mine] = (await host.ask("getAllGroups")).data as GroupRecord[];
  // Cy is named too, although he is already inside with ana. He must stay where he is, while bo,
  // who still waits, joins the host.
  await host.ask("addPeersToGroup", { gId: mine?.id ?? "", peerIds: [bo.id, cy.id] });
  expect(await groupsSeenBy(host), "whom a co-host has let in stays there").toEqual(["host bo", "ana cy"]);
});

it("withdraws the question of who loses the line or goes elsewhere, so that they can ask again", async () => {
  rooms = await startRooms();
  const [host, ana] = await enter("host", "ana");
  await openLockedGroup("hostgrup", host, host);
  await ana.ask("requestToJoinGroup", { notificationID: "asked001", destGroupId: "hostgrup" });
  await ana.losesConnection();
  expect(await host.hears("removeGroupNotification")).toEqual({ notificationID: "asked001" });
  await ana.join();
  await ana.ask("requestToJoinGroup", { notificationID: "asked002", destGroupId: "hostgrup" });
  host.forget();
  await ana.ask("leaveAndCreateGroup", { myGid: "any00000", newGid: "anagroup" });
  expect(await host.hears("removeGroupNotification")).toEqual({ notificationID: "asked002" });
  // Passes if it isn't refused: with asked002 withdrawn by ana's move, she has no open question
  // left that would block a new one.
  await ana.ask("requestToJoinGroup", { notificationID: "asked003", destGroupId: "hostgrup" });
});

it("asks who had lost the line, or loads the page anew, what waits for their answer", async () => {
  rooms = await startRooms();
  const [host, ana, bo] = await enter("host", "ana", "bo");
  await openLockedGroup("hostgrup", host, host);
  const invitation = { notificationID: "invite01", destGroupId: "anygroup", destGroupName: "" };
  // The defaults cover an empty list for the type checker. Bo invites to the group he stands in,
  // which the host has left for "hostgrup".
  const [{ id: destGroupId = "" } = {}] = (await bo.ask("getAllGroups")).data as GroupRecord[];
  await bo.ask("joinGroupInvitation", { ...invitation, destGroupId, destPeerId: host.id });
  await host.losesConnection();
  // Asked while the host is away. An asker who loses the line has the question withdrawn, but a
  // question to somebody absent waits for their return.
  await ana.ask("requestToJoinGroup", { notificationID: "asked001", destGroupId: "hostgrup" });
  // What is heard from here on must have been sent again after the host's return, both the
  // invitation from before the loss and the question from during it.
  host.forget();
  await host.join();
  expect(await host.hears("newrequestToJoinGroup")).toMatchObject({ notificationID: "asked001", srcPeerId: ana.id });
  expect(await host.hears("newJoinGroupInvitation")).toMatchObject({ notificationID: "invite01", srcPeerId: bo.id });
  expect(await ana.heard("newrequestToJoinGroup")).toEqual([]);

  host.socket.disconnect();
  // Waits until the others have been told that the host is gone, so that joining again counts as a
  // fresh arrival, like a reloaded page.
  await ana.hears("peerClosed");
  host.forget();
  host.socket.connect();
  await host.join();
  expect(await host.heard("newrequestToJoinGroup"), "after a reload").toHaveLength(1);
});

it("lets people in from the lobby each into a group of their own, with names that nobody has", async () => {
  rooms = await startRooms({ lockLobby: true });
  const [host, ana, bo, cy] = await enter("host", "ana", "bo", "cy");
  await host.ask("enableBreakoutRoom");
  // Ana is named twice on purpose: she must still get one group, not two.
  const peerIds = [ana.id, bo.id, ana.id, cy.id];
  const groups = (await host.ask("addPeersToGroup", { gId: null, peerIds })).data as GroupRecord[];
  // Without a group id each person gets a group of their own, which makes four with the host's.
  // Sorting makes the check independent of the order in which they were founded.
  expect(groups.map(({ peers }) => peers).sort()).toEqual([[ana.id], [bo.id], [cy.id], [host.id]]);
  expect(new Set(groups.map(({ name }) => name)).size).toBe(4);
});

/**
 * Reads whom the server names to this person by joining again, and the person isn't in the list.
 * Joining also uses up `wasLetIn`, so don't call this before a test that checks it.
 */
const knownTo = async (person: Person) => ((await person.join()).peers ?? []).map(({ id }) => id);

it("tells who waits outside of hosts alone, and of the room when they are let in", async () => {
  rooms = await startRooms({ lockLobby: true }, { grace: 50 });
  const [host, ana, bo, cy] = await enter("host", "ana", "bo", "cy");
  const [group] = (await host.ask("getAllGroups")).data as GroupRecord[];
  const gId = group?.id ?? "";
  await host.ask("changeGroupName", { id: gId, name: "Whom we let go" });
  await host.ask("addPeerToGroup", { gId, peerId: ana.id });
  // For those who still wait, somebody who is let in looks the same as somebody who leaves.
  expect(await bo.hears("peerClosed"), "ana is in the lobby no more").toEqual({ peerId: ana.id });
  expect(await ana.heard("newPeer"), "she knew all who wait").toMatchObject([{ id: bo.id }, { id: cy.id }]);
  expect(await knownTo(bo)).toEqual([host.id, cy.id]);

  await host.ask("enableRecording");
  // The number of recordings is among the things that people who wait may know.
  expect(await cy.join()).toMatchObject({ totalRecordCount: 1 });
  for (const person of [bo, cy]) person.forget();
  await ana.ask("raiseHand");
  await ana.ask("voiceActivity", { peerID: ana.id, audioVolume: 3 });
  // Once the host has heard it, the notice has gone out, so bo's silence below isn't just a matter
  // of being too early.
  await host.hears("newVoiceActivity");
  // Groups are off in this meeting, so the request may be refused. What counts is that nothing of
  // it reaches the lobby, hence the ignored failure.
  await ana.ask("leaveAndCreateGroup", { myGid: gId, newGid: "anagroup" }).catch(() => {});
  // Neither ana's id nor the group's name may show. The name was changed above to a phrase that
  // can be searched for.
  expect(JSON.stringify((await bo.ask("getAllGroups")).data)).not.toMatch(/ana|let go/);
  expect(JSON.stringify(bo.told)).not.toContain("ana");

  await host.ask("addPeerToGroup", { gId, peerId: bo.id });
  await bo.hears("letIn");
  const { peers, wasLetIn } = await bo.join();
  expect(peers).toContainEqual(expect.objectContaining({ id: ana.id, isRaiseHand: true }));
  // The first join after being let in says so and the next one doesn't, so a page can greet once.
  expect([wasLetIn, (await bo.join()).wasLetIn], "they are told once").toEqual([true, false]);
  expect(await groupsSeenBy(bo)).toEqual(["host ana bo"]);
  for (const person of [bo, cy]) person.forget();
  ana.socket.disconnect();
  expect(await bo.hears("peerClosed")).toEqual({ peerId: ana.id });
  expect(await cy.heard("peerClosed")).toEqual([]);

  await bo.ask("leaveGroup", { id: gId });
  // Leaving the last group while the lobby is locked puts bo outside again, and cy, who waits
  // there, sees him arrive.
  expect(await cy.hears("newPeer"), "back among those who wait").toMatchObject({ id: bo.id });
  host.forget();
  cy.socket.disconnect();
  await host.hears("peerClosed");
  const text = { id: "message1", type: "text", text: "While cy is away", fileContentType: "" };
  await host.ask("sendEveryOneMessage", { message: text });
  cy.socket.connect();
  await cy.reconnects();
  // Somebody who waits gets no chat from the room, not even as a message missed while away.
  expect((await cy.join()).chatMessages).toEqual([]);

  await host.ask("updateLockLobbyStatus", false);
  expect(await knownTo(cy)).toEqual([host.id, bo.id]);
  // Being let in doesn't open the past: the message was sent while cy was outside, so it stays
  // withheld.
  expect((await cy.join()).chatMessages, "it was for those inside").toEqual([]);
});

it("keeps in the lobby whose phone sleeps there, and lets them in meanwhile", async () => {
  rooms = await startRooms({ lockLobby: true }, { grace: 50 });
  const [host, ana, bo] = await enter("host", "ana", "bo");
  for (const { socket } of [ana, bo]) {
    // Keeps the client from coming back by itself, and the next line cuts the transport under it,
    // as a sleeping phone would. The test later connects ana by hand.
    socket.io.reconnection(false);
    socket.io.engine.close();
  }
  // Well past the grace of 50, after which people inside would be given up as gone.
  await setTimeout(200);
  expect(await knownTo(host)).toEqual([ana.id, bo.id]);
  const [group] = (await host.ask("getAllGroups")).data as GroupRecord[];
  await host.ask("addPeerToGroup", { gId: group?.id ?? "", peerId: ana.id });
  // Absence is overlooked in the lobby but not inside, so letting her in while she is away makes
  // her count as lost right then.
  expect(await host.hears("peerClosed"), "from then on she counts as lost").toEqual({ peerId: ana.id });
  expect((await host.ask("getAttendeeList")).data, "she hasn't been there yet").toHaveLength(1);
  ana.socket.connect();
  await ana.reconnects();
  expect(await ana.join()).toMatchObject({ wasLetIn: true });
  expect(await groupsSeenBy(host)).toEqual(["host ana"]);
});

it("shows who waits in a lobby that is for hosts' eyes to hosts alone", async () => {
  rooms = await startRooms({ lockLobby: true, visibleLobby: false }, { grace: 50 });
  const [host, ana, bo, cy] = await enter("host", "ana", "bo", "cy");
  expect(await knownTo(host)).toEqual([ana.id, bo.id, cy.id]);
  expect(await knownTo(bo)).toEqual([host.id]);
  // Bo and cy came after her, yet she heard of neither, unlike in a visible lobby.
  expect(await ana.heard("newPeer")).toEqual([]);

  const [group] = (await host.ask("getAllGroups")).data as GroupRecord[];
  const gId = group?.id ?? "";
  // The id in the middle belongs to nobody. It must not keep bo, who comes after it, from being
  // let in.
  await host.ask("addPeersToGroup", { gId, peerIds: [ana.id, "gone0000", bo.id] });
  for (const person of [ana, bo]) await person.hears("letIn");
  expect(await knownTo(ana)).toEqual([host.id, bo.id]);
  expect(await knownTo(bo)).toEqual([host.id, ana.id]);
  await ana.ask("leaveGroup", { id: gId });
  // Ana is still connected, but she waits again, and guests inside don't see who waits. For bo she
  // is therefore gone.
  expect(await bo.hears("peerClosed")).toEqual({ peerId: ana.id });
  await host.ask("addPeerToGroup", { gId, peerId: ana.id });
  bo.forget();
  ana.socket.disconnect();
  expect(await bo.hears("peerClosed"), "who leaves is gone for all inside").toEqual({ peerId: ana.id });
  expect(await cy.heard("peerClosed")).toEqual([]);
});

describe("the stage", () => {
  it("belongs to hosts and presenters", async () => {
    rooms = await startRooms({ isWebinarMode: true });
    const [host, ana, bo] = await enter("host", "ana", "bo");
    expect(await groupsSeenBy(host)).toEqual(["host", "ana bo"]);
    // Relies on the stage being listed before the audience.
    const [stage, audience] = (await ana.ask("getAllGroups")).data as GroupRecord[];
    expect(stage).toMatchObject({ name: "Stage", isPanelGroup: true });
    expect(await ana.send("joinGroup", { id: stage?.id })).toMatchObject({ errorCode: "NOT_ALLOWED" });

    await host.ask("makePresenter", { peerId: ana.id });
    expect(await ana.hears("setPresentertStatus")).toEqual({ status: true });
    expect(await groupsSeenBy(bo)).toEqual(["host ana", "bo"]);
    await host.ask("removePresenter", { peerId: ana.id });
    // Ana returns to the audience as its newest member, so she now comes after bo.
    expect(await groupsSeenBy(host)).toEqual(["host", "bo ana"]);
    expect(audience?.isPanelGroup).toBe(false);
  });

  it("has a hall where all who waited sit, also when the page of who unlocked the lobby is lost", async () => {
    rooms = await startRooms({ isConferenceMode: true, lockLobby: true }, { groupNotice: 50 });
    const [host] = await enter("host", "ana", "bo");
    expect(await groupsSeenBy(host)).toEqual(["host"]);
    // With groups off in a conference, the server leaves the seating to the host's page and
    // schedules its own `place` step as a fallback. This test sends no seating request, so that
    // step has to do it.
    await host.ask("updateLockLobbyStatus", false);
    // Joins the groups into one text, as it matters here that all are seated and not how they are
    // divided between stage and hall.
    await expect.poll(async () => (await groupsSeenBy(host)).join(" ")).toBe("host ana bo");
  });

  it("is there again for who was alone on it and lost the connection", async () => {
    rooms = await startRooms({ isConferenceMode: true }, { grace: 50 });
    const [host, ana] = await enter("host", "ana");
    const [stage] = (await host.ask("getAllGroups")).data as GroupRecord[];
    await host.ask("addPeerToGroup", { gId: stage?.id ?? "", peerId: ana.id });
    // The host moves to the hall, which leaves ana alone on the stage. When she is gone too, the
    // stage has nobody to hold it.
    await host.ask("leaveAndCreateGroup", { myGid: stage?.id ?? "", newGid: "hall0000" });
    ana.socket.disconnect();
    await host.hears("peerClosed");
    ana.socket.connect();
    await ana.reconnects();
    await ana.join();
    // Ana gets a stage again and not a plain group, and it now comes after the host's group.
    expect((await host.ask("getAllGroups")).data).toMatchObject([
      { isPanelGroup: false, peers: [host.id] },
      { isPanelGroup: true, peers: [ana.id] },
    ]);
  });
});

it("brings a studio's actors onto its stage, past the lobby, and lets its audience part", async () => {
  rooms = await startRooms({ isStudioMode: true, lockLobby: true, actorEmaillist: "guest@vimo.test" });
  const [host] = await enter("host", "bo");
  // This guest is on the event's list of actors, so they land on the stage although the lobby is
  // locked, while bo has to wait.
  await rooms.person("actor000", { token: guestToken }).join();
  expect(await groupsSeenBy(host)).toEqual(["host", "actor"]);
  expect((await host.ask("getAllGroups")).data).toMatchObject([{ isPanelGroup: false }, { isPanelGroup: true }]);
  await host.ask("updateLockLobbyStatus", false);
  await host.ask("leaveAndCreateGroup", { myGid: "any00000", newGid: "group000" });
  // Unlocking has seated bo beside the host, who then leaves him for a new group at the end of the
  // list.
  expect(await groupsSeenBy(host)).toEqual(["bo", "actor", "host"]);
});

it("takes a studio's people off the air when whoever makes its programme is lost, also at a restart", async () => {
  rooms = await startRooms({ isStudioMode: true, broadcasterEmailId: "guest@vimo.test" });
  const [host] = await enter("host");
  const broadcaster = rooms.person("maker000", { token: guestToken });
  await broadcaster.join();
  await broadcaster.ask("setOnAir", { peerIds: [host.id] });
  // Joining again serves as a way to read the current state, here who is on the air.
  expect(await host.join()).toMatchObject({ onAir: [host.id] });
  await broadcaster.losesConnection();
  expect(await host.join()).toMatchObject({ onAir: [] });
  await broadcaster.join();
  await broadcaster.ask("setOnAir", { peerIds: [host.id] });
  // The host was put on the air just before, so an empty list afterwards shows that this state
  // isn't carried over a restart.
  await Promise.all([rooms.restart(), host.reconnects()]);
  expect(await host.join()).toMatchObject({ onAir: [] });
});

it("brings news of groups to everybody, whenever they came, until all know the same", async () => {
  // News is held back for a moment after each telling, so many of the moves below get bundled.
  // That is the case in which a page's list could drift from the server's.
  rooms = await startRooms({}, { groupChanges: 20 });
  const [host, ...others] = await enter("host", "ana", "bo", "cy");
  await host.ask("enableBreakoutRoom");
  const lists = new Map<Person, GroupRecord[]>();
  /** Follows the groups as a page does. */
  const follows = async (person: Person) => {
    // Listening starts before the join, so no news is lost between the list in the reply and the
    // first notice after it.
    person.socket.on(SOCK_NOTIFICATION, (notice: Notice) => {
      for (const { type, data } of noticesIn(notice))
        if (type === "groupsChanged") lists.set(person, followGroups(lists.get(person) ?? [], data as GroupNews));
    });
    lists.set(person, (await person.join()).groups ?? []);
  };
  for (const person of [host, ...others]) await follows(person);
  const ids = ["group001", "group002", "group003"];
  for (let step = 0; step < 60; step++) {
    // Ana, bo and cy take turns. The index stays between 0 and 2, so the host never moves here and
    // merely satisfies the type.
    const mover = others[step % 3] ?? host;
    // Steps 0 to 4 give the indexes 0, 2, 4, 1 and 3. The last group id stands at index 2, so 3
    // and 4 fall back to "group004". With three movers and five targets the pattern repeats after
    // 15 steps.
    const newGid = ids[(step * 7) % 5] ?? "group004";
    // Groups come and go as people move, so it has to be looked up each time whether the target is
    // to be joined or founded.
    const isThere = ((await host.ask("getAllGroups")).data as GroupRecord[]).some(({ id }) => id === newGid);
    await mover.ask(isThere ? "changeGroup" : "leaveAndCreateGroup", { myGid: "any00000", newGid });
    // At steps 5, 15 and so on up to 55 somebody new joins, "late0005" first. These six start from
    // a list taken in the middle of the changes and must end up with the same groups.
    if (step % 10 === 5) await follows(rooms.person(`late${String(step).padStart(4, "0")}`));
  }
  const { data } = await host.ask("getAllGroups");
  // The last news may still be held back, hence the polling. The comparison is strict on order as
  // well, for all ten lists that were built from news.
  await expect.poll(() => [...lists.values()].every((list) => isDeepStrictEqual(list, data))).toBe(true);
});
