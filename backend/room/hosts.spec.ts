/*
 * Checks what hosts can do to people in a room: mute them, ban them from the chat, lend them a
 * role, the microphone or the right to record, and how long this lasts when people reload or use
 * several devices. Each test starts with new rooms in which the host, Ana and Bo have met. Tests
 * use `send` where a refusal may come back and `ask` where the request has to work. `hears` waits
 * for a message, while `heard` looks at what has come so far, so a test waits for something else
 * before it expects silence.
 */
import { afterEach, beforeEach, expect, it } from "vitest";
import { guestToken, newcomerToken, startRooms, type Person } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
let host: Person;
let ana: Person;
let bo: Person;

beforeEach(async () => {
  rooms = await startRooms({}, { reload: 500 });
  ({ host, ana, bo } = await rooms.meet());
});
afterEach(() => rooms.close());

it("mutes everyone but hosts, and who comes later too, until the host allows speaking again", async () => {
  await host.ask("makeCoHost", { peerId: ana.id });
  await host.ask("muteAllPeers");
  // Waiting for Bo's message shows that the muting has gone out; only then does Ana's empty list
  // mean something.
  await bo.hears("mutePeer");
  expect(await ana.heard("mutePeer")).toEqual([]);
  const late = rooms.person("late0000");
  expect(await late.join()).toMatchObject({ isMutedAll: true, me: { isMutedByHost: true } });
  await host.ask("allowToUnmuteAll");
  await bo.hears("allowToUnmutePeer");
  await late.hears("allowToUnmutePeer");
});

it("lets a person record once a host allowed it", async () => {
  expect(await bo.send("enableRecording")).toMatchObject({ errorCode: "NOT_ALLOWED" });
  await bo.ask("recordAccessRequest");
  expect(await host.hears("newRecordAccessRequest")).toEqual({ peerId: bo.id });
  expect(await ana.heard("newRecordAccessRequest")).toEqual([]);
  await host.ask("makeCoHost", { peerId: ana.id });
  // The request was made before Ana had the role, so it must still be open and be passed on to
  // her.
  expect(await ana.hears("newRecordAccessRequest"), "asked before she led").toEqual({ peerId: bo.id });
  await host.ask("recordAllow", { id: bo.id, value: "access" });
  // The other hosts learn that the request is settled, and how.
  expect(await ana.hears("recordAccessRequestCancelled")).toEqual({ peerId: bo.id, recRole: "access" });
  expect(await bo.hears("recordAllow")).toEqual({ value: "access" });
  expect(await bo.ask("enableRecording")).toMatchObject({ totalRecordCount: 1 });
  // Losing the connection ends the recording, and the count falls from 1 back to 0.
  bo.socket.disconnect();
  expect(await host.hears("recordingStopped")).toEqual({ peerId: bo.id, totalRecordCount: 0 });
});

// The columns are recValue, the recRole expected afterwards, and whether Ana is recording. With
// recValue true she loses access even in mid-recording; with false she keeps it only while she
// records.
it.each([
  [true, "remove", true],
  [false, "initial", false],
  [false, "access", true], // the recording goes on
])("takes recording access back with the co-host's role: %s, %s", async (recValue, recRole, isRecording) => {
  await host.ask("makeCoHost", { peerId: ana.id });
  expect(await ana.hears("setCoHostStatus")).toEqual({ status: true, recRole: "access" });
  if (isRecording) await ana.ask("enableRecording");
  // Drops the message about gaining the role, or the next `hears` could be satisfied by that one.
  ana.forget();
  await host.ask("removeCoHost", { peerId: ana.id, recValue });
  expect(await ana.hears("setCoHostStatus")).toEqual({ status: false, recValue, recRole });
});

it("keeps one vote a person, and shows newcomers what stands", async () => {
  await ana.ask("updateReactionsStatus", { reactionType: "upvote", status: true });
  // The second vote replaces the first, so a newcomer sees only the downvote.
  await ana.ask("updateReactionsStatus", { reactionType: "downvote", status: true });
  await bo.ask("raiseHand");
  await host.ask("lowerAllHands");
  await bo.hears("lowerAllHands");
  const { peers } = await rooms.person("late0000").join();
  // The order is host, Ana, Bo; the empty object accepts whatever the host's entry holds.
  expect(peers).toMatchObject([{}, { isUpVote: false, isDownVote: true }, { isRaiseHand: false }]);
});

it("lowers the hand of who comes onto the stage, also on their own page", async () => {
  await host.ask("switchEventManage", "conference");
  await ana.ask("raiseHand");
  await host.ask("addPeerToGroup", { gId: "stage000", peerId: ana.id, isPanelGroup: true });
  const lowered = { peerId: ana.id, mode: false };
  expect(await ana.hears("peerRaiseHandChanged")).toMatchObject(lowered);
  // Looks at the latest message only, as the host has also heard Ana raise her hand earlier.
  const told = async () => (await host.heard("peerRaiseHandChanged")).at(-1);
  expect(await told()).toMatchObject(lowered);
  await ana.ask("raiseHand");
  expect(await told(), "who stands there may ask, too").toMatchObject({ mode: true });
});

