/*
 * Tries out the chat of a room through people who are connected to it. Each test starts its own
 * rooms, lets people write, leave and come back, and then compares what they heard live with what
 * a new join brings them. That covers who may read a message, what is refused, how talks follow
 * somebody to another page, and what remains after a restart or when memory runs short. The
 * variable for the rooms is shared, so a test has to set it before anything else, and it is closed
 * after each test.
 */
import { setTimeout } from "node:timers/promises";
import { afterEach, expect, it } from "vitest";
import { chatSlice } from "../../protocol/room/chat.ts";
import type { GroupRecord } from "../../protocol/room/group-record.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { guestToken, type Person, startRooms } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
afterEach(() => rooms.close());

async function meeting() {
  rooms = await startRooms();
  const { host, ana, bo } = await rooms.meet();
  return [host, ana, bo] as const;
}

/**
 * Ids are filled up to eight characters, so "m1" becomes "m1000000". Using one id twice for the
 * same sender means sending the same message again.
 */
const text = (id: string, words: string) => ({
  message: { id: id.padEnd(8, "0"), text: words, type: "text", fileContentType: "nothing" },
});
const personal = (id: string, words: string, destId: string) => ({
  message: { ...text(id, words).message, textType: "text" as const, destId },
});
/** All that somebody may read, in the parts in which it comes. */
async function partsFor(person: Person) {
  const parts: RoomSnapshot[] = [await person.join()];
  // Each part names in chatFrom the time at which it begins, and the next question asks for what
  // came before that. The loop ends with the part whose chatFrom is null, as nothing older is
  // left. Older parts go to the front, so the result is in order.
  for (let before; (before = parts[0]?.chatFrom);)
    parts.unshift((await person.ask("getEarlierMessages", { before })).data as RoomSnapshot);
  return parts;
}
const wordsOf = (messages: { text: string }[] | undefined) => messages?.map((message) => message.text);

it("brings each message to those it is meant for, and to nobody else", async () => {
  const [host, ana, bo] = await meeting();
  await host.ask("enableBreakoutRoom");
  // From here on Ana is alone in a group, apart from the host and Bo.
  await ana.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "anagroup" });
  const forged = { ...text("m1", "to all"), userName: "The host", srcId: host.id };
  // The name she claims must not arrive: the room puts its own name, id and time for the sender
  // over whatever was written.
  await ana.ask("sendEveryOneMessage", { message: { ...forged.message, userName: "The host" } as never });
  await host.ask("sendGroupMessage", text("m2", "to my group"));
  await host.ask("sendPrivateMessage", personal("m3", "to ana", ana.id));

  expect(await bo.heard("newEveryOneChatMessage")).toMatchObject([
    { message: { text: "to all", userName: "Person ana00000", srcId: ana.id } },
  ]);
  expect(await bo.heard("newGroupChatMessage")).toMatchObject([{ message: { text: "to my group" } }]);
  expect(await bo.heard("newPrivateChatMessage")).toEqual([]);
  expect(await ana.heard("newGroupChatMessage")).toEqual([]);
  // Clears what Bo has heard, so that the empty list below speaks only of the message that
  // follows.
  bo.forget();
  // The group that isn't Ana's new one is the one she has left. A message still meant for it must
  // be refused, not passed on to her present group.
  const [group] = ((await host.ask("getAllGroups")).data as GroupRecord[]).filter(({ id }) => id !== "anagroup");
  const meantForFormer = { ...text("m5", "to the former group"), groupId: group?.id };
  expect(await ana.send("sendGroupMessage", meantForFormer)).toMatchObject({ errorCode: "OTHER_GROUP" });
  await ana.ask("sendGroupMessage", { ...text("m4", "alone in my group"), groupId: "anagroup" });
  expect(await bo.heard("newGroupChatMessage")).toEqual([]);
  expect(await ana.heard("newPrivateChatMessage")).toMatchObject([{ message: { text: "to ana", srcId: host.id } }]);
  expect(await ana.heard("newEveryOneChatMessage")).toEqual([]);
});

