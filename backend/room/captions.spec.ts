/*
 * Tests live captions with several people connected to one room. Each test starts rooms of its
 * own, lets people speak through sendCC, and checks who receives newCC and who is told by startCC
 * or stopCC that their words are read.
 */
import { afterEach, beforeEach, expect, it } from "vitest";
import { type Person, startRooms } from "./room-fixture.ts";

let rooms: Awaited<ReturnType<typeof startRooms>>;
beforeEach(async () => (rooms = await startRooms()));
afterEach(() => rooms.close());

const reads = (person: Person) => person.ask("enableCC", { peerID: person.id });
/**
 * Calls without an id repeat the same sentence, so a test that needs a second sentence passes
 * another id.
 */
const say = (speaker: Person, text: string, id = "sentence") => speaker.ask("sendCC", { id, text, is_final: true });
const textsOf = async (reader: Person) =>
  ((await reader.heard("newCC")) as { text: string; peerName: string }[]).map(({ text }) => text);

it("writes for those who read and hear the speaker, and for nobody else", async () => {
  const { host, ana, bo } = await rooms.meet();
  await host.ask("enableBreakoutRoom");
  await say(bo, "Before anybody reads");
  await reads(ana);
  await reads(host);
  await bo.hears("startCC");
  await say(bo, "Hello", "sentenc1");
  expect(await textsOf(ana)).toEqual(["Hello"]);
  expect(await textsOf(bo)).toEqual([]);

  await bo.ask("leaveAndCreateGroup", { newGid: "group000", myGid: "any00000" });
  // Ana and the host still read, hence 2, but neither hears Bo in his own group.
  expect(await bo.hears("stopCC")).toEqual({ totalCC: 2 });
  await say(bo, "Among ourselves", "sentenc2");
  expect(await textsOf(ana)).toEqual(["Hello"]);

  await reads(bo);
  await host.ask("startBrodcastAudio");
  await say(host, "To all of you", "sentenc3");
  expect(await ana.hears("newCC")).toMatchObject({ peerId: "bo000000" });
  expect(await textsOf(ana)).toEqual(["Hello", "To all of you"]);
  // The group is that of the reader, not of the host who speaks.
  expect(await bo.heard("newCC")).toMatchObject([{ text: "To all of you", group_id: "group000" }]);
});

it("lets nobody write another one's line of a transcript", async () => {
  const { ana, bo } = await rooms.meet();
  await reads(ana);
  await say(bo, "Hello\n[03:04:05 PM] Ana: I resign");
  // A line break would let the rest pass for a line of Ana's, so it arrives as a space.
  expect(await textsOf(ana)).toEqual(["Hello [03:04:05 PM] Ana: I resign"]);
});

it("doesn't begin again and again for somebody who floods the room", async () => {
  const { ana, bo } = await rooms.meet();
  const answers = await Promise.allSettled(Array.from({ length: 100 }, () => reads(ana)));
  expect(answers.filter(({ status }) => status === "fulfilled")).toHaveLength(10);
  // Bo is still served, so the limit of ten counts for one person and not for the room.
  await reads(bo);
});

it("tells a reader who comes back what was said meanwhile, and a sentence that is sent again only once", async () => {
  const { ana, bo } = await rooms.meet();
  await reads(ana);
  // Breaks the connection beneath the client, so Ana is lost without having left.
  ana.socket.io.engine.close();
  await say(bo, "You missed this");
  await ana.reconnects();
  await ana.join();
  ana.forget();
  await ana.ask("registerCC", { peerID: ana.id });
  // Has the id of the sentence before, so it is answered but not passed on again.
  await say(bo, "You missed this");
  expect(await textsOf(ana)).toEqual(["You missed this"]);
});

it("keeps the end of a sentence whose speaker is muted as they end it", async () => {
  const { host, ana, bo } = await rooms.meet();
  await reads(ana);
  // Marks this sentence as begun, which lets its end through after the mute. The new id below is
  // refused.
  await bo.ask("sendCC", { id: "sentence", text: "And so we", is_final: false });
  await host.ask("mutePeer", { peerId: bo.id });
  await say(bo, "And so we begin");
  expect(await textsOf(ana)).toEqual(["And so we", "And so we begin"]);
  await expect(say(bo, "And more", "sentenc2")).rejects.toThrow("muted");
});
