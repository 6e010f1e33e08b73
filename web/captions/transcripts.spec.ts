/*
 * Tests how live captions become saved transcripts, and what remains of them after a change of
 * groups, a lost connection, a reload or a new visit. `reading` sets up a room whose `say` feeds
 * in captions as room messages. The tests then move me between groups or call the topics' `keep`,
 * `forget`, `restore` and `applySnapshot`, and compare the live texts with the saved ones. Order
 * matters there, since leaving a group or calling `forget` is what saves lines. The last tests
 * cover interrupted summaries, scrolling and the studio's place among the side panels.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import { Losses } from "../core/losses.ts";
import { group, idOf, roomWith } from "../room/room-fixture.ts";
import { RoomTopics } from "../room/client/room-topics.ts";
import { hasFailed, type StudioSummary } from "./ai/summary-records.ts";
import { StudioTranscript } from "./studio/cc-studio-transcript.ts";
import { StudioDialogs } from "./studio/studio-dialogs.ts";
import { TranscriptStudioService } from "./studio/transcript-studio.ts";
import { interrupted } from "./transcripts-topic.ts";

function reading(...names: string[]) {
  const { room, me, tell } = roomWith(...names);
  me.isCCDisplaying = true;
  let time = 0;
  const say = (id: string, text: string, is_final = true, group_id = room.GS_myGroupId) =>
    tell("newCC", {
      id: id.padEnd(8, "0"),
      peerId: idOf("ana"),
      peerName: "Ana",
      text,
      time: ++time,
      is_final,
      group_id,
    });
  return { room, say, studio: TestBed.inject(TranscriptStudioService) };
}
const texts = (entries: readonly { message: string }[]) => entries.map(({ message }) => message);

it("saves what was said to its end, and takes it back among newer lines", () => {
  const { room, say, studio } = reading("Ana");
  say("one", "One.");
  say("two", "Tw", false);
  // Only "One." is final at this point. "Tw" must stay out of the snapshot, as its finished text
  // still follows under the same id.
  studio.saveAndClear();
  say("two", "Two.");
  say("one", "One."); // told again after a lost connection
  expect(texts(studio.liveEntries)).toEqual(["Two."]);
  const [snapshot] = studio.snapshots;
  expect(snapshot && texts(snapshot.entries)).toEqual(["One."]);
  if (snapshot) studio.undoSaveAndClear(snapshot);
  // The second undo gets a snapshot that is no longer saved, and must not bring "One." back twice.
  if (snapshot) studio.undoSaveAndClear(snapshot);
  expect(texts(studio.liveEntries)).toEqual(["One.", "Two."]);
  expect(room.ccGroupHistories).toEqual([]);
});

it("keeps a transcript for each group that I was in", () => {
  const { room, say, studio } = reading("Ana");
  room.Event_isBreakoutRoomEnabled = true;
  const moveTo = (name: string) => {
    room.GS_Groups = [group(name, ["Me", "Ana"])];
    room.updateGroupsDetails();
  };
  moveTo("Red");
  say("one", "Red one");
  moveTo("Blue");
  expect(texts(studio.liveEntries)).toEqual([]);
  say("two", "Blue one");
  moveTo("Red");
  say("three", "Red two");
  moveTo("Blue");
  // Three groups were left after something was said, yet two transcripts remain: leaving Red again
  // finds its open transcript and replaces it in place with both Red lines, so Red still stands
  // before Blue.
  expect(room.ccGroupHistories.map(({ groupName, entries }) => [groupName, ...texts(entries)])).toEqual([
    ["Red", "Red one", "Red two"],
    ["Blue", "Blue one"],
  ]);
  const live = () => [studio.liveGroup?.name, ...texts(studio.liveEntries)];
  expect(live()).toEqual(["Blue", "Blue one"]);
  room.status = "reconnecting";
  // With the status no longer "connected", the live group is the one that `clear` remembered. The
  // second call must not overwrite it.
  TestBed.inject(RoomTopics).clear();
  TestBed.inject(RoomTopics).clear(); // the first attempt to come back failed
  expect(live()).toEqual(["Blue", "Blue one"]);
});

it("keeps what each round of groups said, once, also if groups were off between them", () => {
  const { room, say } = reading("Ana");
  const topics = TestBed.inject(RoomTopics);
  // Switching and moving arrive as two updates. When groups go off, the first still shows my old
  // group, so the topic has to remember until the second that we were apart, or "First round"
  // would not be saved on leaving Red.
  const moveTo = (name: string, areOn: boolean) => {
    room.Event_isBreakoutRoomEnabled = areOn;
    room.updateGroupsDetails();
    room.GS_Groups = [group(name, ["Me", "Ana"])];
    room.updateGroupsDetails();
  };
  const saved = () => room.ccGroupHistories.map(({ groupName, entries }) => [groupName, ...texts(entries)]);
  moveTo("Stage", false);
  say("zero", "Welcome");
  moveTo("All", false);
  expect(saved(), "there never were groups").toEqual([]);
  moveTo("Red", true);
  say("one", "First round");
  moveTo("All", false);
  say("two", "Together");
  const [welcome, first] = [
    ["Live Transcript", "Welcome"],
    ["Red", "First round"],
  ];
  expect(saved()).toEqual([welcome, first]);
  const kept = topics.keep();
  topics.forget();
  topics.restore(kept); // after a reload
  moveTo("All", false);
  // This time it comes with the group All, yet it must be recognised as the line that the restored
  // transcript already holds.
  say("zero", "Welcome"); // told again
  moveTo("Blue", true);
  say("three", "Second round");
  moveTo("All", false);
  say("four", "Goodbye");
  topics.forget();
  const left = room.transcriptsLeft?.transcripts.map(({ groupName, entries }) => [groupName, ...texts(entries)]);
  // "Together" is saved under All, as that was my group when the second round began. "Goodbye" is
  // still unsaved at the end, and `forget` adds it as a live transcript.
  expect(left).toEqual([welcome, first, ["All", "Together"], ["Blue", "Second round"], ["Live Transcript", "Goodbye"]]);
});

it("keeps what my group said before I left and came back, for the same user", () => {
  const { room, say } = reading("Ana");
  const topics = TestBed.inject(RoomTopics);
  const saved = () => room.ccGroupHistories.map(({ entries }) => texts(entries));
  const comeBack = (userId: number) => {
    topics.forget();
    room.appState.CurrentUser = { id: userId } as never;
    topics.applySnapshot({});
    room.Event_isBreakoutRoomEnabled = true;
    room.GS_Groups = [group("Red", ["Me", "Ana"])];
    room.updateGroupsDetails();
  };
  comeBack(1);
  say("one", "Before");
  comeBack(1);
  say("two", "After");
  room.snapshotCurrentGroupCC();
  // The transcript of the first visit came back marked `isOver`, so saving Red again adds a second
  // one instead of replacing "Before".
  expect(saved()).toEqual([["Before"], ["After"]]);
  expect(TestBed.inject(Losses).textOf("page")).toBeFalsy(); // all of it ran along
  topics.forget();
  room.appState.CurrentUser = { id: 2 } as never;
  // Nothing new is left to keep by now, so this call only checks whose transcripts are waiting,
  // and drops those of user 1.
  topics.forget(); // as they enter any event
  expect(room.transcriptsLeft).toBeNull();
});

it("deletes a group's transcript for good, unless that is undone", async () => {
  const { room, say, studio } = reading("Ana");
  const dialogs = TestBed.inject(StudioDialogs);
  room.Event_isBreakoutRoomEnabled = true;
  const moveTo = (name: string) => {
    room.GS_Groups = [group(name, ["Me", "Ana"])];
    room.updateGroupsDetails();
  };
  moveTo("Red");
  say("one", "Red one");
  moveTo("Blue");
  // The promises are collected without waiting, because they settle only after the dialog is
  // answered on the next line.
  const deleted = Promise.all(studio.snapshots.map((saved) => studio.deleteSnapshot(saved)));
  dialogs.closeDialog(true);
  await deleted;
  const saved = () => room.ccGroupHistories.map(({ entries }) => texts(entries));
  // Passing through Red and leaving it would save its transcript anew if its lines were still
  // among the live ones.
  for (const name of ["Red", "Blue"]) moveTo(name);
  expect(saved()).toEqual([]);
  dialogs.toasts.at(-1)?.action?.();
  for (const name of ["Red", "Blue"]) moveTo(name);
  expect(saved()).toEqual([["Red one"]]);
});

it("takes transcripts along through a reload, each line once, and leaves them with the room", () => {
  const { room, say, studio } = reading("Ana");
  say("one", "One.");
  studio.saveAndClear();
  // The copies hold equal lines in new objects, so the single kept line below shows that lines are
  // matched by content and not by identity.
  room.ccGroupHistories.push(
    ...structuredClone(room.ccGroupHistories).map((saved) => ({ ...saved, customName: "Copy" })),
  );
  const topics = TestBed.inject(RoomTopics);
  const kept = structuredClone(topics.keep()) as { transcriptLines: unknown[] };
  expect(kept.transcriptLines).toHaveLength(1);
  // Said after `keep`, so it is among what `forget` leaves behind, but not in what is restored
  // from `kept`.
  say("two", "Two.");
  topics.forget();
  expect(studio.snapshots).toEqual([]);
  const left = room.transcriptsLeft;
  expect(left?.transcripts.map(({ entries }) => texts(entries))).toEqual([["One."], ["One."], ["Two."]]);
  topics.restore(kept);
  expect(room.ccGroupHistories.map((snapshot) => [studio.snapshotName(snapshot), ...texts(snapshot.entries)])).toEqual([
    [expect.stringContaining("Live Transcript · Today"), "One."],
    ["Copy", "One."],
  ]);
  say("one", "One.");
  expect(studio.liveEntries).toEqual([]);
});

// Without any result the summary becomes an error and its plan is emptied, so no task is left to
// count as failed. With one of two results it is done, and the other task, RISKS, is marked as
// failed.
it.each([
  ["nothing", {}, "error", []],
  ["a part", { EXEC_SUMMARY: { summary: ["Well"] } }, "done", ["RISKS"]],
])("writes no more of a summary of which %s was there when the page was loaded anew", (_, results, status, failed) => {
  const executionPlan = ["EXEC_SUMMARY", "RISKS"].map((task) => ({ task, priority: 1, requiredFields: [] }));
  const before = { status: "dispatching", executionPlan, sectionResults: results } as unknown as StudioSummary;
  const after = interrupted(before);
  const left = after.executionPlan.filter(({ task }) => hasFailed(after.sectionResults[task]));
  expect([after.status, left.map(({ task }) => task)]).toEqual([status, failed]);
});

it("shows the last words, however much room the lines before them take", async () => {
  const { say } = reading("Ana");
  // Ids are padded with zeros to eight characters. Counting from 10 keeps them apart, whereas 1
  // and 10 would both become "10000000".
  for (let line = 10; line < 30; line++) say(String(line), "Long ".repeat(80));
  const fixture = TestBed.createComponent(StudioTranscript);
  const studio = fixture.nativeElement as HTMLElement;
  Object.assign(studio.style, { width: "800px", height: "500px" });
  fixture.detectChanges();
  const list = studio.querySelector('[role="log"]') as HTMLElement;
  const before = list.scrollHeight;
  studio.style.width = "300px";
  expect(list.scrollHeight).toBeGreaterThan(before);
  // Narrowing wraps the lines anew and moves the end down. The list may follow a little later,
  // hence the polling, and `scrollTop` can be a fraction, hence the tolerance.
  await expect.poll(() => list.scrollHeight - list.scrollTop - list.clientHeight).toBeLessThan(2);
});

it("makes way for another panel and waits", () => {
  const { room, studio } = reading();
  studio.open();
  room.ME_expandLobby = true;
  expect([room.ME_isViewCCFull, room.ME_isCCStudioMinimized]).toEqual([false, true]);
  studio.open();
  expect([room.ME_isViewCCFull, room.ME_isCCStudioMinimized, room.ME_expandLobby]).toEqual([true, false, false]);
  // Closing by hand leaves nothing minimised, unlike being replaced by the lobby above.
  studio.close();
  expect([room.ME_isViewCCFull, room.ME_isCCStudioMinimized]).toEqual([false, false]);
});
