/*
 * Checks what users are told before something is lost, and what comes back afterwards. `Losses`
 * gathers the warnings for each way out, `RoomTopics` puts notes and summaries aside and restores
 * them, and `AppClosing` asks before the desktop app reloads or closes a window. A fake
 * `window.vimo` plays the app, and `Form` plays a page with unsaved input.
 */
import { ChangeDetectionStrategy, Component } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { afterEach, expect, it, vi } from "vitest";
import type { DesktopBridge, WindowRole } from "../../protocol/bridge.ts";
import type { StudioSummary } from "../captions/ai/summary-records.ts";
import { leftText } from "../captions/studio/left-text.ts";
import { ChatService } from "../chat/chat-service.ts";
import { AppClosing } from "../core/app-closing.ts";
import { askBeforeReload, Losses, unsaved, type WayOut } from "../core/losses.ts";
import { PollService } from "../polls/poll-service.ts";
import { TriviaService } from "../trivia/trivia-service.ts";
import { WebinarService } from "../webinar/webinar-service.ts";
import { BoardActions } from "../whiteboard/board-actions.ts";
import { WbService } from "../whiteboard/engine/wb-service.ts";
import { RoomTopics } from "./client/room-topics.ts";
import { roomWith } from "./room-fixture.ts";

afterEach(() => {
  // Otherwise the next test would also run as if inside the desktop app.
  delete window.vimo;
});

/**
 * One section has a result while the planned "RISKS" has none, so the summary is only partly
 * written. The cast allows for the fields that are left out.
 */
const summary = (status: StudioSummary["status"]) =>
  ({
    status,
    title: "Today",
    createdAt: 0,
    entries: [],
    executionPlan: [{ task: "RISKS" }],
    sectionResults: {
      EXEC_SUMMARY: { sufficient: true, recognizedStatements: [], badges: [], summary: ["Well"], keyTakeaways: [] },
    },
  }) as unknown as StudioSummary;

it("are asked about by who would miss them, on each way out", () => {
  const { room, me } = roomWith("Ana");
  const losses = TestBed.inject(Losses);
  // Injected only so that it exists, as the test never uses the instance itself.
  TestBed.inject(BoardActions);
  // Splits after each full stop that a space follows. The lookbehind keeps the stop, so "One.
  // Two." gives "One." and "Two.", and no text at all gives an empty list.
  const asked = (way: WayOut) => losses.textOf(way)?.split(/(?<=\.) /) ?? [];
  expect((["page", "leave", "end"] as const).map(asked)).toEqual([[], [], []]);

  // From here on there is something of each kind to lose, so the lists below show which way out
  // mentions what.
  me.isHost = me.isTriviaHost = true;
  room.presentedFile = "blob:song";
  TestBed.inject(ChatService).draftOf({ channel: "EveryOne" }).isUploading = true;
  room.ccSummaries = [summary("dispatching")];
  const webinar = TestBed.inject(WebinarService);
  webinar.takeNotesText = "<p>Thursday</p>";
  webinar._webinarDocData = [{ id: 1, name: "Plan.pdf", ispublic: true }];
  TestBed.inject(TriviaService).TS_isTriviaStatus = true;
  TestBed.inject(TriviaService).questionDrafts = [{ updated: null, written: {} }];
  TestBed.inject(PollService).startSinglePoll([{ questionText: "Tea?" } as never]);
  room.whiteBoardOpen = true;
  TestBed.inject(WbService).objects.set("line", {} as never);
  const song = "The video that you play will end for everyone.";
  const [file, written] = ["The chat is still sending a file.", "A summary isn't finished yet."];
  const board = "The drawing on the whiteboard will be lost.";
  // Both sides are sorted, since the order of the sentences doesn't matter. Notes and transcripts
  // are mentioned on this way only.
  expect(asked("page").toSorted()).toEqual(
    [
      song,
      file,
      written,
      unsaved,
      "Your transcripts and summaries will be lost.",
      "Your notes will be lost.",
    ].toSorted(),
  );
  const results = "Trivia results are lost once everybody has left.";
  // The first four are the same as for "page", but the drawing and the trivia results take the
  // place of notes and transcripts.
  expect(asked("leave").toSorted()).toEqual([song, file, written, unsaved, board, results].toSorted());
  // The song, the file and the unsaved input are still there, yet ending the event doesn't mention
  // them.
  expect(asked("end").toSorted()).toEqual(
    [
      written,
      board,
      "A poll is still open.",
      "The shared documents will be deleted.",
      "Trivia results that you haven't downloaded will be lost.",
    ].toSorted(),
  );

  TestBed.inject(ChatService).clearChats(); // which makes its fields again
  // The warning has to follow the chat's new fields. If it still looked at the old draft,
  // `isUploading` would keep it alive.
  expect(asked("leave")).not.toContain(file);
});

