/*
 * Runs whole rooms over socket connections and checks what people find when they come back after a
 * lost line, a reload or a restart of the back end, on the same page or another. Each test starts
 * its own `rooms`, often through `meeting`, and `afterEach` closes them. Tests act through a
 * page's requests, then look at the snapshot that `join` returns or at the messages another page
 * has heard. Those messages pile up per page, so `forget` clears them before the step under test.
 * Waits for a reconnection are begun together with the restart that causes it or before it, and
 * awaited later.
 */
import * as v from "valibot";
import { afterEach, expect, it, vi } from "vitest";
import { DeviceKind } from "../../protocol/enumerations.ts";
import type { EventRecord } from "../../protocol/event-record.ts";
import type { GroupRecord } from "../../protocol/room/group-record.ts";
import { roomSnapshot, SOCK_NOTIFICATION } from "../../protocol/room/room.ts";
import { outsideToo } from "./member.ts";
import { Recording } from "./recording.ts";
import { guestToken, hostToken, nextGuestToken, type Person, slowToken, startRooms } from "./room-fixture.ts";

/**
 * Each test has to set this, since `afterEach` closes whatever it holds.
 */
let rooms: Awaited<ReturnType<typeof startRooms>>;
afterEach(() => rooms.close());

/**
 * The usual start: Ana is a co-host with a raised hand, alone in a group of her own, while the
 * host and Bo stay together in the first group. `times` overrides how long the room waits, such as
 * `grace` for people who lost the line.
 */
async function meeting(times: Parameters<typeof startRooms>[1] = {}) {
  rooms = await startRooms({}, times);
  const { host, ana, bo } = await rooms.meet();
  await host.ask("makeCoHost", { peerId: ana.id });
  await host.ask("enableBreakoutRoom");
  // The `myGid` is made up, and she ends up in the new group all the same.
  await ana.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "anagroup" });
  await ana.ask("changeGroupName", { id: "anagroup", name: "Ana's corner" });
  await ana.ask("raiseHand");
  return { host, ana, bo };
}

/**
 * Waits for exactly one departure per person. Clearing the host's messages afterwards lets a test
 * call this twice, as the second count begins at zero again.
 */
async function haveLeft(people: Person[], host: Person) {
  await expect.poll(() => host.heard("peerClosed")).toHaveLength(people.length);
  host.forget();
}

/**
 * What Ana's snapshot says after `meeting`. It is used with `toMatchObject`, so fields that aren't
 * listed here may differ.
 */
const anaAsBefore = {
  isCoHost: true,
  eventMode: "normal",
  me: { id: "ana00000", isRaiseHand: true, isCoHost: true, iGroupId: "anagroup" },
  isBreakoutRoomEnabled: true,
};

it("tells who joins of every part of the room's state", async () => {
  rooms = await startRooms();
  const snapshot = await rooms.person("host0000", { token: hostToken }).join();
  // Puts the parts of the snapshot into one object schema. A required part that is missing or
  // malformed shows up in `issues`; a key unknown to the schema would pass unnoticed.
  expect(v.safeParse(v.object(roomSnapshot), snapshot).issues).toBeUndefined();
});

it("tells of many who come at once together, and each of nobody twice", async () => {
  // Arrivals within this time are to be told of together, which the count of messages at the end
  // proves.
  rooms = await startRooms({}, { arrivals: 200 });
  const host = rooms.person("host0000", { token: hostToken });
  await host.join();
  const guests = Array.from({ length: 40 }, (_, index) => rooms.person(`guest${String(index).padStart(3, "0")}`));
  let messages = 0;
  host.socket.on(SOCK_NOTIFICATION, () => messages++);
  const found = await Promise.all(guests.map((guest) => guest.join()));
  // All 41 IDs. The lists are compared whole, so somebody who was told of twice makes a list too
  // long, and somebody left out makes it too short.
  const all = [host, ...guests].map(({ id }) => id).sort();
  // What a page knows of: itself, the peers in the snapshot it got on joining, and those announced
  // to it since. The host joined first, so for them the middle part is empty.
  const known = async (one: Person, peers: { id: string }[] = []) =>
    [one, ...peers, ...((await one.heard("newPeer")) as { id: string }[])].map(({ id }) => id).sort();
  // Polls until the bundled news has reached the host; the guests' lists are then read just once.
  await expect.poll(() => known(host)).toEqual(all);
  for (const [index, guest] of guests.entries()) expect(await known(guest, found[index]?.peers)).toEqual(all);
  // One message for each newcomer would already make 40, so this fails unless arrivals are
  // bundled.
  expect(messages).toBeLessThan(guests.length);
});

it("gives a person who lost the connection the same place, unseen by the others", async () => {
  const { host, ana } = await meeting();
  // Drops what the host heard during the set-up, so that the empty lists below speak of the lost
  // connection alone.
  host.forget();
  await ana.losesConnection();
  const snapshot = await ana.join();
  expect(snapshot).toMatchObject(anaAsBefore);
  expect(snapshot.peers?.map(({ id }) => id)).toEqual(["host0000", "bo000000"]);
  expect(await host.heard("peerClosed")).toEqual([]);
  expect(await host.heard("newPeer")).toEqual([]);
});

it("gives back role, hand and group also after the others saw the person leave", async () => {
  // The short grace runs out while Ana is away, so here the others do see her leave, unlike in the
  // test before.
  const { host, ana } = await meeting({ grace: 20 });
  host.forget();
  // Not awaited yet: the promise settles once she is connected again, and the host has to hear of
  // her departure in between.
  const back = ana.losesConnection();
  expect(await host.hears("peerClosed")).toEqual({ peerId: ana.id });
  await back;
  expect(await ana.join()).toMatchObject(anaAsBefore);
  expect(await host.hears("newPeer")).toMatchObject({ id: ana.id, isCoHost: true });
});

