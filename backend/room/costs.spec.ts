/*
 * Measures how many bytes one person's deed costs another page and the store, and expects a room
 * of 80 to cost about as much as a room of 20. Each measurement starts a room of its own, brings
 * the guests to the same state, waits for silence, sets the counters to zero and only then lets
 * the first guest act. What reaches the second guest's socket is counted as told, and what goes
 * into the three spied store methods as kept. The tests compare the averages of the small and the
 * large room.
 */
import { setTimeout } from "node:timers/promises";
import { expect, it, vi } from "vitest";
import { firstQaSettings } from "../../protocol/room/questions.ts";
import { SOCK_NOTIFICATION } from "../../protocol/room/room.ts";
import { hostToken, type Person, startRooms } from "./room-fixture.ts";

const times = 2;
const allShown = { ...firstQaSettings, displayAllQuestion: true };
const lunch = { pollId: 1, questionText: "Lunch?", optionA: "Yes", optionB: "No", pollType: "Private" };

type Deed = (me: Person, time: number) => Promise<unknown>;
/**
 * The answer changes with each time: B in the preparation (0), then A (1) and B (2), so that both
 * measured votes differ from the one before.
 */
const voteAlone: Deed = (me, time) =>
  me.ask("pollDetails", { peerId: me.id, peerName: "", answer: time % 2 ? "A" : "B", pollId: 1 });
const asking =
  (isprivately: boolean): Deed =>
  (me, time) => {
    const question = { questionText: `Why ${String(time)}?`, isprivately, isAnonymous: false };
    return me.ask("submitQuestionAttendees", { questionAndAnswer: { question }, qaAction: "askQuestion" });
  };
/**
 * The deeds are made once here because `costOf` recognises a webinar by comparing these very
 * functions. A new `asking(true)` would get an ordinary room.
 */
const [askInPrivate, askOpenly] = [asking(true), asking(false)];

const together: Deed = (me) => me.ask("changeGroup", { myGid: "any00000", newGid: "group000" });
const apart: Deed = (me) => me.ask("leaveAndCreateGroup", { myGid: "any00000", newGid: "apart000" });

/** Bytes that a deed costs, for each other page and for the disk. Everybody has done `before`, in groups of four. */
async function costOf(deed: Deed, people: number, before?: Deed) {
  const isWebinar = deed === askInPrivate || deed === askOpenly;
  const rooms = await startRooms(isWebinar ? { isWebinarMode: true, enableQuestionandAnswer: true } : {});
  const host = rooms.person("host0000", { token: hostToken });
  await host.join();
  const guests = Array.from({ length: people }, (_, index) => rooms.person(`guest${String(index).padStart(3, "0")}`));
  await Promise.all(guests.map((guest) => guest.join()));
  if (isWebinar) await host.ask("questionandAnsweredSettings", { hostSettingsPanel: allShown });
  else {
    await host.ask("enableBreakoutRoom");
    await host.ask("startPoll", { pollquestionbank: [lunch] });
    for (const [index, guest] of guests.entries()) {
      // Guest 5 gets group001, as 5 / 4 rounds down to 1, and joins it since 5 % 4 is 1. Guest 4
      // has created it just before, which is why these requests run one after another.
      const newGid = `group${String(Math.floor(index / 4)).padStart(3, "0")}`;
      await guest.ask(index % 4 ? "changeGroup" : "leaveAndCreateGroup", { myGid: newGid, newGid });
    }
  }
  if (before) await Promise.all(guests.map((guest) => before(guest, 0)));

  // Both are in group000 in an ordinary room, so the listener sits in the group of the one who
  // acts. The cast needs at least two people.
  const [me, other] = guests as [Person, Person];
  let [told, kept] = [0, 0];
  other.socket.io.engine.on("data", (data: unknown) => (told += Buffer.byteLength(String(data))));
  other.socket.on(SOCK_NOTIFICATION, ({ type, data }: { type: string; data: unknown }) => {
    // The reply comes over the same socket, so a notice without data also costs the list that it
    // makes a page fetch.
    if (type === "groupsChanged" && !data) void other.ask("getAllGroups"); // as a page does
  });
  for (const name of ["keepRoom", "keepItem", "keepEntries"] as const) {
    const write = rooms.store[name].bind(rooms.store) as (...all: unknown[]) => never;
    vi.spyOn(rooms.store, name).mockImplementation((...all: unknown[]) => {
      kept += JSON.stringify(all).length;
      return write(...all);
    });
  }
  /** Waits until everything is told and kept. */
  const quiet = async () => {
    // Starting from -1 forces at least one round. The body notes the sum, the wait follows, and
    // the loop ends once 600 milliseconds have added nothing.
    for (let before = -1; before !== told + kept; await setTimeout(600)) before = told + kept;
  };
  await quiet();
  told = kept = 0;
  for (let time = 1; time <= times; time++) {
    await deed(me, time);
    await quiet();
  }
  const costs = { told: told / times, kept: kept / times };
  await rooms.close();
  return costs;
}

it.concurrent.each<[string, Deed, Deed?]>([
  [
    "steps into a group",
    (me, time) => me.ask("leaveAndCreateGroup", { myGid: "any00000", newGid: `new0000${String(time)}` }),
  ],
  ["raises a hand", (me, time) => me.ask(time % 2 ? "raiseHand" : "downHand")],
  ["speaks", (me, time) => me.ask("voiceActivity", { peerID: me.id, audioVolume: 1 + time })],
  ["votes in private", voteAlone, voteAlone],
  ["asks what the audience isn't shown", askInPrivate, askInPrivate],
  ["asks what all are shown", askOpenly, askOpenly],
  [
    "writes",
    (me, time) =>
      me.ask("sendEveryOneMessage", {
        message: { id: `message${String(time)}`, type: "text", text: "Hello", fileContentType: "" },
      }),
  ],
])("costs among many as much as among few: somebody %s", async (_what, deed, before) => {
  const [few, many] = await Promise.all([costOf(deed, 20, before), costOf(deed, 80, before)]);
  // A cost that grew with the number of people would be about four times as high. With 1000 bytes
  // among 20, up to 1200 pass among 80.
  expect(many.told).toBeLessThanOrEqual(few.told * 1.2);
  expect(many.kept).toBeLessThanOrEqual(few.kept * 1.2);
});

it.concurrent("tells as little of who steps out of a large group as out of a small one", async () => {
  // Time 1 steps out and time 2 comes back, so the average covers both ways. Beforehand everybody
  // has moved into group000, which thus holds all 20 or 80 guests.
  const step: Deed = (me, time) => (time % 2 ? apart(me, time) : together(me, time));
  const [few, many] = await Promise.all([costOf(step, 20, together), costOf(step, 80, together)]);
  expect(many.told).toBeLessThanOrEqual(few.told * 1.2);
});