it("come back into the same event, and into no other one", () => {
  const { room } = roomWith("Ana");
  const topics = TestBed.inject(RoomTopics);
  const webinar = TestBed.inject(WebinarService);
  // Writes notes and a summary in an event and then leaves it. `forget` empties the fields and
  // keeps their content aside in `notesLeft` and `transcriptsLeft`.
  const write = (eventId: number) => {
    room._eventId = eventId;
    webinar.takeNotesText = "<p>Thursday</p>";
    webinar.takeNotesContents = [{ insert: "Thursday\n" }];
    room.ccSummaries = [summary("dispatching")];
    topics.forget();
    // The fields are empty by now, and this call mustn't put that emptiness in place of what was
    // kept.
    topics.forget(); // again, as entering another event does
  };
  write(7);
  expect([webinar.takeNotesText, room.ccSummaries]).toEqual(["", []]);
  expect(room.transcriptsLeft && leftText(room.transcriptsLeft)).toContain("Well");
  // The event is still number 7, so the content returns and nothing stays aside. The summary left
  // as "dispatching" and comes back as "done".
  topics.applySnapshot({});
  expect(webinar).toMatchObject({ takeNotesContents: [{ insert: "Thursday\n" }], notesLeft: null });
  expect(room).toMatchObject({ ccSummaries: [{ title: "Today", status: "done" }], transcriptsLeft: null });

  write(7);
  // Set after `forget`, so what was kept belongs to 7 while the snapshot is for 8. It is then
  // dropped, not saved for a later return to 7.
  room._eventId = 8;
  topics.applySnapshot({});
  expect(webinar).toMatchObject({ takeNotesText: "", notesLeft: null });
  expect(room).toMatchObject({ ccSummaries: [], transcriptsLeft: null });
});

@Component({ template: "", changeDetection: ChangeDetectionStrategy.Eager })
class Form {
  isChanged = false;
  constructor() {
    // Passes a function instead of a value, so that a test can change `isChanged` after the form
    // has been made.
    askBeforeReload(() => this.isChanged);
  }
}

it("are asked about before the app loads a page again, as its windows ask nothing by themselves", async () => {
  window.vimo = {
    askBeforeClosing: async () => null,
    onCloseAsked: () => {},
  } as Partial<DesktopBridge> as DesktopBridge;
  TestBed.createComponent(Form).componentInstance.isChanged = true;
  // Not awaited yet, as it waits for an answer in the dialog, which the test gives further down.
  const reloading = TestBed.inject(AppClosing).reload();
  const answer = () => document.querySelector<HTMLElement>("mat-dialog-container button");
  await expect.poll(answer).not.toBeNull();
  expect(document.querySelector("mat-dialog-container")?.textContent).toContain("lost. Reload the page?");
  answer()?.click();
  await reloading; // otherwise this page would be gone
  window.vimo = undefined;
});

// Each window role goes with the bridge method that has to be called to close that window.
it.each<[WindowRole, keyof DesktopBridge]>([
  ["main", "closeDashboard"],
  ["room", "closeRoomWindow"],
])("keep the app's %s window open until its user means it", async (windowRole, closing) => {
  let press = () => {};
  const close = vi.fn(async () => true);
  const askBeforeClosing = vi.fn(async () => null);
  // Keeps the callback that the app registers, so that `press` acts like the window's own close
  // button.
  const onCloseAsked = (callback: () => void) => (press = callback);
  window.vimo = {
    windowRole,
    askBeforeClosing,
    onCloseAsked,
    [closing]: close,
  } as Partial<DesktopBridge> as DesktopBridge;
  // Comes after `window.vimo` is set, because `AppClosing` calls `askBeforeClosing` as soon as it
  // is created.
  TestBed.inject(AppClosing);
  expect(askBeforeClosing).toHaveBeenCalledWith(true);
  const form = TestBed.createComponent(Form);
  // Nothing is unsaved yet, so the window closes without a question.
  press();
  await expect.poll(() => close).toHaveBeenCalledOnce();

  form.componentInstance.isChanged = true;
  const answer = async (text: string) => {
    press();
    const button = () =>
      [...document.querySelectorAll("button")].find(({ textContent }) => textContent.trim() === text);
    await expect.poll(button).toBeTruthy();
    expect(document.querySelector("mat-dialog-container")?.textContent).toContain(
      "What you haven't saved will be lost.",
    );
    button()?.click();
    // Waits until the dialog has gone, or the next press could find the old one.
    await expect.poll(button).toBeUndefined();
  };
  await answer("Stay");
  // Still the one call from the first press. "Close" then makes it two.
  expect(close).toHaveBeenCalledOnce();
  await answer("Close");
  expect(close).toHaveBeenCalledTimes(2);
});
