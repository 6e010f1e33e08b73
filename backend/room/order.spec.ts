/*
 * Tries out how hosts keep order in a room: bans, mutes, removals and the marks on messages, and
 * what becomes of them when a guest comes back. `meeting` starts the rooms for a test and gives
 * its people, who then send requests, listen for notices and join again to read what the room
 * shows them. `rooms` is shared with `comesAgain` and the closing hook, so a test calls `meeting`
 * before anything else.
 */
import { afterEach, expect, it } from "vitest";
import { ProducerKind } from "../../protocol/enumerations.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { guestToken, type Person, startRooms } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
afterEach(() => rooms.close());

async function meeting(event?: Parameters<typeof startRooms>[0]) {
  rooms = await startRooms(event);
  return rooms.meet();
}

/** A guest who leaves, and joins again in the same window. */
async function comesAgain(guest: Person, id: string) {
  // The secret stays and the id changes, so the room can know the window though the peer is new.
  // What `join` gives is spread beside `again`, and tests read the snapshot's fields directly.
  guest.socket.disconnect();
  const again = rooms.person(id, { secret: guest.place.secret });
  return { again, ...(await again.join()) };
}

const text = (id: string, words: string) => ({
  message: { id: id.padEnd(8, "0"), text: words, type: "text", fileContentType: "nothing" },
});

it("marks what hosts write, whoever has taken their name", async () => {
  const { host, ana, bo } = await meeting();
  for (const [person, id] of [
    [host, "m1"],
    [ana, "m2"],
  ] as const) {
    // Both the host and Ana claim `isByHost` and the same name, so a true mark on Ana's message
    // would show that the room believed its sender.
    const forged = { ...text(id, "No homework today").message, isByHost: true, userName: "Person host0000" };
    await person.ask("sendEveryOneMessage", { message: forged });
    await person.ask("sendGroupMessage", { message: forged });
    await person.ask("sendPrivateMessage", { message: { ...forged, textType: "text", destId: bo.id } });
  }
  const marksOf = (snapshot: RoomSnapshot) =>
    [snapshot.chatMessages, snapshot.groupchatMessages, snapshot.chatPriMessages].map((list) =>
      list?.toSorted((one, other) => one.id.localeCompare(other.id)).map(({ isByHost }) => isByHost),
    );
  const all = [
    [true, false],
    [true, false],
    [true, false],
  ];
  expect(marksOf(await bo.join())).toEqual(all);
  // The wait for Bo's reconnect starts along with the restart, not after it, so that it isn't
  // missed. Joining afterwards shows that the marks outlast the restart.
  await Promise.all([rooms.restart(), bo.reconnects()]);
  expect(marksOf(await bo.join())).toEqual(all);
});

it("leaves with a guest's window what hosts have taken, and not what they gave", async () => {
  const { host, ana, bo } = await meeting();
  await host.ask("recordHostAccess", { toggleButton: true, value: true });
  await host.ask("banPeerFromChat", { peerId: bo.id });
  await host.ask("mutePeer", { peerId: bo.id });
  await host.ask("makeCoHost", { peerId: ana.id });
  // The co-host role was given, so it doesn't follow the secret to the new id.
  expect((await comesAgain(ana, "ana11111")).isCoHost).toBe(false);

  const { again, ...second } = await comesAgain(bo, "bo111111");
  expect(second).toMatchObject({
    me: { isChatBannedByHost: true, isMutedByHost: true, isVideoDisabledByHost: false },
    isRecordPermission: true,
  });
  for (const request of ["sendEveryOneMessage", "sendGroupMessage"])
    expect(await again.send(request, text("m1", "Me again")), "both reach everybody").toMatchObject({
      errorCode: "BANNED",
    });
  await host.ask("boardHostAccess", { id: host.id, value: true });
  const question = { message: { text: "Me again" } };
  expect(await again.send("sendQAMessageToEveryone", question)).toMatchObject({ errorCode: "BANNED" });

  await host.ask("unbanPeerFromChat", { peerId: again.id });
  await host.ask("allowToUnmutePeer", { peerId: again.id });
  const { again: next, ...third } = await comesAgain(again, "bo222222");
  expect(third.me).toMatchObject({ isChatBannedByHost: false, isMutedByHost: false });
  // Recording was allowed at the start and still held for the second visit. Taken from this one
  // guest, it stays taken under the next id with the same secret.
  await host.ask("recordAllow", { id: next.id, value: "remove" });
  expect((await comesAgain(next, "bo333333")).isRecordPermission).toBe(false);
});