it("gives back the group also to who has left and joins again, past a locked door once they are let in", async () => {
  const { host, ana, bo } = await meeting();
  ana.socket.disconnect();
  await host.hears("peerClosed");
  // The ID is new and only the secret is Ana's, so it is the secret that leads back to her group.
  const again = rooms.person("again000", { secret: ana.place.secret });
  expect(await again.join()).toMatchObject({ me: { iGroupId: "anagroup" } });

  await bo.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "bosgroup" });
  await host.ask("updateLockLobbyStatus", true);
  host.forget();
  bo.socket.disconnect();
  await host.hears("peerClosed");
  const knocks = rooms.person("knocks00", { secret: bo.place.secret });
  // With the lobby locked this brings Bo just to the door. His new ID must not be in any group
  // yet, although the room knows which one he came from.
  await knocks.join();
  expect(JSON.stringify((await host.ask("getAllGroups")).data)).not.toContain(knocks.id);
  // The host names no group, which leaves the choice to the room: it takes the one he was in
  // before.
  await host.ask("addPeersToGroup", { gId: null, peerIds: [knocks.id] });
  expect(await knocks.join(), "let in").toMatchObject({ me: { iGroupId: "bosgroup" } });
});

it("brings a phone to its owner's laptop, through a lock and into their team, but not to a game's host", async () => {
  rooms = await startRooms({ isTriviaMode: true });
  const { host, ana, bo } = await rooms.meet();
  const laptop = rooms.person("laptop00", { token: guestToken });
  await laptop.join();
  await host.ask("enableBreakoutRoom");
  await laptop.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "theteam0" });
  // Two locks are in the phone's way, that of the team's group and that of the lobby. Once the
  // host has let the phone in, the group's own lock must not stop it, as its owner sits inside.
  await laptop.ask("setGroupLockStatus", { id: "theteam0", lockStatus: true });
  await host.ask("updateLockLobbyStatus", true);
  const phone = rooms.person("phone000", { token: guestToken });
  await phone.join();
  // The host lets the phone into their own group, yet it ends up in the team of its owner's
  // laptop.
  await host.ask("addPeersToGroup", { gId: (await host.join()).me?.iGroupId ?? "", peerIds: [phone.id] });
  expect(await phone.isLetIn()).toMatchObject({ me: { iGroupId: "theteam0" } });
  await host.ask("updateLockLobbyStatus", false);
  await host.ask("startTrivia", { triviaStatus: true, participantstatus: true });
  // Now the lobby is open and the game is running; the team's group is still locked, but not for
  // another page of its member.
  expect(await rooms.person("tablet00", { token: guestToken }).join()).toMatchObject({ me: { iGroupId: "theteam0" } });
  const hostsPhone = rooms.person("phone111", { token: hostToken, device: DeviceKind.Mobile });
  // The list is exact and lacks host0000: during the game the host's phone is seated with Ana and
  // Bo instead of beside the host's first page.
  expect((await hostsPhone.join()).groups).toContainEqual(
    expect.objectContaining({ peers: [ana.id, bo.id, hostsPhone.id] }),
  );
});

it("brings a conference's host back to where they stood last: to the group in which they helped, or onto the stage", async () => {
  rooms = await startRooms({ isConferenceMode: true });
  const { host, ana } = await rooms.meet();
  // Joining again from a page that is already in is how these tests read its current snapshot.
  const { me } = await ana.join();
  await host.ask("changeGroup", { myGid: "anything", newGid: me?.iGroupId ?? "" });
  // Closes a page, waits until Ana has seen it go, and joins with the host's account under a new
  // ID. Returns the new page and the group that lists it, so that the next call can start from
  // there.
  const comeAnew = async (left: Person, id: string) => {
    ana.forget();
    left.socket.disconnect();
    await ana.hears("peerClosed");
    const page = rooms.person(id, { token: hostToken });
    const { groups = [] } = await page.join();
    return { page, group: groups.find(({ peers }) => peers.includes(id)) };
  };
  const { page, group } = await comeAnew(host, "laptop00");
  expect(group).toMatchObject({ peers: [ana.id, "laptop00"] });
  // Moves the host onto the stage, so that the second return has another last place than the first
  // one.
  await page.ask("createGroup", { id: "thestage", isPanelGroup: true });
  expect((await comeAnew(page, "laptop11")).group).toMatchObject({ isPanelGroup: true });
});

it("leads nobody back into a group that was locked once they had left, also after a restart", async () => {
  const { host, bo } = await meeting();
  bo.socket.disconnect();
  await host.hears("peerClosed");
  await Promise.all([rooms.restart(), host.reconnects()]);
  const { me } = await host.join();
  // Set after Bo has left and after the restart: what counts is the lock at the moment he comes
  // back, not the one when he went.
  await host.ask("setGroupLockStatus", { id: me?.iGroupId ?? "", lockStatus: true });
  const again = rooms.person("again000", { secret: bo.place.secret });
  expect((await again.join()).me?.iGroupId).not.toBe(me?.iGroupId);
});

