/*
 * Runs recordings against a stubbed desktop app and a fake encoder, to check what reaches the
 * video file and its transcript. The transcript test moves a fake clock by hand, while the
 * recorder tests let real timers deliver chunks and poll for the outcome. `desktopApp` puts its
 * stub on `window.vimo`, so it has to be called before the code that looks for the app. The arrays
 * it returns show what was written and how each file ended. The last test replaces starting and
 * stopping with spies and looks only at the right to record.
 */
import { TestBed } from "@angular/core/testing";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { DesktopBridge, TranscriptLine } from "../../protocol/bridge.ts";
import { RecordAccessRole } from "../../protocol/enumerations.ts";
import { ToastService } from "../core/toasts/toast-service.ts";
import { roomWith } from "../room/room-fixture.ts";
import { RecordingAccessService } from "./recording-access.ts";
import { RecordingTranscript } from "./recording-transcript.ts";
import { ScreenRecorder } from "./screen-recorder.ts";
import { VideoClock } from "./video-clock.ts";

/** A desktop app that takes `room` chunks before its disk is full. */
function desktopApp({ room = Infinity, freeBytes = Infinity, finishing = Promise.resolve() } = {}) {
  const written: Uint8Array[] = [];
  const lines: TranscriptLine[][] = [];
  const ended: string[] = [];
  window.vimo = {
    onStopRecordingForQuit: () => {},
    showNotification: () => Promise.resolve(true),
    openWindowPicture: () => Promise.resolve(null),
    recordsSlowly: () => Promise.resolve(false),
    getRecordingSource: () => Promise.resolve({}),
    startRecordingFile: () => Promise.resolve({ sessionId: "s", recordingId: "r", filePath: "", freeBytes }),
    writeRecordingChunk: (_: string, bytes: Uint8Array) => {
      // With a `room` of 2 the third chunk is refused, and `written` stays at two.
      if (written.length >= room) return Promise.reject(new Error("Error: ENOSPC: no space left on device"));
      written.push(bytes);
      return Promise.resolve(true);
    },
    finishRecordingFile: async () => {
      // Lets a test hold a file in work for as long as it likes, by passing a promise that it
      // resolves later.
      await finishing;
      ended.push("finished");
      return { filePath: "", recording: null };
    },
    discardRecordingFile: () => Promise.resolve(null).finally(() => ended.push("discarded")),
    // `push` gives the new length, so this resolves with true.
    appendRecordingTranscript: (_: string, batch: TranscriptLine[]) => Promise.resolve(lines.push(batch) > 0),
  } as unknown as DesktopBridge;
  return { written, lines, ended };
}
// The stub is global, so a later test would otherwise find a desktop app it didn't ask for.
afterEach(() => (window.vimo = undefined));

describe("the transcript of a recording", () => {
  // The fake timers replace `Date.now` too, from which captions take their time, so `wait` moves
  // them by exact seconds.
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  it("has each sentence where it began in the video, which has no hole where the room was lost", async () => {
    const { lines } = desktopApp();
    const clock = new VideoClock();
    const transcript = new RecordingTranscript(clock);
    const sentences: Record<string, number> = {};
    const say = (speakerId: string, text: string, isFinal = true) => {
      // The captions of a sentence share an id until the final one. Then the speaker's counter
      // goes up, and the next words belong to a new sentence.
      const id = String((sentences[speakerId] ??= 0));
      transcript.noteCaption({ id, speakerId, speaker: speakerId, text, isFinal, groupId: "", groupName: "" });
      if (isFinal) sentences[speakerId]++;
    };
    const wait = (seconds: number) => vi.advanceTimersByTime(seconds * 1000);

    // Said before `begin`, so it is dropped and missing from the expected lines.
    say("Ann", "Before");
    clock.start();
    transcript.begin("r");
    wait(10);
    // Ann's sentence begins at 10 s and is written when it is final, at 14 s. Bo's line from 12 s
    // was written before that, so it comes first in the list.
    say("Ann", "Two", false);
    wait(2);
    say("Bo", "Between");
    say("Ann", "Two sec", false);
    wait(2);
    say("Ann", " Two seconds. ");
    // Nothing is left of this after trimming, so it makes no line.
    say("Ann", "  ");
    say("Cy", "Some begin", false);
    say("Bo", "Who is cut", false);
    clock.pause();
    wait(60);
    // Ignored, as the clock is paused. Bo's next words have a new id, which makes the transcript
    // write the open "Who is cut" then, still at 14 s.
    say("Bo", "Who is cut off.");
    clock.resume();
    // The minute of the pause doesn't count, so the video is now at 15 s. Cy's sentence is only 1
    // s older and keeps its start at 14 s.
    wait(1);
    say("Cy", "Some begin before, and go on.");
    say("Ann", "A breath", false);
    // More than the 30 s of silence that a sentence survives. Although the id is the same, Ann's
    // next words start anew at 15 + 31 = 46 s.
    wait(31);
    say("Ann", "Another sentence.");
    say("Bo", "Cut", false);
    // Two gaps of 20 s are each short enough, so Bo's sentence keeps its start at 46 s even though
    // it goes on until 86 s.
    wait(20);
    say("Bo", "Cut short", false);
    wait(20);
    say("Bo", "Cut short at the", false);
    // Bo's sentence never became final. The flush sends only lines that are already written, so
    // this has to come first.
    transcript.clearUtteranceStarts();
    await transcript.flushTranscript();
    expect(lines.flat().map(({ t, text }) => [t, text])).toEqual([
      [12_000, "Between"],
      [10_000, "Two seconds."],
      [14_000, "Some begin before, and go on."],
      [46_000, "Another sentence."],
      [14_000, "Who is cut"],
      [46_000, "Cut short at the"],
    ]);
  });
});