it("keeps out a guest's window, but not its owner who signs in, until a host lets them in again", async () => {
  const { host, ana, bo } = await meeting({ isStudioMode: true, broadcasterEmailId: "hanna@vimo.test" });
  await host.ask("kickOutPeer", { peerId: bo.id });
  expect(await host.hears("peerClosed")).toEqual({ peerId: bo.id, isRemoved: true });
  expect(await ana.hears("peerClosed"), "only who makes the programme learns why").toEqual({ peerId: bo.id });
  const { secret } = bo.place;
  // A new id with the old secret is still refused, while the same secret together with an
  // account's token gets in.
  expect(await rooms.person("bo111111", { secret }).register()).toMatchObject({ errorCode: "REMOVED" });
  await rooms.person("bo222222", { secret, token: guestToken }).join();

  expect(await ana.send("letInAgain", { peerId: bo.id })).toMatchObject({ errorCode: "NOT_ALLOWED" });
  await host.ask("letInAgain", { peerId: bo.id });
  await rooms.person("bo333333", { secret }).join();
});

it("puts out who reloads the page while their host is asked", async () => {
  const { host, bo } = await meeting();
  bo.socket.disconnect();
  // Waiting for this makes sure that the removal meets somebody who is already away.
  await host.hears("peerClosed");
  await host.ask("kickOutPeer", { peerId: bo.id });
  bo.socket.connect();
  expect(await bo.register()).toMatchObject({ errorCode: "REMOVED" });
});

it("lets nobody escape their host's press by leaving and coming back all the time", async () => {
  const { bo } = await meeting();
  const answers = [];
  for (let time = 1; time <= 6; time++) {
    answers.push(await bo.send("REGISTER_PEER", { ...bo.registration, peerDisplayName: `Bo ${String(time)}` }));
    await bo.send("joinRoom", { device: { flag: "web" }, rtpCapabilities: null, isViewOnly: false });
  }
  // Six tries, with a new name each time: two are turned away for trying too often, four are not.
  expect(answers.filter(({ errorCode }) => errorCode === "TOO_MANY_ATTEMPTS")).toHaveLength(2);
});

it("shows nobody as speaking whom a host has muted", async () => {
  const { host, ana, bo } = await meeting();
  await host.ask("mutePeer", { peerId: bo.id });
  await bo.ask("voiceActivity", { peerID: bo.id, audioVolume: 9 });
  expect(await ana.hears("newVoiceActivities")).toEqual({ [bo.id]: 0 });
});

it("lets no guest keep the host from hearing them", async () => {
  const { host, ana, bo } = await meeting();
  const neighbours = async () => Promise.all([host, ana, bo].map(async (one) => (await one.join()).neighbours));
  await ana.ask("changeEchoCancellationState", { peerId: host.id, isBeside: true });
  await ana.ask("changeEchoCancellationState", { peerId: bo.id, isBeside: true });
  expect(await host.heard("echoCancellationStateChanged")).toEqual([]);
  // In the order host, Ana, Bo. Ana's mark beside Bo counts on both sides, while her mark beside
  // the host shows in her own list and not in the host's.
  expect(await neighbours()).toEqual([[], [host.id, bo.id], [ana.id]]);

  await host.ask("changeEchoCancellationState", { peerId: ana.id, isBeside: true });
  expect(await ana.heard("echoCancellationStateChanged"), "each turns a mark round").toHaveLength(2);
  expect(await neighbours()).toEqual([[ana.id], [host.id, bo.id], [ana.id]]);
  // Ending it works from the guest's side: the host loses Ana and Ana loses the host, while Ana
  // and Bo stay beside each other.
  await ana.ask("changeEchoCancellationState", { peerId: host.id, isBeside: false });
  expect(await neighbours()).toEqual([[], [bo.id], [ana.id]]);
});

it("shows who comes back under another name as somebody else, who doesn't listen on unseen", async () => {
  const { host, ana, bo } = await meeting();
  await ana.produce("audio", ProducerKind.Mic);
  await bo.ask("createWebRtcTransport", { direction: "recv" });
  await bo.ask("connectConsumer", { peerId: ana.id, connectionType: ProducerKind.Mic });
  // Everything but the name stays the same, and that alone makes this somebody else: the host
  // hears that the old person is closed, and the consumer opened under the old name ends.
  const renamed = { ...bo.registration, peerDisplayName: "Ms Miller" };
  expect(await bo.send("REGISTER_PEER", renamed)).toMatchObject({ success: true });
  expect(await host.hears("peerClosed")).toEqual({ peerId: bo.id });
  expect(await bo.heard("consumerClosed")).toHaveLength(1);
});