// Each row is a way to be away, given the people who go and the host. When it is done, their
// sockets are connected again, but nobody has joined anew. The host keeps the connection except in
// the two rows with a restart, where they have to reconnect as well.
it.each<[string, (away: Person[], host: Person) => Promise<unknown>]>([
  ["lose the line for a moment", (away) => Promise.all(away.map((one) => one.losesConnection()))],
  [
    "lose it for longer",
    async (away, host) => {
      // Started first and awaited last, so that the host can see them leave before they are back.
      const back = away.map((one) => one.losesConnection());
      await haveLeft(away, host);
      await Promise.all(back);
    },
  ],
  [
    "reload the page",
    async (away, host) => {
      // A page that closes says goodbye, unlike a lost line, so the others see it leave at once.
      // The wait that follows keeps departure and return apart.
      for (const { socket } of away) socket.disconnect();
      await haveLeft(away, host);
      for (const { socket } of away) socket.connect();
    },
  ],
  [
    "are there at a restart",
    (away, host) => Promise.all([rooms.restart(), ...[...away, host].map((one) => one.reconnects())]),
  ],
  [
    "are away at a restart",
    async (away, host) => {
      for (const { socket } of away) socket.disconnect();
      await haveLeft(away, host);
      // Just the host has a connection to lose here. The others connect once the new back end
      // runs, so it knows them from the store alone.
      await Promise.all([rooms.restart(), host.reconnects()]);
      for (const { socket } of away) socket.connect();
    },
  ],
])("gives all back to who %s, and does to them what hosts do to all", async (way, goAway) => {
  // A grace of 0 makes the loss visible right away, which `haveLeft` waits for in that row.
  const { host, ana, bo } = await meeting(way === "lose it for longer" ? { grace: 0 } : {});
  await host.ask("updateLockLobbyStatus", true);
  // Each rule for all is followed by an exception for Bo: he may unmute, and he may not record. A
  // return that applied just the general rule would show up in his snapshot.
  await host.ask("muteAllPeers");
  await host.ask("allowToUnmutePeer", { peerId: bo.id });
  await host.ask("recordHostAccess", { toggleButton: true, value: true });
  await host.ask("recordAllow", { id: bo.id, value: "remove" });
  await bo.ask("raiseHand");
  await ana.ask("changeEchoCancellationState", { peerId: bo.id, isBeside: true });
  await bo.ask("changeEchoCancellationState", { peerId: ana.id, isBeside: true }); // both have pressed
  // Bo's own state before he goes, compared below with what he gets back.
  const { me } = await bo.join();

  await goAway([ana, bo], host);
  // Needed after a restart, where the host's connection is new, too; in the other rows it changes
  // nothing that is checked.
  await host.join();
  const message = { id: "message1", text: "Where are you?", type: "text", fileContentType: "nothing" };
  // Sent before Ana and Bo have joined again, so Bo can find it only in his snapshot.
  await host.ask("sendGroupMessage", { message });
  expect(await ana.join()).toMatchObject({ ...anaAsBefore, neighbours: [bo.id] });
  const snapshot = await bo.join();
  // The flag follows Bo's own role, "remove", and not the permission for all, which is on.
  expect(snapshot).toMatchObject({ me, isRecordPermission: false, neighbours: [ana.id] });
  expect(snapshot).toMatchObject({ groupchatMessages: [{ text: "Where are you?" }] });
  // Checks the state from before as well; otherwise two equally wrong snapshots would match each
  // other.
  expect(me).toMatchObject({ isMutedByHost: false, recordingRole: "remove", isRaiseHand: true });

  // The second round turns it about: now the host acts on all while Bo hasn't joined again, and
  // the change has to reach him nevertheless.
  await goAway([ana, bo], host);
  await host.join();
  await host.ask("muteAllPeers");
  await host.ask("lowerAllHands");
  expect(await bo.join()).toMatchObject({ me: { isMutedByHost: true, isRaiseHand: false } });
});

it("seats people beside somebody however many have sat there and left", async () => {
  const { ana, bo } = await meeting();
  // A hundred guests, who together fill the places beside Bo.
  const passing = Array.from({ length: 100 }, (_, index) => rooms.person(`guest${String(index).padStart(3, "0")}`));
  await Promise.all(
    passing.map(async (guest) => {
      await guest.join();
      await guest.ask("changeEchoCancellationState", { peerId: bo.id });
    }),
  );
  const beside = { peerId: bo.id };
  // Ana would be the 101st and is refused. Once one guest has left, the same request succeeds, so
  // people who are gone don't use up the limit.
  expect(await ana.send("changeEchoCancellationState", beside)).toMatchObject({ errorCode: "TOO_MANY" });
  passing[0]?.socket.disconnect();
  await ana.hears("peerClosed");
  await ana.ask("changeEchoCancellationState", beside);
  expect(await ana.join()).toMatchObject({ neighbours: [bo.id] });
});

it("leaves who went on with their access code on another page there when the first one wakes", async () => {
  rooms = await startRooms({ isPaid: true });
  await rooms.person("host0000", { token: hostToken }).join();
  const laptop = rooms.person("laptop00", { accessCode: "good code" });
  await laptop.join();
  // The laptop loses the line, and the phone joins with the same code before the laptop's return
  // is awaited.
  const back = laptop.losesConnection();
  const phone = rooms.person("phone000", { accessCode: "good code" });
  await phone.join();
  await back;
  // The page that wakes is refused instead of taking the place back, and the phone isn't told to
  // go.
  await expect(laptop.join()).rejects.toThrow("You have joined this event in another window.");
  expect(await phone.heard("removePeer")).toEqual([]);
  // A page opened anew with the same code is another matter: it does displace the phone.
  const again = rooms.person("laptop11", { accessCode: "good code" });
  await again.join();
  expect(await phone.hears("removePeer")).toBeDefined();
});