it("leaves the passed microphone with who reloads, and takes it back from who stays away", async () => {
  await host.ask("switchEventManage", "conference");
  await host.ask("passMicToPeer", { peerId: bo.id });
  expect(await ana.hears("micPeerChanged")).toEqual({ micPeerId: bo.id });
  // From here on, Ana's list shows whether the microphone changed hands during the reload.
  ana.forget();
  bo.socket.disconnect();
  // Bo may only return once the room has noticed that he is gone, or no absence would be tested.
  await ana.hears("peerClosed");
  bo.socket.connect();
  expect(await bo.join()).toMatchObject({ micPeerId: bo.id });
  expect(await ana.heard("micPeerChanged")).toEqual([]);
  bo.socket.disconnect();
  // This time Bo doesn't come back, so the microphone becomes free.
  expect(await ana.hears("micPeerChanged")).toEqual({ micPeerId: null });
});

it("takes from a person on all their devices what a host takes on one", async () => {
  // The same token under two ids makes them two devices of one person.
  const [laptop, phone] = [
    rooms.person("cy000000", { token: guestToken }),
    rooms.person("cy111111", { token: guestToken }),
  ];
  await laptop.join();
  await host.ask("makeCoHost", { peerId: laptop.id });
  expect(await phone.join()).toMatchObject({ isCoHost: true });
  await host.ask("removeCoHost", { peerId: laptop.id, recValue: false });
  expect(await phone.hears("setCoHostStatus")).toMatchObject({ status: false });
  for (const request of ["muteAllPeers", "enableRecording"])
    expect(await phone.send(request)).toMatchObject({ errorCode: "NOT_ALLOWED" });

  const message = { id: "message1", text: "Hello", type: "text", fileContentType: "nothing" };
  // The same message is refused under the ban and accepted after it. The ban was set on the laptop
  // and is lifted on the phone.
  const write = () => phone.send("sendEveryOneMessage", { message });
  await host.ask("banPeerFromChat", { peerId: laptop.id });
  expect(await write()).toMatchObject({ errorCode: "BANNED" });
  await host.ask("unbanPeerFromChat", { peerId: phone.id });
  expect(await write()).toMatchObject({ success: true });
  await host.ask("recordAllow", { id: phone.id, value: "access" });
  // Access was given to the phone, but it is the laptop that records.
  await laptop.ask("enableRecording");
});

it("lets former co-hosts record what all others may by now", async () => {
  await host.ask("recordHostAccess", { toggleButton: true, value: true });
  await host.ask("makeCoHost", { peerId: ana.id });
  // Ana has the role again at the end and no longer records, so each call starts from the same
  // position.
  const mayRecordWithoutRole = async (value: boolean) => {
    await host.ask("recordHostAccess", { toggleButton: value, value });
    await host.ask("removeCoHost", { peerId: ana.id, recValue: false });
    const { success } = await ana.send("enableRecording");
    if (success) await ana.ask("disableRecording");
    await host.ask("makeCoHost", { peerId: ana.id });
    return success;
  };
  expect(await mayRecordWithoutRole(false)).toBe(false);
  expect(await mayRecordWithoutRole(true)).toBe(true);
});

it.each([
  ["proved", guestToken],
  ["typed", newcomerToken],
])("leaves a role with who comes anew after a host muted their other device: address %s", async (_, token) => {
  const [laptop, phone] = ["laptop00", "phone000"].map((id) => rooms.person(id, { token })) as [Person, Person];
  for (const device of [laptop, phone]) await device.join();
  await host.ask("makeCoHost", { peerId: laptop.id });
  await host.ask("mutePeer", { peerId: phone.id });
  await host.ask("recordAllow", { id: phone.id, value: "access" });
  laptop.socket.disconnect();
  const again = rooms.person("laptop11", { token });
  // The phone was muted, yet the new laptop is not, because the role came along with it.
  expect(await again.join(), "heard, as they could unmute themselves").toMatchObject({
    isCoHost: true,
    me: { isMutedByHost: false },
  });
  await host.ask("removeCoHost", { peerId: again.id, recValue: false });
  const tablet = rooms.person("tablet00", { token });
  // Without the role the muting of the phone counts again, even on a device that was never muted
  // itself.
  expect((await tablet.join()).me).toMatchObject({ isCoHost: false, isMutedByHost: true });
  await host.ask("kickOutPeer", { peerId: tablet.id });
  // Removing the tablet shuts out the person, so another device can't even register.
  expect(await rooms.person("laptop22", { token }).register()).toMatchObject({ errorCode: "REMOVED" });
});

it("does to a person what hosts did, whatever window they come in", async () => {
  const cy = rooms.person("cy000000", { token: guestToken });
  await cy.join();
  await host.ask("makeCoHost", { peerId: cy.id });
  await host.ask("banPeerFromChat", { peerId: cy.id });
  const other = rooms.person("cy111111", { token: guestToken });
  expect(await other.join()).toMatchObject({ isCoHost: true, me: { isChatBannedByHost: true } });

  const isAwayWhile = async (happens: () => Promise<unknown>) => {
    // Without this, the second call would find the `peerClosed` of the first and go on too early.
    host.forget();
    cy.socket.disconnect();
    await host.hears("peerClosed");
    await happens();
    cy.socket.connect();
    return cy.join();
  };
  // The role is taken from the other window while this one is away, and must be gone when it
  // returns.
  expect(await isAwayWhile(() => host.ask("removeCoHost", { peerId: other.id, recValue: false }))).toMatchObject({
    isCoHost: false,
  });
  await host.ask("makeCoHost", { peerId: cy.id });
  expect(await isAwayWhile(() => Promise.resolve())).toMatchObject({ isCoHost: true });
});