/** Gives a chunk every few milliseconds. */
class FakeEncoder {
  static isTypeSupported = () => true;
  state = "inactive";
  ondataavailable: (event: { data: Blob }) => void = () => {};
  onstop = () => {};
  #chunks: ReturnType<typeof setInterval> | undefined;

  start() {
    this.state = "recording";
    this.#chunks = setInterval(() => this.ondataavailable({ data: new Blob(["chunk"]) }), 5);
  }

  stop() {
    clearInterval(this.#chunks);
    this.state = "inactive";
    // The end is reported after `stop` has returned, as a real `MediaRecorder` does it, so code
    // that sets things up right after the call is tested too.
    queueMicrotask(() => this.onstop());
  }
}

describe("a recording", () => {
  const event = { eventName: "Planning", eventId: 1, userId: 2, mode: "meeting" };
  const record = () => {
    vi.stubGlobal("MediaRecorder", FakeEncoder);
    const canvas = document.createElement("canvas");
    canvas.getContext("2d"); // a canvas without one can't be captured
    vi.spyOn(navigator.mediaDevices, "getDisplayMedia").mockResolvedValue(canvas.captureStream());
    const recorder = TestBed.inject(ScreenRecorder);
    const told = vi.spyOn(TestBed.inject(ToastService), "toast");
    const changes: string[] = [];
    recorder.recordingChanges.subscribe((change) => changes.push(change));
    const silent = () => null;
    // Handed back without waiting, so that a test can act while the recording is still starting.
    const starting = recorder.startRecording(event, silent, () => true);
    return { recorder, starting, told, changes };
  };
  afterEach(() => void vi.unstubAllGlobals());

  it("ends by itself when the disk is full, and keeps what was written", async () => {
    const { written, ended } = desktopApp({ room: 2 });
    const { told, changes } = record();
    // Nobody calls `stopRecording` here. The refused chunk alone has to end the recording, and the
    // file must be finished and not discarded.
    await expect.poll(() => ended).toEqual(["finished"]);
    expect(written).toHaveLength(2);
    expect(told.mock.lastCall?.[0]).toContain("it is cut short");
    expect(changes).toEqual(["started", "stopped"]);
  });

  it("can begin while the file of the last one is still being finished", async () => {
    const finishing = Promise.withResolvers<void>();
    const { written, ended } = desktopApp({ finishing: finishing.promise });
    const { recorder, starting, changes } = record();
    await starting;
    await expect.poll(() => written.length).toBeGreaterThan(0);
    recorder.stopRecording();
    // The recorder is free again while one file is still in work, which is the moment at which a
    // second recording must be able to start.
    await expect.poll(() => [recorder.isRecordingBusy, recorder.filesInWork]).toEqual([false, 1]);
    await recorder.startRecording(
      event,
      () => null,
      () => true,
    );
    finishing.resolve();
    await expect.poll(() => ended).toEqual(["finished"]);
    // The first file is finished in the middle of the second recording, which must go on without
    // another change being told.
    expect([recorder.recording, recorder.filesInWork, changes]).toEqual([true, 0, ["started", "stopped", "started"]]);
    const before = written.length;
    await expect.poll(() => written.length).toBeGreaterThan(before);
    recorder.stopRecording();
    await expect.poll(() => ended).toEqual(["finished", "finished"]);
  });

  it("says before the disk is full, for who doesn't look", async () => {
    desktopApp({ freeBytes: 100 });
    const told = vi.spyOn(TestBed.inject(ToastService), "tellAtOnce").mockReturnValue();
    const { recorder, starting } = record();
    await starting;
    await expect
      .poll(() => {
        // Set again at each poll, so the test needn't know when the recorder weighs the time
        // against the space that is left.
        recorder.recordingDurationSeconds = 60;
        return told.mock.calls.flat();
      })
      .toEqual([expect.stringContaining("disk is nearly full: your recording ends in about")]);
    recorder.stopRecording();
    await expect.poll(() => recorder.isRecordingBusy).toBe(false);
  });

  it("that is to end before it has begun leaves nothing", async () => {
    const { ended } = desktopApp();
    const { recorder, starting, told, changes } = record();
    // The stop comes while the start is under way. A file is opened all the same, so it has to be
    // discarded, and neither "started" nor "stopped" may be told.
    recorder.stopRecording();
    await starting;
    expect([ended, changes]).toEqual([["discarded"], []]);
    expect(told.mock.calls.flat()).not.toContain("Danger");
    expect(recorder.isRecordingBusy).toBe(false);
  });
});

it("starts for those who may, and ends when the host takes that back", async () => {
  desktopApp();
  const { room, me, tell } = roomWith("Ana");
  const access = TestBed.inject(RecordingAccessService);
  const recorder = TestBed.inject(ScreenRecorder);
  const stop = vi.spyOn(recorder, "stopRecording");
  const start = vi.spyOn(recorder, "startRecording").mockResolvedValue();
  expect(access.buttonTitle).toBe("Ask the host to record");
  tell("recordAllow", { value: RecordAccessRole.Access });
  await access.onRecordButton();
  expect(start).toHaveBeenCalledOnce();

  recorder.recording = true;
  me.isCoHost = true;
  // This does emit that the permission is gone, but a co-host may record without it, so the
  // recording goes on.
  tell("recordAllow", { value: RecordAccessRole.Remove });
  expect(stop).not.toHaveBeenCalled();
  me.isCoHost = false;
  // The role is still Remove, so without the co-host status the same signal now ends the
  // recording.
  room.recordAccessRemovedSubject.next();
  expect(stop).toHaveBeenCalledOnce();
});
