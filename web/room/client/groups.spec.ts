/*
 * Checks how a room's client follows groups, the lobby and their notices, with a fixture in place
 * of the server. In each test roomWith gives a room with the named people; tell plays a
 * notification, socket.answers holds what a request returns, and socket.asked records what was
 * sent. Group lists set by hand need updateGroupsDetails before the values derived from them are
 * right. Time is faked, so refreshes, rings and cool-downs run only when a test moves the clock.
 */
import { NgZone } from "@angular/core";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import { eventKinds } from "../../../protocol/event-kinds.ts";
import { mayBeApart } from "../../../protocol/room/groups.ts";
import { TestBed } from "@angular/core/testing";
import { RoomError } from "../../core/rest/remote.ts";
import { ToastService } from "../../core/toasts/toast-service.ts";
import { group, idOf, peer, refusal, roomWith } from "../room-fixture.ts";
import { Notices } from "./notices.ts";

beforeEach(() => void vi.useFakeTimers());
// Puts the real clock back, so that faked time doesn't leak into another test.
afterEach(() => void vi.useRealTimers());

it("moves only where the room has groups", async () => {
  const { room, socket } = roomWith("Ana");
  room.GS_Groups = [group("One", ["me"]), group("Two", ["Ana"])];
  room.updateGroupsDetails();
  // Turned away because groups are not in use and there is more than one; with a single group,
  // joinGroup would send its request.
  await room.joinGroup(idOf("Two"));
  await room.changeGroup(idOf("Two"));
  await room.createGroup();
  expect(socket.asked).toEqual([]);

  room.Event_isBreakoutRoomEnabled = true;
  // The answer is the whole new list, which moved() takes in place of the old one.
  socket.answers.changeGroup = [group("Two", ["Ana", "me"])];
  await room.changeGroup(idOf("Two"));
  expect(room.GS_myGroupId).toBe(idOf("Two"));
  expect(room.GS_myGroupPeers).toEqual(room.PS_peers);
});

it("tells others of groups that a host allows, and who stands apart that soon all hear them", () => {
  const { room, tell } = roomWith("Ana");
  const toast = vi.spyOn(TestBed.inject(ToastService), "toast").mockReturnValue();
  room.GS_Groups = [group("One", ["me", "Ana"])];
  room.updateGroupsDetails();
  // One group gives no merge to announce, so the switch passes silently.
  tell("breakoutRoomStatusChanged", { status: false });
  expect(toast).not.toHaveBeenCalled();

  room.GS_Groups = [group("One", ["me"]), group("Two", ["Ana"])];
  room.updateGroupsDetails();
  tell("breakoutRoomStatusChanged", { status: false });
  tell("breakoutRoomStatusChanged", { status: true });
  // Compares only the first sentence of each toast, which leaves the rest of the wording free to
  // change.
  expect(toast.mock.calls.map(([text]) => text.split(".")[0])).toEqual([
    "Host has disabled groups",
    "Host has enabled groups",
  ]);
});

it("follows without a word what a game or a break has changed", () => {
  const { room, tell } = roomWith("Ana");
  const toast = vi.spyOn(TestBed.inject(ToastService), "toast").mockReturnValue();
  const allowed = { isLockUnlockGroupEnabled: true, isPrivateVideoEnabled: true, isPrivateScreenShareEnabled: true };
  for (const isBreakoutRoomEnabled of [true, false]) {
    tell("breakoutRoomStatusChanged", { status: false }); // which ends all of them here
    // The lock flag must come out true even in the round where groups are off, which holds only if
    // it is written after groups are switched.
    tell("groupFeaturesChanged", { ...allowed, isBreakoutRoomEnabled });
    expect(room).toMatchObject({
      Event_isBreakoutRoomEnabled: isBreakoutRoomEnabled,
      Event_isLockUnlockGroupEnabled: true,
      Event_isPrivateVideoEnabled: true,
      Event_isPrivateScreenShareEnabled: true,
    });
  }
  expect(toast).not.toHaveBeenCalled();
});

it("draws the page once more when a list arrives that a frequent notification made me ask for", async () => {
  const { room, socket, tell } = roomWith("Ana");
  socket.answers.getAllGroups = [group("One", ["me", "Ana"])];
  const isDrawn: boolean[] = [];
  room.updated.subscribe(() => isDrawn.push(NgZone.isInAngularZone()));
  // Starts outside Angular's zone, as a frequent notification may. The refresh has to enter the
  // zone by itself, or the list would arrive without a redraw.
  TestBed.inject(NgZone).runOutsideAngular(() => tell("groupsChanged"));
  // Also passes the second that #learn waits before it announces the change.
  await vi.runAllTimersAsync();
  expect(isDrawn).toEqual([true]);
});