it("takes no drawing for a GIF: one that is written into its address can freeze all who see it", async () => {
  const [host, ana, bo] = await meeting();
  const gif = (address: string) => ({
    message: { ...text("m1", address).message, type: "image", fileContentType: "gif" },
  });
  const drawing = "data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg'/>";
  expect(await ana.send("sendEveryOneMessage", gif(drawing))).toMatchObject({ errorCode: "FILE_KIND" });
  expect(await ana.send("sendGroupMessage", gif(drawing))).toMatchObject({ errorCode: "FILE_KIND" });
  // In a private message textType says what it is, and the check for a GIF takes its type from
  // there.
  const message = { ...gif(drawing).message, textType: "image" as const, destId: host.id };
  expect(await ana.send("sendPrivateMessage", { message })).toMatchObject({ errorCode: "FILE_KIND" });
  // Bears the same id as the refused ones. Those were not kept, so it doesn't count as a
  // repetition and reaches Bo as the only one.
  await ana.ask("sendEveryOneMessage", gif("https://gifs.example.com/tea.gif"));
  expect(await bo.heard("newEveryOneChatMessage")).toHaveLength(1);
});

it("brings what was missed, once and in order, also over a restart", async () => {
  const [host, ana, bo] = await meeting();
  await ana.ask("sendEveryOneMessage", text("m1", "one"));
  expect(rooms.store.keptItems("100", "everyone"), "kept before the answer").toHaveLength(1);
  // The host writes both messages while Ana's connection is down, so only the next join can bring
  // them to her.
  const back = ana.losesConnection();
  await host.ask("sendEveryOneMessage", text("m2", "two"));
  await host.ask("sendPrivateMessage", personal("m3", "psst", ana.id));
  await back;
  const snapshot = await ana.join();
  expect(wordsOf(snapshot.chatMessages)).toEqual(["one", "two"]);
  expect(wordsOf(snapshot.chatPriMessages)).toEqual(["psst"]);

  // The same id from the same sender, as from a page that missed the answer. It gets the former
  // time back and isn't told again, so Bo stays at two.
  await ana.ask("sendEveryOneMessage", text("m1", "one"));
  expect(await bo.heard("newEveryOneChatMessage")).toHaveLength(2);

  const [{ item } = { item: null }] = rooms.store.keptItems("100", "everyone");
  // This puts a copy of "one" behind the two kept messages, with Bo among those who didn't see it.
  // After the restart Bo must still read just "one" and "two": without regard to unseenBy, "one"
  // would come twice.
  rooms.store.keepItem("100", "everyone", { ...(item as object), unseenBy: [bo.id] }); // as an earlier version kept it
  const boIsBack = bo.reconnects();
  await rooms.restart();
  await boIsBack;
  expect(wordsOf((await bo.join()).chatMessages)).toEqual(["one", "two"]);
  // Who comes for the first time reads nothing that was sent before they came.
  const late = await rooms.person("late0000").join();
  expect(late.chatMessages).toEqual([]);
});

it("brings who goes on with another page what they have read before, once they are inside", async () => {
  const [host, ana] = await meeting();
  // Laptop and phone share a token and so count as one person. Ana's second page below shares only
  // her secret, which is enough for public and group messages but not for private ones.
  const laptop = rooms.person("laptop00", { token: guestToken });
  await laptop.join();
  await host.ask("sendEveryOneMessage", text("m1", "one"));
  await laptop.ask("sendGroupMessage", text("m2", "two"));
  for (const { id } of [laptop, ana]) await host.ask("sendPrivateMessage", personal("m3", `to ${id}`, id));
  await laptop.ask("sendPrivateMessage", personal("m4", "an answer", host.id));
  for (const { socket } of [laptop, ana]) socket.disconnect();
  const phone = rooms.person("phone000", { token: guestToken });
  const seen = await phone.join();
  expect(seen.chatMessages).toMatchObject([{ text: "one", srcId: host.id }]);
  // The message was written on the laptop. Own messages of other pages are shown with the id of
  // the present page, so that they still appear as one's own.
  expect(seen.groupchatMessages).toMatchObject([{ text: "two", srcId: phone.id }]);
  expect(seen.chatPriMessages).toMatchObject([
    { text: "to laptop00", srcId: host.id, destId: phone.id },
    { text: "an answer", srcId: phone.id, destId: host.id },
  ]);

  // With the lobby locked, the new page waits outside. While it does, its other pages don't count,
  // and it gets nothing of what Ana has read.
  await host.ask("updateLockLobbyStatus", true);
  const again = rooms.person("again000", { secret: ana.place.secret });
  expect(await again.join()).toMatchObject({ chatMessages: [], groupchatMessages: [] });
  // Sent while the page waits, so it stays hidden even after the host has let it in.
  await host.ask("sendEveryOneMessage", text("m5", "Who is that?"));
  await host.ask("addPeersToGroup", { gId: null, peerIds: [again.id] });
  const { chatMessages, chatPriMessages } = await again.join();
  expect(wordsOf(chatMessages)).toEqual(["one"]);
  expect(chatPriMessages, "somebody else may use the window by now").toEqual([]);
});

