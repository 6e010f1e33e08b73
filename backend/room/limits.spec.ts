/*
 * Checks the bounds on what people may send and on how often and how much a room tells. Some tests
 * run real rooms with connected people, kept in the shared variable and closed after each test.
 * Others build a bare Room on a faked server, whose emit records each telling along with its
 * readers and can be made slow on purpose. A slow telling makes the room hold back the next
 * notices, and the tests check that these arrive bundled, in order and before any answer that
 * follows them.
 */
import type { Server, Socket } from "socket.io";
import { afterEach, expect, it, vi } from "vitest";
import { GroupLayout, ReactionKind } from "../../protocol/enumerations.ts";
import { forHosts, usualLimits } from "../../protocol/room/message.ts";
import { newPeerRecord } from "../../protocol/room/peer-record.ts";
import { SOCK_NOTIFICATION } from "../../protocol/room/room.ts";
import { Part, Shares } from "../brakes/shares.ts";
import { Member } from "./member.ts";
import { startRooms } from "./room-fixture.ts";
import { Room, roomTimes } from "./room.ts";

let rooms: Awaited<ReturnType<typeof startRooms>> | undefined;
afterEach(async () => {
  await rooms?.close();
  rooms = undefined;
});

/** A room without its topics, and a hall that comes to it. */
function roomWith(people: number, memory = Infinity) {
  const emit = vi.fn();
  // The readers are handed to emit as a third argument, so that a test can see for whom a notice
  // was.
  const to = (readers: string[]) => ({ emit: (name: string, notice: object) => void emit(name, notice, readers) });
  const part = new Part(new Shares(memory), "the host");
  const room = new Room(
    "1",
    { layout: GroupLayout.Square },
    { to, in: () => ({ disconnectSockets: () => {} }) } as unknown as Server,
    roomTimes,
    part,
  );
  const hall = Array.from({ length: people }, (_, index) => {
    const id = `person${String(index).padStart(2, "0")}`;
    const identity = { secretHash: id, userId: null, email: "", provedEmail: "", accessCode: "", network: "10.0.0.1" };
    const member = new Member(newPeerRecord(id, id), identity);
    // This only makes a person known to the room and gives them a connection. They are inside once
    // a test calls enter, so each test decides who is.
    room.connect(member, { id, emit: () => {}, join: () => {} } as unknown as Socket);
    return member;
  });
  return { room, hall, emit };
}

/**
 * Each "ä" is one letter but two bytes in UTF-8, so 20,000 of them weigh about 40,000 bytes.
 */
const message = (letters: number) => ({
  message: { id: crypto.randomUUID(), text: "ä".repeat(letters), type: "text", fileContentType: "text" },
});

it("refuses in words what is longer than its request may be, and hears what comes after it", async () => {
  rooms = await startRooms();
  const { ana, bo } = await rooms.meet();
  // How long a request may be depends on its kind: 3000 letters are too many for a raised hand,
  // while a message may have 20,000. The message that succeeds last shows that a refusal leaves
  // the connection open.
  expect(await ana.send("raiseHand", { nothing: "x".repeat(3000) })).toMatchObject({ errorCode: "TOO_LONG" });
  expect(await ana.send("sendEveryOneMessage", message(60_000))).toMatchObject({ errorCode: "TOO_LONG" });
  expect(await ana.send("sendEveryOneMessage", message(20_000))).toMatchObject({ success: true });
  expect(await bo.hears("newEveryOneChatMessage")).toMatchObject({ message: { text: "ä".repeat(20_000) } });
});

it("lets everybody do one thing as often as people do, and hosts more often", async () => {
  rooms = await startRooms();
  const { host, ana } = await rooms.meet();
  for (const [person, most] of [
    [ana, usualLimits.times],
    [host, usualLimits.times * forHosts],
  ] as const) {
    // Five more than allowed are sent at once, and exactly five have to fail. For the host the
    // allowance is multiplied first.
    const answers = await Promise.all(Array.from({ length: most + 5 }, () => person.send("raiseHand")));
    expect(answers.filter(({ success }) => success)).toHaveLength(most);
  }
});

it("tells everybody a long list less often than a short one", async () => {
  rooms = await startRooms();
  await rooms.meet();
  const room = rooms.runningEvents().get("100")?.room;
  const toldAt: number[] = [];
  const tellSoon = room?.soon(10, () => {
    // The time is noted before the telling, so what the first telling costs falls between the two
    // times.
    toldAt.push(performance.now());
    room.tellAll("meetingEnded", { message: "x".repeat(1_000_000) });
  });
  while (toldAt.length < 2) {
    // Asks again every few milliseconds. When the callback really runs is up to the room, which
    // stretches the 10 milliseconds given above after a telling as large as this.
    tellSoon?.();
    await new Promise((done) => setTimeout(done, 5));
  }
  const [first = 0, second = 0] = toldAt;
  expect(second - first, "three million letters for three pages").toBeGreaterThan(550);
});

it("tells a room of a hall that leaves as of one", async () => {
  const { room, hall, emit } = roomWith(60);
  await Promise.all(hall.map((member) => room.enter(member)));
  emit.mockClear();
  // One person stays, as there would be nobody to tell otherwise. The 59 who leave have to share
  // fewer than ten tellings.
  for (const member of hall.slice(1)) room.goodbye(member);
  await expect.poll(() => room.members.size).toBe(1);
  expect(emit.mock.calls.length).toBeLessThan(10);
  room.close();
});