it("leaves them there also when nobody had seen yet that the first one sleeps", async () => {
  rooms = await startRooms({ isPaid: true });
  await rooms.person("host0000", { token: hostToken }).join();
  const [laptop, phone] = ["laptop00", "phone000"].map((id) => rooms.person(id, { accessCode: "good code" })) as [
    Person,
    Person,
  ];
  await laptop.join();
  await phone.join();
  // Here the laptop was still connected when the phone came, so it was told to go. Connecting
  // again by hand then stands for a page that missed this.
  await laptop.hears("removePeer"); // which a page that sleeps doesn't
  laptop.socket.connect();
  await expect(laptop.join()).rejects.toThrow("You have joined this event in another window.");
  expect(await phone.heard("removePeer")).toEqual([]);
});

it("tells the others little of a page that floods the room, and cuts it off", async () => {
  const { host, bo } = await meeting();
  // Listens for the reconnection before the flood starts, as the connection breaks in the midst of
  // it.
  const back = bo.reconnects();
  // `RequestDecoder` allows 5000 messages within ten seconds. 6000 in a row exceed that, so it
  // throws, which ends the connection.
  for (let sent = 0; sent < 6000; sent++) bo.socket.emit("voiceActivity", { peerID: bo.id, audioVolume: 1 });
  await back;
  await host.hears("newVoiceActivities");
  // Thousands of reports got through before the cut, but the host may hear fewer than ten messages
  // about them.
  expect((await host.heard("newVoiceActivities")).length).toBeLessThan(10);
  // Being cut off isn't being removed: Bo's page comes back to its place.
  expect(await bo.join()).toMatchObject({ me: { id: bo.id } });
});

it("gives a place only to who knows its secret", async () => {
  const { host, ana } = await meeting();
  const thief = rooms.person(ana.id, { secret: "a secret that was guessed" });
  expect(await thief.register()).toMatchObject({ success: false, errorCode: "PEER_ID_TAKEN" });
  // The refused page holds Ana's ID but no place, so its requests count for nothing, while Ana's
  // own still work.
  expect(await thief.send("muteAllPeers")).toMatchObject({ errorCode: "NOT_JOINED" });
  expect(await ana.send("muteAllPeers")).toMatchObject({ success: true });
  expect(await host.heard("peerClosed")).toEqual([]);

  // Registers without joining, to show that an ID is guarded from registration on.
  await rooms.person("new00000").register();
  const other = rooms.person("new00000", { secret: "a secret that was guessed" });
  expect(await other.register(), "before its owner is in").toMatchObject({ errorCode: "PEER_ID_TAKEN" });
});

it("gives nobody the place of somebody whom the room has forgotten, nor what was written to them", async () => {
  const { host, ana } = await meeting();
  const message = {
    id: crypto.randomUUID(),
    text: "For you alone",
    textType: "text",
    fileContentType: "text",
  } as const;
  await host.ask("sendPrivateMessage", { message: { ...message, destId: ana.id } });
  ana.socket.disconnect();
  await host.hears("peerClosed");
  // The entry by which the store remembers Ana as away. It is written some time after she left,
  // hence the poll; then it is removed, so that the restarted room doesn't know her any more.
  const row = `away ${ana.id}`;
  await expect.poll(() => rooms.store.keptEntries("100", "people").map(([id]) => id)).toContain(row);
  rooms.store.keepEntries("100", "people", [[row, undefined]]);
  const back = host.reconnects();
  await rooms.restart();
  await back;
  const thief = rooms.person(ana.id, { secret: "a secret that was guessed" });
  // Ana herself is forgotten, but her ID is still tied to her secret, and so is the message
  // written to her.
  expect(await thief.register()).toMatchObject({ errorCode: "PEER_ID_TAKEN" });
  expect(await rooms.person(ana.id).join()).toMatchObject({ chatPriMessages: [{ text: "For you alone" }] });
});

it("gives the place of who was signed out while their page slept to their account alone, also after a restart", async () => {
  rooms = await startRooms();
  const { host } = await rooms.meet();
  const page = rooms.person("elena000", { token: guestToken });
  await page.join();
  await host.ask("makeCoHost", { peerId: page.id });
  page.socket.disconnect();
  await host.hears("peerClosed");
  // Her page is already disconnected when the session ends, so the sign-out has to take hold of
  // her kept place and not of a connection.
  rooms.endSession(guestToken);
  await rooms.runningEvents().signOut(2);
  // Made from the ID alone, like the copy that may take over in a later test. Here that isn't
  // enough, since the place belongs to an account.
  const stranger = rooms.person(page.id);
  const refused = { errorCode: "REMOVED", error: "You were signed out." };
  expect(await stranger.register()).toMatchObject(refused);
  await Promise.all([rooms.restart(), stranger.reconnects()]);
  expect(await stranger.register()).toMatchObject(refused);
  const endedSession = rooms.person("laptop00", { token: guestToken });
  expect(await endedSession.register(), "they don't come in as a guest either").toMatchObject(refused);
  // A new session of the same account gets the place back, together with the role of co-host.
  expect(await rooms.person(page.id, { token: nextGuestToken }).join()).toMatchObject({ me: { isCoHost: true } });
});

it("lets people back after the host changed the passcode, and nobody else", async () => {
  // Kept in a variable because the passcode is changed on this very object while the room is open.
  const event = { enablePassword: 1 as const, eventPass: "1234" };
  rooms = await startRooms(event);
  await rooms.person("host0000", { token: hostToken }).join();
  const ana = rooms.person("ana00000", { passcode: "1234" });
  await ana.join();
  event.eventPass = "5678";
  await ana.losesConnection();
  // Ana's page still sends "1234". She gets in because her place is known, not because of the
  // passcode.
  await ana.join();
  expect(await rooms.person("late0000").register()).toMatchObject({ errorCode: "WRONG_PASSCODE" });
  // Ana's ID with another secret is treated like any newcomer's: the passcode decides, and the
  // answer differs from the PEER_ID_TAKEN of an event without one.
  const thief = rooms.person(ana.id, { secret: "a secret that was guessed" });
  expect(await thief.register()).toMatchObject({ errorCode: "WRONG_PASSCODE" });
});