it("goes on with a private talk on both sides when one of them comes back by the link", async () => {
  rooms = await startRooms({ isWebinarMode: true });
  const { host, ana } = await rooms.meet();
  const [laptop, phone] = ["laptop00", "phone000"].map((id) => rooms.person(id, { token: guestToken }));
  if (!laptop || !phone) throw new Error("Nobody is there");
  await laptop.join();
  // People on the stage may write first to anybody in the audience, whatever the switches for
  // private chat say.
  await host.ask("makePresenter", { peerId: laptop.id });
  await laptop.ask("sendPrivateMessage", personal("m1", "Can you hear me?", ana.id));
  laptop.socket.disconnect();
  await phone.join();
  expect(await ana.hears("privateChatGoesOn")).toEqual({ former: [laptop.id], peerId: phone.id });
  // This counts as an answer even if Ana may not begin a talk: the laptop's message is shown to
  // her as coming from the phone, so the phone has written to her.
  await ana.ask("sendPrivateMessage", personal("m2", "Yes", phone.id));
  const talk = [
    { text: "Can you hear me?", srcId: phone.id, destId: ana.id },
    { text: "Yes", srcId: ana.id, destId: phone.id },
  ];
  expect(await ana.join()).toMatchObject({ chatPriMessages: talk });
  expect(await phone.join()).toMatchObject({ chatPriMessages: talk });
  await ana.losesConnection();
  ana.forget();
  // Ana could have missed the first notice, so her return brings it again for each partner who has
  // left a page.
  await ana.join();
  expect(await ana.hears("privateChatGoesOn"), "their own line was lost meanwhile").toMatchObject({ peerId: phone.id });
});

it("leaves a private talk with a page that is reloaded, and goes on with the person's other one when it stays away", async () => {
  // Partners are told 100 milliseconds after a page has left, which gives a reload time to come
  // back.
  rooms = await startRooms({}, { talk: 100 });
  const { ana } = await rooms.meet();
  const [laptop, phone] = ["laptop00", "phone000"].map((id) => rooms.person(id, { token: guestToken }));
  if (!laptop || !phone) throw new Error("Nobody is there");
  for (const page of [laptop, phone]) await page.join();
  await laptop.ask("sendPrivateMessage", personal("m1", "Can you hear me?", ana.id));
  laptop.socket.disconnect();
  // Waits until the room has noticed the leaving; otherwise the page could be back before its
  // absence had begun.
  await ana.hears("peerClosed");
  laptop.socket.connect();
  await laptop.join();
  // Twice the delay, so the timer has run out by now. It found the laptop back in the room and had
  // nothing to tell.
  await setTimeout(200);
  expect(await ana.heard("privateChatGoesOn")).toEqual([]);
  laptop.socket.disconnect();
  expect(await ana.hears("privateChatGoesOn")).toEqual({ former: [laptop.id], peerId: phone.id });
});

it("shows what a group writes while somebody is away to them only once they are in that group again", async () => {
  const [host, ana, bo] = await meeting();
  await host.ask("enableBreakoutRoom");
  await host.ask("leaveAndCreateGroup", { myGid: "anything", newGid: "hosts000" });
  await ana.ask("sendGroupMessage", text("m1", "one"));
  ana.socket.disconnect();
  await bo.hears("peerClosed");
  await bo.ask("sendGroupMessage", text("m2", "two"));
  const { groups = [] } = await bo.join();
  const team = groups.find(({ id }) => id !== "hosts000")?.id ?? "";
  // The locked group keeps Ana's next page from landing there again, so that page starts in
  // another group.
  await bo.ask("setGroupLockStatus", { id: team, lockStatus: true });

  const again = rooms.person("again000", { secret: ana.place.secret });
  expect(wordsOf((await again.join()).groupchatMessages), "in another group").toEqual(["one"]);
  // Ana's former page still counts as a member who is away, so this message is noted as missed by
  // her, like "two".
  await bo.ask("sendGroupMessage", text("m3", "three"));
  expect(wordsOf((await again.join()).groupchatMessages)).toEqual(["one"]);
  // Back in the group, her join notes the time of the last missed message, "three". Everything
  // missed there up to that time now counts as read.
  await host.ask("addPeerToGroup", { gId: team, peerId: again.id });
  expect(wordsOf((await again.join()).groupchatMessages)).toEqual(["one", "two", "three"]);
  await host.ask("addPeerToGroup", { gId: "hosts000", peerId: again.id });
  // Sent after the noted time and while she is in the hosts' group, so it stays hidden, while the
  // first three remain in sight.
  await bo.ask("sendGroupMessage", text("m4", "four"));
  expect(wordsOf((await again.join()).groupchatMessages), "what was read stays").toEqual(["one", "two", "three"]);
});