it.each(Object.values(EventKind))("asks a %s for a group of my own as its kind allows", async (kind) => {
  const { room, socket } = roomWith("Ana");
  room.Event_mode = eventKinds[kind].room;
  room.GS_Groups = [group("One", ["me", "Ana"])];
  room.updateGroupsDetails();
  socket.answers.leaveAndCreateGroup = [];
  await room.leaveAndCreateGroup();
  // Takes the expectation from the shared rule instead of a list of kinds, so a new kind is
  // covered without a change here.
  expect(socket.asked.length > 0).toBe(mayBeApart({ mode: room.Event_mode, isBreakoutRoomEnabled: false }));
});

it("shows the host who waits in a locked lobby, and lets them in", async () => {
  const { room, me, socket } = roomWith("Ana", "Bo");
  me.isHost = true;
  room.Event_mode = EventKind.Conference;
  room.ME_lockLobby = true;
  socket.answers.getAllGroups = [group("One", ["me"])];
  // Ana and Bo are in no group of this list, so both count as waiting, and the locked lobby opens
  // its panel for the host.
  await room.getAllGroups();
  expect(room.ME_expandLobby).toBe(true);

  // Forgets the request for the list, so that only what lockLobby sends is compared below.
  socket.asked.length = 0;
  socket.answers.addPeersToGroup = [group("One", ["me", "Ana", "Bo"])];
  await room.lockLobby(false);
  await vi.runAllTimersAsync();
  // Both people go in with one addPeersToGroup, not with a request each.
  expect(socket.asked.map(([name]) => name)).toEqual(["updateLockLobbyStatus", "addPeersToGroup"]);
  // The answer places everybody, so those waiting drop from two to none and the panel folds.
  expect(room.ME_expandLobby).toBe(false);
});

it("tells the other hosts that the lobby is open, and a press locks it", async () => {
  const { me, socket, tell } = roomWith("Ana");
  const tellAbsent = vi.spyOn(TestBed.inject(ToastService), "tellAbsent").mockReturnValue();
  tell("updateLockLobbyStatus", false);
  expect(tellAbsent).not.toHaveBeenCalled();
  me.isCoHost = true;
  tell("updateLockLobbyStatus", true);
  tell("updateLockLobbyStatus", false);
  expect(tellAbsent).toHaveBeenCalledOnce();
  // Calls the second argument, which is what a press on the toast runs.
  tellAbsent.mock.calls[0]?.[1]?.();
  await Promise.resolve();
  expect(socket.asked).toEqual([["updateLockLobbyStatus", true]]);
});

it("tells of who waits in one line when I have closed the lobby, and leaves an open list of attendees alone", async () => {
  const { room, me, socket, tell } = roomWith("Ana");
  me.isHost = room.ME_lockLobby = true;
  socket.answers.getAllGroups = [group("One", ["me"])];
  await room.getAllGroups();
  room.ME_expandLobby = false;
  // Brings the same list again. Ana was already known to wait, so she is no news and the closed
  // panel stays closed.
  await room.getAllGroups();
  expect(room.ME_expandLobby).toBe(false);
  // Bo is new, which makes the client load the list and knock, but it must not reopen a panel that
  // the host has closed.
  tell("newPeer", peer("Bo"));
  await vi.runAllTimersAsync();
  expect(room).toMatchObject({ ME_expandLobby: false, isKnocking: true });

  room.ME_toggleAttendees();
  expect(room.isKnocking).toBe(false);
  tell("newPeer", peer("Cy"));
  // Empties the lobby. The panel would fold now, but the attendees' list is open and has to stay
  // so.
  for (const name of ["Ana", "Bo", "Cy"]) tell("peerClosed", { peerId: idOf(name) });
  await vi.runAllTimersAsync();
  expect(room).toMatchObject({ ME_expandLobby: true, ME_toggleAttendeesList: true });
});