it("lets a copy of the page take over, once", async () => {
  const { ana } = await meeting();
  const copy = rooms.person(ana.id);
  await copy.join();
  expect(await ana.hears("removePeer")).toMatchObject({ reason: "ELSEWHERE" });
  // Just the earlier page is sent away. If the copy were told to go as well, the two would keep
  // displacing each other.
  expect(await copy.heard("removePeer")).toEqual([]);
});

it("keeps no place for a connection that broke on the way in", async () => {
  // The slow token holds up registration long enough for a connection to break in the middle of
  // it.
  const { host, ana } = await meeting({ grace: 20 });
  const options = { token: slowToken };
  const [before, after] = [rooms.person("cy000000", options), rooms.person("cy000000", options)];
  await before.join();
  // Any answer will do: it proves that the second connection stands before it registers and
  // breaks.
  await after.send("getRoomStatus");
  after.socket.emit("REGISTER_PEER", after.registration);
  after.socket.disconnect();
  await rooms.person("late0000", options).register(); // as slow, so that the broken one is through
  // The first page must still hold the place; had the broken connection taken it over, this would
  // be refused.
  expect(await before.send("raiseHand")).toMatchObject({ success: true });
  before.socket.disconnect();
  // The departure is noticed as usual, and Ana then sees just the host and Bo.
  expect(await host.hears("peerClosed")).toEqual({ peerId: "cy000000" });
  expect((await ana.join()).peers).toHaveLength(2);
});

it("goes on after a restart of the back end, with groups and roles as they were", async () => {
  const { host, ana, bo } = await meeting();
  // Called before the restart, so that no page's reconnection is missed.
  const back = Promise.all([host, ana, bo].map((person) => person.reconnects()));
  await rooms.restart();
  await back;
  expect(await bo.send("getRoomStatus")).toMatchObject({ success: true });
  await bo.join();
  expect(await ana.join()).toMatchObject(anaAsBefore);
  const { groups, peers } = await host.join();
  expect(groups?.map(({ name, peers }: GroupRecord) => [name, peers])).toEqual([
    ["Group 1", ["host0000", "bo000000"]],
    ["Ana's corner", ["ana00000"]],
  ]);
  expect(peers?.map(({ id }) => id)).toEqual(["ana00000", "bo000000"]);
  await ana.ask("leaveGroup", { id: "anagroup" });
  // The change is measured against the restored groups, so it names just Ana's group and her move
  // out of it. The group that stayed isn't sent again.
  expect(await host.hears("groupsChanged"), "the first change is news like any other").toEqual({
    set: [],
    gone: ["anagroup"],
    moved: [[ana.id, null]],
  });
});

it("goes on after a restart with all that can still be read", async () => {
  const { ana } = await meeting();
  // The room writes its state with a delay, so this gives it time before the test reads and
  // damages it.
  await new Promise((kept) => setTimeout(kept, 300));
  const [room] = rooms.store.keptRooms() as { state: { snapshot: object; beside: object } }[];
  // Three kinds of damage: one part emptied, one field of the wrong type, and below an entry that
  // isn't an object at all.
  const state = { ...room?.state, beside: {}, snapshot: { ...room?.state.snapshot, lockLobby: "perhaps" } };
  rooms.store.keepRoom("100", state);
  rooms.store.keepRoom("no such event", "cut off" as unknown as object);
  const back = ana.reconnects();
  // Errors are expected in the log here, so they are swallowed.
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(rooms.store, "keepRoom").mockImplementationOnce(() => {}); // the last state of the run that was damaged
  await rooms.restart();
  await back;
  // The unreadable field falls back to its default, and everything about Ana is still there.
  expect(await ana.join()).toMatchObject({ ...anaAsBefore, lockLobby: false });
  log.mockRestore();
});

it("keeps all else where one subject fails", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  // Replaced on the prototype, so that it also holds for the `Recording` that the room creates for
  // itself.
  const fails = vi.spyOn(Recording.prototype, "keep").mockImplementation(() => {
    throw new Error("a fault of recording");
  });
  await meeting();
  const kept = () => (rooms.store.keptRooms() as { state: { snapshot: object } }[])[0]?.state.snapshot;
  // `kept` is undefined until the first write, so the poll waits for it. The breakout setting
  // belongs to another subject and has to be stored despite the fault.
  await expect.poll(kept).toMatchObject({ isBreakoutRoomEnabled: true });
  for (const spy of [fails, log]) spy.mockRestore();
});

it("goes on after a restart, also with what an earlier version has kept", async () => {
  const { host, ana } = await meeting();
  await new Promise((kept) => setTimeout(kept, 300));
  // One full round: restart, come back, and check that groups, Ana's state and the list of
  // attendees are unchanged. Bo doesn't reconnect, but still counts as present.
  const restart = async () => {
    const back = [host, ana].map((one) => one.reconnects());
    await rooms.restart();
    await Promise.all(back);
    for (const one of [host, ana]) expect((await one.join()).groups?.map(({ peers }) => peers.length)).toEqual([2, 1]);
    expect(await ana.join()).toMatchObject({ ...anaAsBefore, peers: [{ id: host.id }, { id: "bo000000" }] });
    expect((await host.ask("getAttendeeList")).data).toHaveLength(3);
  };
  await restart();
  const { store } = rooms;
  const [room] = store.keptRooms() as { state: { occurrence: object; snapshot: object } }[];
  // Turns the stored data into the earlier form. People, visits and groups now have entries of
  // their own; they are taken out, deleted there and put back inside the one state of the room.
  const [members, visits, groups] = ["people", "visits", "groups"].map((name) => {
    const items = store.keptEntries("100", name).map(([, item]) => item);
    store.forgetEntries("100", name);
    return items;
  });
  const { occurrence, snapshot, ...state } = room?.state ?? { occurrence: {}, snapshot: {} };
  // The place of each differs: members at the top, visits within the occurrence, groups within the
  // snapshot.
  const earlier = { ...state, members, occurrence: { ...occurrence, visits }, snapshot: { ...snapshot, groups } };
  store.keepRoom("100", earlier);
  vi.spyOn(store, "keepRoom").mockImplementationOnce(() => {}); // of the run that ends
  // First reads the earlier form, then, in the second call, what the back end has written after
  // reading it.
  await restart();
  await restart();
});