it("keeps from a webinar's guest what its stage has written since they left that", async () => {
  rooms = await startRooms({ isWebinarMode: true });
  const { host, ana } = await rooms.meet();
  await host.ask("makePresenter", { peerId: ana.id });
  await host.ask("sendGroupMessage", text("m1", "one"));
  ana.socket.disconnect();
  await host.hears("peerClosed");
  await host.ask("sendGroupMessage", text("m2", "two"));
  // The new page shares Ana's secret but isn't a presenter, so it has no part in the stage's chat
  // and can't catch up on "two". Her old page, still a presenter, can.
  const again = rooms.person("again000", { secret: ana.place.secret });
  expect(wordsOf((await again.join()).groupchatMessages)).toEqual(["one"]);
  ana.socket.connect();
  expect(wordsOf((await ana.join()).groupchatMessages)).toEqual(["one", "two"]);
});

it("keeps the banned and the waiting out of the public chat", async () => {
  const [host, ana, bo] = await meeting();
  await host.ask("banPeerFromChat", { peerId: ana.id });
  expect(await ana.send("sendEveryOneMessage", text("m1", "hi"))).toMatchObject({ errorCode: "BANNED" });
  // A ban holds for the group chat too as long as all are in one group. Once groups can be apart,
  // the banned may write in theirs.
  await host.ask("enableBreakoutRoom");
  await ana.ask("sendGroupMessage", text("m2", "still here"));

  // Without a group, Bo is among those who wait when the lobby is locked.
  await bo.ask("leaveGroup", { id: "anything" });
  await host.ask("updateLockLobbyStatus", true);
  bo.forget();
  await host.ask("sendEveryOneMessage", text("m3", "among us"));
  expect(await bo.heard("newEveryOneChatMessage")).toEqual([]);
  expect(await bo.send("sendEveryOneMessage", text("m4", "let me in"))).toMatchObject({ errorCode: "WAITING" });
  // Hosts are the only ones with whom somebody in the lobby can talk. The next two lines try the
  // way to Ana and back, and both are refused.
  await bo.ask("sendPrivateMessage", personal("m5", "let me in", host.id));
  expect(await bo.send("sendPrivateMessage", personal("m6", "hi", ana.id))).toMatchObject({ errorCode: "WAITING" });
  expect(await ana.send("sendPrivateMessage", personal("m7", "hi", bo.id))).toMatchObject({ success: false });
  await ana.ask("changeEchoCancellationState", { peerId: bo.id });
  expect(await bo.heard("echoCancellationStateChanged"), "who is inside").toEqual([]);

  const room = rooms.runningEvents().get("100")?.room;
  const member = room?.knownPerson(bo.id);
  // The times somebody spent outside are kept by id and not with the member, so "among us" has to
  // stay hidden even from a Bo whom the room no longer knows.
  if (member) room?.forgotten.call(member); // the room remembers only so many people
  expect((await bo.join()).chatMessages).toEqual([]);
});

it("lets who floods the chat wait", async () => {
  const [, ana, bo] = await meeting();
  // All 60 go out at once under different ids, as a repeated id would be answered without being
  // counted. Thirty are allowed within ten seconds, so the other thirty are refused. Bo has a
  // count of his own and can still write.
  const flood = Array.from({ length: 60 }, (_, at) =>
    ana.send("sendEveryOneMessage", text(`m${String(at).padStart(4, "0")}`, "spam")),
  );
  expect((await Promise.all(flood)).filter(({ errorCode }) => errorCode === "TOO_MANY_ATTEMPTS")).toHaveLength(30);
  await bo.ask("sendEveryOneMessage", text("last", "please stop"));
});