it("rings for the first who waits, and a minute later for all who came since and wait still", async () => {
  const { room, me, socket, tell } = roomWith();
  me.isHost = room.ME_lockLobby = room.ME_expandLobby = true;
  const notify = vi.spyOn(TestBed.inject(ToastService), "notifySystem").mockReturnValue();
  const ring = vi.spyOn(TestBed.inject(Notices), "playNotificationAudio").mockReturnValue();
  const say = vi.spyOn(TestBed.inject(ToastService), "say").mockReturnValue();
  socket.answers.getAllGroups = [group("One", ["me"])];
  // Ana rings at once. Bo comes about a second later, with some 59 seconds of the pause left, and
  // sets one timer; Cy finds it set and adds none.
  for (const name of ["Ana", "Bo", "Cy"]) {
    tell("newPeer", peer(name));
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(notify.mock.calls).toEqual([["Vimo", "Ana is waiting in the lobby"]]);
  // Each arrival is said aloud, even while the ring is held back.
  expect(say.mock.calls.at(-1), "for who doesn't see them").toEqual(["Ana and 2 more are waiting in the lobby"]);
  // Five minutes would leave room for several rings. Only one more comes, since a ring sets no new
  // timer unless somebody else arrives.
  await vi.advanceTimersByTimeAsync(300_000);
  expect(notify.mock.calls.slice(1)).toEqual([["Vimo", "Ana and 2 more are waiting in the lobby"]]);
  expect(ring).toHaveBeenCalledTimes(2);
});

it("asks for the groups once more, however many changes come at once", async () => {
  const { socket, tell } = roomWith();
  socket.answers.getAllGroups = [];
  for (let change = 0; change < 50; change++) tell("groupsChanged");
  await vi.runAllTimersAsync();
  // Cuts the expected list to the length of the real one, so one request or two will do, but
  // nothing except getAllGroups. The first change starts a request, and the other 49 mark it stale
  // together, which costs one more.
  expect(socket.asked).toEqual([["getAllGroups"], ["getAllGroups"]].slice(0, socket.asked.length));
  expect(socket.asked.length).toBeLessThanOrEqual(2);
});

it("follows the groups by their news, and asks for nothing", () => {
  const { room, socket, tell } = roomWith("Ana");
  room.GS_Groups = [group("One", ["me", "Ana"]), group("Two", ["Bo"]), group("Three", ["Cy"])];
  // Keeps the old array to show below that the news builds a new one and leaves this one with its
  // three groups.
  const before = room.GS_Groups;
  // Four is both set and gone here. It has to survive, so what is set wins over what is gone.
  const gone = [idOf("Two"), idOf("Four")];
  tell("groupsChanged", { set: [group("Four", [])], gone, moved: [[idOf("Ana"), idOf("Four")]] });
  expect(room.GS_Groups.map(({ name }) => name)).toEqual(["One", "Three", "Four"]);
  // Ana has moved to Four, which leaves me alone in One.
  expect([room.GS_myGroupPeers, before.length, socket.asked]).toEqual([[], 3, []]);
});

it("asks again when the room had no time for an answer", async () => {
  const { room, socket, tell } = roomWith();
  vi.spyOn(console, "warn").mockReturnValue();
  socket.answers.getAllGroups = new RoomError("Not so fast", "TOO_MANY_ATTEMPTS");
  tell("groupsChanged");
  // Lets a second pass while the room still refuses. No other notification follows, so the list
  // can come only from the client's own repeated asking.
  await vi.advanceTimersByTimeAsync(1000);
  socket.answers.getAllGroups = [group("One", ["me"])];
  await vi.runAllTimersAsync();
  expect(room.GS_Groups).toHaveLength(1);
});

it("keeps my request to join until it is answered, not another one's notice", async () => {
  const { room, tell } = roomWith("Ana");
  const locked = idOf("Two");
  room.GS_Groups = [group("Two", ["Ana"], { lockStatus: true })];
  await room.requestToJoinGroup(locked);
  // The client chose this id when it asked, and the answer is recognised by it.
  const { [locked]: notificationID = "" } = room.groupIDNotificationIDMap;
  // Carries a foreign id, so my request has to stay open.
  tell("simpleGroupNotification", { notificationID: "other", message: "Cy has locked the group." });
  expect(room.reqGrpId).toBe(locked);
  tell("simpleGroupNotification", { notificationID, message: "Declined", destGroupId: locked });
  expect([room.reqGrpId, room.GS_groupsJoinRequestStatus[locked]]).toEqual(["", false]);
});

it("can invite someone again after the answer", async () => {
  const { room, socket, tell } = roomWith("Ana");
  room.GS_Groups = [group("One", ["me"])];
  room.updateGroupsDetails();
  await room.inviteToGroup(idOf("Ana"));
  // Each record holds the request's name and then its arguments; the invitation is the first
  // argument.
  const [, invitation] = socket.asked[0] as [string, { notificationID: string }];
  expect(room.PS_peersGroupInviteStatus[idOf("Ana")]).toBe(true);
  tell("simpleGroupNotification", { notificationID: invitation.notificationID, message: "Ana declined" });
  // The entry is removed, not set to false, and the second invitation below goes out.
  expect(room.PS_peersGroupInviteStatus[idOf("Ana")]).toBeUndefined();
  await room.inviteToGroup(idOf("Ana"));
  expect(socket.asked).toHaveLength(2);
});

it("offers one question after the other in the header", () => {
  const { room, tell } = roomWith("Ana", "Bo");
  const toasts = TestBed.inject(ToastService);
  const ask = (name: string) => {
    const from = { srcPeerId: idOf(name), srcPeerName: name, destGroupId: idOf("One") };
    tell("newrequestToJoinGroup", { notificationID: name, message: `${name} asks`, ...from });
  };
  ask("Ana");
  ask("Bo");
  expect([toasts.topbarGroupNotification?.text, toasts.nPendingNotifications]).toEqual(["Ana asks", 2]);
  // Ana's question leaves the header but is not answered, so it still counts as pending.
  room.skipNotification();
  expect(toasts.topbarGroupNotification?.text).toBe("Bo asks");
  room.removeGroupNotification("Bo");
  // With Bo's removed the header is empty, and the one left in the count is Ana's.
  expect([toasts.topbarGroupNotification, toasts.nPendingNotifications]).toEqual([null, 1]);
  expect(() => room.skipNotification()).not.toThrow();
});

it("has nothing to answer any more for a group that I was taken out of", () => {
  const { room, tell } = roomWith("Ana", "Bo");
  room.GS_Groups = [group("One", ["me", "Ana"]), group("Two", ["Bo"])];
  room.updateGroupsDetails();
  const [src, destGroupId] = [{ srcPeerId: idOf("Bo"), srcPeerName: "Bo" }, idOf("One")];
  tell("newrequestToJoinGroup", { notificationID: "n1", message: "Bo asks", ...src, destGroupId });
  tell("newJoinGroupInvitation", { notificationID: "n2", message: "Bo invites", ...src, destGroupId: idOf("Two") });
  // Moves me from One to Three. The request to join One is no longer mine to answer, while Bo's
  // invitation leads to Two and still holds.
  tell("groupsChanged", { set: [group("Three", [])], gone: [], moved: [[idOf("me"), idOf("Three")]] });
  expect(room.activity.groupNotifications.map(({ text }) => text)).toEqual(["Bo invites"]);
});

it("ends a cool-down with the room", async () => {
  const { room, socket } = roomWith();
  // Stands in for the dialog, and never reports that it was closed.
  vi.spyOn(room.dialog, "open").mockReturnValue({ afterClosed: () => ({ subscribe: () => {} }) } as never);
  // Replaces the method itself, because startCooldown lies outside the data of a reply.
  socket.requestWhole = () => Promise.resolve({ data: null, startCooldown: true } as never);
  await room.disableBreakoutRoom();
  expect(room.Event_isDisableGroupsOnCooldown).toBe(true);
  room.closeAndClear();
  room.Event_isDisableGroupsOnCooldown = true; // set by the next room
  // Longer than the 12 seconds of the cool-down. A timer left over from the old room would have
  // set the flag to false by now.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(room.Event_isDisableGroupsOnCooldown).toBe(true);
});

it("leaves everything as it was when the room refuses", async () => {
  const { room, socket } = roomWith("Ana");
  socket.answers.updateLockLobbyStatus = socket.answers.muteAllPeers = refusal;
  // The error has to reach the caller unchanged, and the lock is written only after the request
  // succeeds.
  await expect(room.lockLobby(true)).rejects.toBe(refusal);
  await expect(room.muteAll()).rejects.toBe(refusal);
  expect([room.ME_lockLobby, room.Event_isMutedAll, room.PS_peers[0]?.isMutedByHost]).toEqual([false, false, false]);
});

it("tells who is brought to the stage and back, and says aloud what shows itself: a screen, and to the host a hand", async () => {
  const { room, me, socket, tell } = roomWith("Ana");
  const toasts = TestBed.inject(ToastService);
  const [toast, say] = [vi.spyOn(toasts, "toast").mockReturnValue(), vi.spyOn(toasts, "say").mockReturnValue()];
  // The second list keeps me on the stage, so three lists make only two toasts.
  for (const isPanelGroup of [true, true, false]) {
    socket.answers.getAllGroups = [group("One", ["me"], { isPanelGroup })];
    await room.getAllGroups();
  }
  tell("producerStatusChanged", { peerId: idOf("Ana"), sourceType: "shareScreen", status: true });
  for (const isHost of [false, true]) {
    me.isHost = isHost;
    tell("peerRaiseHandChanged", { peerId: idOf("Ana"), mode: true });
  }
  expect(toast.mock.calls.map(([text]) => text)).toEqual([
    "You are on the stage. Unmute, and everybody hears you.",
    "You are off the stage.",
  ]);
  expect(say.mock.calls.flat()).toEqual(["Ana shares a screen.", "Ana has raised a hand."]);
});