it("lets nobody back whom the host removed", async () => {
  const { host, ana, bo } = await meeting();
  await host.ask("kickOutPeer", { peerId: bo.id });
  expect(await bo.hears("removePeer")).toMatchObject({ reason: "REMOVED" });
  expect(await ana.hears("peerClosed")).toMatchObject({ peerId: bo.id });
  // Tried with the same page, and once more after a restart, which the list of removed people has
  // to survive.
  bo.socket.connect();
  expect(await bo.register()).toMatchObject({ errorCode: "REMOVED" });
  const back = bo.reconnects();
  await rooms.restart();
  await back;
  expect(await bo.register()).toMatchObject({ errorCode: "REMOVED" });
});

it("keeps a removed account out in any window, and tells hosts when a guest may be back", async () => {
  const { host, ana, bo } = await meeting();
  const [cy, phone] = ["cy000000", "phone000"].map((id) => rooms.person(id, { token: guestToken })) as [Person, Person];
  for (const page of [cy, phone]) await page.join();
  // Registered but not yet joined: a removal has to reach this page of the account, too.
  const atTheDoor = rooms.person("door0000", { token: guestToken });
  await atTheDoor.register();
  await host.ask("kickOutPeer", { peerId: cy.id });
  for (const page of [phone, atTheDoor]) expect(await page.hears("removePeer")).toMatchObject({ reason: "REMOVED" });
  expect(await rooms.person("cy111111", { token: guestToken }).register()).toMatchObject({ errorCode: "REMOVED" });

  await host.ask("kickOutPeer", { peerId: bo.id });
  // Bo came without an account, and this page has a new ID, so nothing proves that it is him. It
  // gets in, and the hosts are told that the network is the same.
  await rooms.person("bo111111").join();
  expect(await host.hears("simpleGroupNotification")).toMatchObject({
    message: "Person bo111111 came from the same network as Person bo000000, who was removed.",
  });
  expect(await ana.hears("simpleGroupNotification"), "a co-host").toBeDefined();
});

it("knows after an update from which networks people came", async () => {
  const { host, ana, bo } = await meeting();
  await host.ask("kickOutPeer", { peerId: bo.id });
  const back = host.reconnects();
  await rooms.restart({ network: "address" });
  await back;
  await host.join();
  // Joins a new guest page and returns the notice that the host gets about it.
  const returns = async (peerId: string) => {
    host.forget();
    await rooms.person(peerId).join();
    return (await host.hears("simpleGroupNotification")).message;
  };
  // Bo was removed before the restart, Ana is removed after it. So the network has to be read back
  // both from the list of removed people and from a place that was kept.
  expect(await returns("bo111111")).toContain(`as Person ${bo.id}, who was removed`);
  await host.ask("kickOutPeer", { peerId: ana.id });
  expect(await returns("ana11111")).toContain(`as Person ${ana.id}, who was removed`);
});

it("keeps a presenter on the stage whose event is saved after an update, before they are back", async () => {
  rooms = await startRooms({ isWebinarMode: true, presenterInviteList: "guest@vimo.test" });
  const [host, presenter] = [
    rooms.person("host0000", { token: hostToken }),
    rooms.person("ana00000", { token: guestToken }),
  ];
  for (const one of [host, presenter]) await one.join();
  const back = host.reconnects();
  await rooms.restart({ provedEmail: "ownAddress" });
  await back;
  // The presenter hasn't joined again at this point, so the room has just their kept record to
  // hold against the invite list.
  rooms.save({ eventName: "Tea" });
  expect((await host.join()).peers).toMatchObject([{ id: presenter.id, isWebinarPresenter: true }]);
});

it("lets who floods the others with notices wait", async () => {
  const { host, bo } = await meeting();
  // Sends the same request many times at once and counts how many were turned down.
  const refusals = async (count: number, ...request: Parameters<typeof bo.send>) => {
    const answers = await Promise.all(Array.from({ length: count }, () => bo.send(...request)));
    return answers.filter(({ errorCode }) => errorCode === "TOO_MANY_ATTEMPTS").length;
  };
  // 60 sent and 10 refused means that 50 get through; of the voice reports below it is 100 of 110.
  // Each kind of request is counted by itself, so lowering the hand still works afterwards.
  expect(await refusals(60, "raiseHand")).toBe(10);
  expect(await refusals(110, "voiceActivity", { peerID: bo.id, audioVolume: 5 })).toBe(10);
  expect(await bo.send("downHand")).toMatchObject({ success: true });
  // Raising a hand that is already up is no news: the 50 accepted requests reach the host as one
  // message.
  expect(await host.heard("peerRaiseHandChanged"), "Ana's hand, and Bo's up and down").toHaveLength(3);
});