it("brings nobody more than they can take in, however many write to them", async () => {
  const [host, ...others] = await meeting();
  for (const id of ["cy000000", "di000000", "eva00000"]) {
    const person = rooms.person(id);
    await person.join();
    others.push(person);
  }
  await others[0]?.ask("sendPrivateMessage", personal("first", "Where are you?", host.id));
  const long = "x".repeat(20_000);
  // Four people send 28 messages of 20,000 letters each, 2,240,000 in all, which is more than the
  // 2,000,000 that one person's talks may hold. With 28 each, they stay below the thirty that the
  // brake allows.
  for (let at = 0; at < 28; at++) {
    await Promise.all(
      others.slice(1).map((person) => person.ask("sendPrivateMessage", personal(`m${String(at)}`, long, host.id))),
    );
    await setTimeout(2); // what is sent in one instant stays in one part
  }
  // Comes in parts, as the connection's signs of life wait behind each.
  const parts = await partsFor(host);
  const messages = parts.flatMap(({ chatPriMessages = [] }) => chatPriMessages);
  // The writers use the same ids, so only sender and id together tell messages apart. No message
  // may come in two parts.
  expect(new Set(messages.map(({ srcId, id }) => srcId + id)).size).toBe(messages.length);
  expect(JSON.stringify(messages).length).toBeGreaterThan(1_900_000);
  expect(JSON.stringify(messages).length).toBeLessThan(2_100_000);
  // A part may go beyond the slice, as messages of one moment aren't divided, and JSON adds
  // letters of its own.
  for (const part of parts) expect(JSON.stringify(part.chatPriMessages).length).toBeLessThan(1.5 * chatSlice);
  // Room is made by shortening the longest talk, so the short first message outlives many newer
  // ones.
  expect(messages[0]).toMatchObject({ text: "Where are you?" });
});

// The file's own name decides, and only without one does the name under which it is kept. The
// third row has none, so "a1b2.exe" is judged and refused.
it.each([
  ["invoice.exe", "a1b2.exe", false],
  ["invoice.pdf", "a1b2.pdf", true],
  [undefined, "a1b2.exe", false],
])("takes %s, kept as %s, for a webinar's strangers: %s", async (fileName, text, success) => {
  // Both kinds of chat are switched on, so that a refusal can come only from the kind of file.
  rooms = await startRooms({ isWebinarMode: true, enablePublicChat: true, enableOneToOneChat: true });
  const { host, ana } = await rooms.meet();
  const file = { text, fileContentType: "application/octet-stream", ...(fileName && { fileName }) };
  const message = { ...file, id: "m1000000", type: "pdf" };
  expect(await ana.send("sendEveryOneMessage", { message })).toMatchObject({ success });
  const letter = { ...file, id: "m2000000", textType: "file" as const, destId: host.id };
  expect(await ana.send("sendPrivateMessage", { message: letter })).toMatchObject({ success });
});

it("keeps what hosts have written in a long event for those who were there", async () => {
  const [host, ana] = await meeting();
  await host.ask("sendEveryOneMessage", text("agenda", "The agenda"));
  // 25 people write 22 messages each, 550 in all, again fewer than thirty per person. With the
  // agenda that makes 551, of which 500 stay; the agenda is the oldest and would go first if
  // hosts' messages weren't spared.
  const crowd = await Promise.all(
    Array.from({ length: 25 }, async (_, at) => {
      const person = rooms.person(`crowd${String(at).padStart(3, "0")}`);
      await person.join();
      return person;
    }),
  );
  const words = "hello ".repeat(280); // each takes four of 2000 places
  for (let at = 0; at < 22; at++)
    await Promise.all(crowd.map((person) => person.ask("sendEveryOneMessage", text(`m${String(at)}`, words))));
  const messages = (await partsFor(ana)).flatMap(({ chatMessages = [] }) => chatMessages);
  expect(messages).toHaveLength(500);
  expect(messages[0]).toMatchObject({ text: "The agenda" });
});

it("knows after an update which messages hosts have written", async () => {
  const [host, ana] = await meeting();
  const { message } = text("agenda", "The agenda");
  const sent = { ...message, userName: "Hanna", srcId: host.id, sentAt: Date.now() };
  // Here isByHost stands beside the message and not in it. Reading it back after the restart must
  // move it inside, where the snapshot shows it.
  rooms.store.keepItem("100", "everyone", { message: sent, isByHost: true });
  await Promise.all([rooms.restart(), ana.reconnects()]);
  expect((await ana.join()).chatMessages).toMatchObject([{ text: "The agenda", isByHost: true }]);
});