it("tells together what a hall does at once, and before what comes after it", async () => {
  const { room, hall, emit } = roomWith(3);
  await Promise.all(hall.map((member) => room.enter(member)));
  room.tellAll("lowerAllHands"); // also to newcomers
  emit.mockReset();
  emit.mockImplementation(() => {
    // Blocks instead of waiting, so that the room itself sees how long its telling took and rests
    // afterwards.
    for (const began = performance.now(); performance.now() - began < 20;); // takes as long as telling thousands
  });
  const [me] = hall as [Member];
  for (let time = 0; time < 10; time++) {
    room.tellOthers(me, "peerRaiseHandChanged", { peerId: me.id, mode: !(time % 2) });
    room.tell(me, "letIn"); // what one person is told sends all others nothing
  }
  // Only the first hand has gone out. The other nine wait while the room rests.
  expect(emit).toHaveBeenCalledOnce();
  room.tellAll("lowerAllHands");
  const told = emit.mock.calls.map(([, notice]) => notice as { type: string; data?: unknown[] });
  // The second tellAll sends off what has waited. The others get ten notices as one: the nine
  // hands and lowerAllHands. The first person gets lowerAllHands alone.
  expect(told.map(({ type, data }) => [type, data?.length])).toEqual([
    ["peerRaiseHandChanged", undefined],
    ["lowerAllHands", undefined], // news for me, who knows of my own hand
    ["several", 10],
  ]);
  room.close();
});

it("tells of who comes before what they do, also while a hall is busy", async () => {
  const { room, hall, emit } = roomWith(4);
  const [ana, bo, cy, di] = hall as [Member, Member, Member, Member];
  for (const member of [ana, bo]) await room.enter(member);
  room.tellAll("lowerAllHands"); // also to newcomers
  emit.mockReset();
  emit.mockImplementation(() => {
    for (const began = performance.now(); performance.now() - began < 50;); // takes as long as telling thousands
  });
  for (const member of [cy, di]) {
    await room.enter(member);
    room.tellOthers(member, "peerRaiseHandChanged", { peerId: member.id, mode: true });
  }
  const told = () =>
    emit.mock.calls.flatMap(([, notice, readers]) => {
      const { type, data } = notice as { type: string; data: { type: string }[] };
      // Readers get different bundles, so only Ana's are looked at. Bundles are unpacked, since
      // only the order counts here, not how the notices were packed.
      if (!(readers as string[]).includes(ana.id)) return [];
      return type === "several" ? data.map((one) => one.type) : type;
    });
  await expect.poll(told).toEqual(["newPeer", "peerRaiseHandChanged", "newPeer", "peerRaiseHandChanged"]);
  room.close();
});

it("answers after what was told before, also while the room rests, and of who leaves first that they do", async () => {
  rooms = await startRooms();
  const { host, ana, bo } = await rooms.meet();
  const room = rooms.runningEvents().get("100")?.room as Room;
  const heard = () => host.told.map(({ type }) => type).filter((type) => type === "peerReactionChanged");
  // With a rest of a minute, nothing that is held back goes out by itself during the test. What
  // the host hears has been pushed out by the answer to a request.
  vi.spyOn(room, "rest", "get").mockReturnValue(60_000);
  for (const ask of [
    () => host.ask("sendEveryOneMessage", message(1) as never),
    () => host.ask("getAllGroups"),
    () => host.ask("raiseHand"),
  ]) {
    host.forget();
    await bo.ask("updateReactionsStatus", { reactionType: ReactionKind.WaveHand, status: true });
    await bo.ask("updateReactionsStatus", { reactionType: ReactionKind.WaveHand, status: false });
    // Both of Bo's changes are waiting. The host's next request, whichever of the three it is, has
    // to bring them along before its answer.
    expect(heard()).toEqual([]);
    await ask();
    expect(heard()).toHaveLength(2);
  }
  host.forget();
  await new Promise((done) => setTimeout(done, 2 * roomTimes.groupChanges)); // groups are told at once again
  ana.socket.disconnect();
  // Two traces of Ana's leaving, as they appear in the JSON: the notice that names her, and the
  // pair of her id and null in a change of groups. They have to come once each and in this order.
  const goings = [`{"peerId":"${ana.id}"}`, `["${ana.id}",null]`];
  const toldOfAna = async () => {
    // Each poll sends a request, as only an answer brings out what is held back.
    await host.ask("getAllGroups");
    return host.told.flatMap(({ data }) => goings.filter((going) => JSON.stringify(data)?.includes(going)));
  };
  await expect.poll(toldOfAna).toEqual(goings);
});

it("tells nothing over a new connection that was meant for the lost one", async () => {
  const { room, hall } = roomWith(2);
  const [ana, bo] = hall as [Member, Member];
  for (const member of hall) await room.enter(member);
  room.tellAll("lowerAllHands"); // also to newcomers
  vi.spyOn(room, "rest", "get").mockReturnValue(60_000);
  // This waits for Ana when her connection is lost. It has to vanish with it, so the new
  // connection hears only what is told after it was made.
  room.tellOthers(bo, "peerRaiseHandChanged", { peerId: bo.id, mode: true });
  room.loseConnection(ana);
  const emit = vi.fn();
  room.connect(ana, { id: "new", emit, join: () => {} } as unknown as Socket);
  room.tell(ana, "lowerAllHands");
  expect(emit.mock.calls).toEqual([[SOCK_NOTIFICATION, { type: "lowerAllHands" }]]);
  room.close();
});

it("remembers as many who never came in as there is room for", () => {
  // None of the 90 enters, so they are merely remembered. The limited memory has to keep that
  // number down, or people who never come in could fill it.
  const { room } = roomWith(90, 100_000);
  expect(room.knownPeople.length).toBeLessThan(60);
  room.close();
});