it("goes on when the disk is full", async () => {
  const { host, ana } = await meeting();
  const keepRoom = vi.spyOn(rooms.store, "keepRoom").mockImplementation(() => {
    throw new Error("The disk is full");
  });
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  // Any change will do that makes the room write its state. The poll then makes sure that the
  // write has really failed before the room is tested.
  await ana.ask("downHand");
  await expect.poll(() => log).toHaveBeenCalled();
  expect(await host.send("getAllGroups")).toMatchObject({ success: true });
  keepRoom.mockRestore();
  log.mockRestore();
});

it("ends for everyone, is not live then, and keeps who was there", async () => {
  const { host, ana, bo } = await meeting();
  // Leaves before the end, so that Bo has an end time in the list while the others have none.
  bo.socket.disconnect();
  await ana.hears("peerClosed");
  expect((await host.ask("getAttendeeList")).data).toMatchObject([
    { peerName: "Person host0000", email: "hanna@vimo.test", isHost: true, endTime: null },
    { peerName: "Person ana00000", isCoHost: true, endTime: null },
    { peerName: "Person bo000000", isHost: false, endTime: expect.any(Number) as number },
  ]);
  await host.ask("endMeeting");
  expect(await ana.hears("meetingEnded")).toEqual({ message: "The host has ended this event." });
  expect(rooms.store.keptRooms()).toEqual([]);
  // The open room is gone from the store, but the occurrence remains, with its visits in the order
  // of arrival; the hand is Ana's.
  expect(rooms.store.occurrencesOf(7)).toMatchObject([
    { endTime: expect.any(Number) as number, visits: [{}, { totalHandRaised: 1 }, {}] },
  ]);
  const late = rooms.person("late0000");
  const hour = 60 * 60_000;
  // Moves the event to other times and asks how a newcomer is answered. Without a second argument
  // it lasts one hour.
  const status = (startTime: number, endTime = startTime + hour) => {
    rooms.save({ startTime, endTime });
    return late.send("getRoomStatus");
  };
  const moved = Date.now() + 60_000;
  expect(await status(moved), "a rehearsal").toMatchObject({
    error: "NOT_LIVE",
    errorCode: "NOT_LIVE",
    details: { startTime: moved },
  });
  // Planned to end in 59 minutes, but the host has ended it, so it is over for good. With an end
  // 20 hours ahead, as below, only this day is over, and the event can still be cancelled.
  expect(await status(Date.now() - 60_000)).toMatchObject({ error: "NOT_LIVE", errorCode: "ENDED" });
  expect(rooms.runningEvents().isOver("100"), "it sells no tickets any more").toBe(true);
  expect(await status(Date.now() - 60_000, Date.now() + 20 * hour), "the first day").toMatchObject({
    errorCode: "DESERTED",
  });
  expect(rooms.runningEvents().isOver("100"), "the second day can be cancelled").toBe(false);

  const slept = rooms.person("host0000", { token: hostToken });
  // Says that the page knew the event from before. Even the host's page must not open it again
  // that way.
  const registration = { ...slept.registration, isNewEvent: false };
  expect(await slept.send("REGISTER_PEER", registration)).toMatchObject({ errorCode: "NOT_LIVE" });
});

it("may go on until its planned end when everybody has left for a break", async () => {
  const { host, ana, bo } = await meeting({ emptyRoom: 100 });
  const status = async (endTime: number) => {
    rooms.save({ startTime: Date.now() - 60_000, endTime });
    return (await late.send("getRoomStatus")).errorCode;
  };
  const late = rooms.person("late0000");
  const endAsPlanned = vi.spyOn(rooms.store, "endAsPlanned");
  for (const { socket } of [host, ana, bo]) socket.disconnect();
  // Polls because the room closes only after it has been empty for a while. Until the planned end
  // it counts as deserted, not as ended.
  await expect.poll(() => status(Date.now() + 60_000)).toBe("DESERTED");
  expect(rooms.runningEvents().isOver("100"), "nobody hears that it is cancelled").toBe(true);
  // Now the planned end has passed, which turns the same event from deserted into ended.
  expect(await status(Date.now() - 1)).toBe("ENDED");
  expect(endAsPlanned, "the next event can take its ID").toHaveBeenCalledOnce();
});

it("isn't over because its host has looked in before anybody came", async () => {
  rooms = await startRooms({ startTime: Date.now() - 60_000 }, { emptyRoom: 300 });
  const [host, ana] = [rooms.person("host0000", { token: hostToken }), rooms.person("ana00000")];
  await host.join();
  host.socket.disconnect();
  // The start has passed and the room was open, but just the host was in it. Newcomers hear that
  // it isn't live yet, not that it was deserted or has ended.
  await expect.poll(() => ana.send("getRoomStatus")).toMatchObject({ errorCode: "NOT_LIVE" });
});

it("counts nobody as there from the moment they were lost, however long the back end was away", async () => {
  const { host, ana } = await meeting({ graceAfterRestart: 200 });
  await Promise.all([rooms.restart(), host.reconnects()]);
  // Taken before the grace for people who don't return has run out.
  const restartedAt = Date.now();
  // Switched off first, as the page would otherwise reconnect by itself. Closing the engine then
  // breaks the line without the goodbye that `socket.disconnect()` sends.
  ana.socket.io.reconnection(false);
  ana.socket.io.engine.close();
  await host.join();
  await host.hears("peerClosed");
  const { data } = await host.ask("getAttendeeList");
  const [, { endTime }] = data as [unknown, { endTime: number }];
  // The host hears of the departure only after the grace, yet Ana's visit must have ended no later
  // than the restart.
  expect(endTime).toBeLessThanOrEqual(restartedAt);
});

it("lets nobody into an event that ended while they were on the way in", async () => {
  const { host } = await meeting();
  const late = rooms.person("late0000");
  await late.register();
  await host.ask("endMeeting");
  const entry = { device: { flag: "web" }, rtpCapabilities: null, isViewOnly: false };
  expect(await late.send("joinRoom", entry)).toMatchObject({ success: false, error: "NOT_LIVE" });
  // The late attempt must not bring the room back into the store.
  expect(rooms.store.keptRooms()).toEqual([]);
});

it("waits for who reloads the page, alone in the event", async () => {
  rooms = await startRooms();
  const host = rooms.person("host0000", { token: hostToken });
  await host.join();
  const message = { id: "message1", text: "Agenda", type: "text", fileContentType: "nothing" };
  await host.ask("sendEveryOneMessage", { message });
  host.socket.disconnect();
  host.socket.connect();
  // The message was in the room before the reload, so finding it shows that the same room was
  // still open.
  expect((await host.join()).chatMessages).toMatchObject([{ text: "Agenda" }]);
});

it("ends when nobody comes, and waits longer where everybody lost the connection, also through a restart", async () => {
  // An empty room closes after 300, but after 5000 if its people lost the line. The pause of 600
  // in `isOpen` lies between the two.
  rooms = await startRooms({}, { emptyRoom: 300, lostPeople: 5000, grace: 5, graceAfterRestart: 5 });
  const late = rooms.person("late0000");
  const hasEnded = () => expect.poll(() => late.send("getRoomStatus")).toMatchObject({ error: "NOT_LIVE" });
  const host = rooms.person("host0000", { token: hostToken });
  // First case: the host has registered but never joined, so nobody has come.
  await host.register();
  host.socket.disconnect();
  await hasEnded();

  host.socket.connect();
  await host.join();
  // Second case: the host was in and said goodbye, which gets the short wait as well.
  host.socket.disconnect();
  await hasEnded();

  host.socket.connect();
  await host.join();
  // Third case: the line breaks without a goodbye, and now the longer wait applies, before and
  // after the restart.
  host.socket.io.reconnection(false);
  host.socket.io.engine.close();
  const isOpen = async () => {
    await new Promise((done) => setTimeout(done, 600));
    expect(await late.send("getRoomStatus")).toMatchObject({ success: true });
  };
  await isOpen();
  const back = late.reconnects();
  await rooms.restart();
  await back;
  await isOpen();
  // The longer wait has an end, too.
  await hasEnded();
});

it("shows a guest once in the lobby who has closed the browser there and opened the link anew", async () => {
  const { host } = await meeting();
  await host.ask("updateLockLobbyStatus", true);
  const [before, anew] = [rooms.person("before00"), rooms.person("anew0000")];
  await before.join();
  before.socket.io.reconnection(false);
  before.socket.io.engine.close();
  // Waits until the back end has noticed the broken line: the earlier page still has its place,
  // but no socket.
  await expect.poll(() => rooms.runningEvents().personOf(before.place, outsideToo).person.socket).toBeNull();
  const { peerDisplayName } = before.registration;
  // Registers by hand, because the new page has to give the same display name as the first one
  // although its ID differs.
  await anew.ask("REGISTER_PEER", { ...anew.registration, peerDisplayName });
  await anew.ask("joinRoom", { device: { flag: DeviceKind.Web }, rtpCapabilities: null, isViewOnly: false });
  expect(await host.hears("peerClosed")).toEqual({ peerId: before.id });
});

it("waits for nobody who lost the line on one page and said goodbye on another", async () => {
  rooms = await startRooms({}, { emptyRoom: 100, grace: 5 });
  const [laptop, phone, late] = [
    rooms.person("laptop00", { token: hostToken }),
    rooms.person("phone000", { token: hostToken }),
    rooms.person("late0000"),
  ];
  await laptop.join();
  laptop.socket.io.reconnection(false);
  laptop.socket.io.engine.close();
  // The same account on a second page. Its goodbye counts for the person, so the laptop's lost
  // line doesn't earn the room the longer wait.
  await phone.join();
  phone.socket.disconnect();
  await expect.poll(() => late.send("getRoomStatus")).toMatchObject({ error: "NOT_LIVE" });
});

it("waits for who lost the line, however many events somebody else opens and deserts", async () => {
  const { host, ana, bo } = await meeting();
  for (const { socket } of [host, ana, bo]) socket.disconnect();
  const runningEvents = rooms.runningEvents();
  for (let number = 0; number < 1100; number++)
    runningEvents.open(`deserted ${String(number)}`, { userId: 2 } as EventRecord);
  expect(runningEvents.isRunning("deserted 50")).toBe(false);
  expect(runningEvents.isRunning("deserted 1099")).toBe(true);
  host.socket.connect();
  // `meeting` switched this on, so it shows that the host is back in the same room and not in a
  // new one.
  expect((await host.join()).isBreakoutRoomEnabled).toBe(true);
});

it("opens no team's room for a player who comes back to the tournament in the morning", async () => {
  rooms = await startRooms({ isTournamentMode: 1 });
  const player = rooms.person("player00", { token: guestToken });
  const { peerId, peerDisplayName, password, token, secret } = player.registration;
  const newcomer = { peerId, peerDisplayName, password, token, secret };
  await player.ask("GAME_REGISTER_PEER", { ...newcomer, tournamentId: "100", isNewTournament: false });
  const team = { teamId: "101", token };
  // With `isBack` the request may only lead into a room that is open, and none is. Without it, the
  // same request succeeds.
  expect(await player.send("joinTeamInTournament", { ...team, isBack: true })).toMatchObject({ errorCode: "NOT_LIVE" });
  await player.ask("joinTeamInTournament", team);
});
