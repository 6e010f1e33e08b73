/*
 * Tests captions from sound to screen: cutting and converting samples, reading a recognition
 * service's messages, live lines and retries in a room, the caption bar, stored settings and text
 * helpers. The tests in a room build on `roomWith`: `socket.answers` sets what a request gets
 * back, `socket.asked` lists what was asked, and `tell` plays a notification of the room. Where
 * time matters there, the clock is a fake one that each test moves on by itself.
 */
import { TestBed } from "@angular/core/testing";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { ToastService } from "../core/toasts/toast-service.ts";
import { refusal, roomWith } from "../room/room-fixture.ts";
import { CaptionAudioCapture, resampleLinear, SampleChunker } from "./audio-capture.ts";
import { CAPTION_PREFS_KEY, CaptionSettingsService } from "./caption-settings-service.ts";
import { floatToPcm16, LiveTranscriptionSession, pcm16ToBase64 } from "./live-session.ts";
import { LiveCaptionBarComponent } from "./live-caption-bar.ts";
import { Spoken } from "./spoken.ts";
import { SpeechService } from "./speech-service.ts";
import { countWords, stripTags } from "./text/transcript-text.ts";

describe("sound for the recognition", () => {
  it("is cut into even chunks, whatever comes", () => {
    // With chunks of 4, the first three samples wait and an empty push changes nothing. Six more
    // make nine, which gives two chunks and leaves one sample for `flatten`.
    const chunker = new SampleChunker(4);
    const push = (...samples: number[]) => chunker.push(Float32Array.from(samples)).map((chunk) => [...chunk]);
    expect(push(1, 2, 3)).toEqual([]);
    expect(push()).toEqual([]);
    expect(push(4, 5, 6, 7, 8, 9)).toEqual([
      [1, 2, 3, 4],
      [5, 6, 7, 8],
    ]);
    expect([...chunker.flatten()]).toEqual([9]);
  });

  it("has the wanted rate and form", () => {
    // 2048 samples at a third of the rate would be 682.67, and the length is rounded down.
    expect(resampleLinear(new Float32Array(2048), 48_000, 16_000)).toHaveLength(682);
    // At half the rate every second sample is left, those at positions 0 and 2.
    expect([...resampleLinear(Float32Array.of(0, 1, 2, 3), 32_000, 16_000)]).toEqual([0, 2]);
    const samples = floatToPcm16(Float32Array.of(-2, -1, 0.5, 1));
    // -2 is clamped to -1 first. Half of 32,767 is 16,383.5, which loses its fraction.
    expect([...samples]).toEqual([-32_768, -32_768, 16_383, 32_767]);
    // The view starts two samples into its buffer, so this fails if the whole buffer is encoded
    // instead of the view.
    expect(pcm16ToBase64(samples.subarray(2))).toBe("/z//fw==");
  });

  it("is sent from half a second before a voice until 2.5 seconds after it", () => {
    const spoken = new Spoken();
    // 1600 samples are a tenth of a second at 16,000 a second. The result is how many chunks are
    // let through by this push.
    const chunk = (loudness: number) => spoken.push(new Float32Array(1600).fill(loudness)).length;
    const sent = [...Array<number>(20).fill(0), 0.1, 0.1, ...Array<number>(40).fill(0.0001), 0.1].map(chunk);
    // Twenty silent chunks send nothing. The first loud one brings the five before it along, hence
    // 6. After the voice, 25 quiet chunks (2.5 seconds) still pass and 15 are held back, until the
    // next loud one again brings five. A loudness of 0.0001 counts as quiet.
    expect(sent).toEqual([
      ...Array<number>(20).fill(0),
      6,
      1,
      ...Array<number>(25).fill(1),
      ...Array<number>(15).fill(0),
      6,
    ]);
  });

  it("comes also where a browser connects no microphone of another rate", async () => {
    // Only the first connection fails, so a second try with another context can succeed.
    vi.spyOn(AudioContext.prototype, "createMediaStreamSource").mockImplementationOnce(() => {
      throw new DOMException("", "NotSupportedError");
    });
    const capture = new CaptionAudioCapture(() => {});
    // Gives a real audio track without asking for a microphone.
    const [track] = new AudioContext().createMediaStreamDestination().stream.getAudioTracks();
    if (track) await capture.start(track);
    // A context made without options has the browser's own rate, so equal rates show that the
    // capture fell back to it.
    expect(capture.ctx?.sampleRate).toBe(new AudioContext().sampleRate);
    capture.stop();
  });
});

it("reads both ways in which a service tells texts in the making from whole ones", () => {
  const told: string[] = [];
  // All hooks write into one list, which checks their order too: a whole text gets a "!", and the
  // time left is in milliseconds.
  const hooks = {
    onPartial: (_: unknown, text: string) => told.push(text),
    onFinal: (_: unknown, text: string) => told.push(`${text}!`),
    onClose: () => {},
    onGoAway: (_: unknown, left: number | null) => told.push(String(left)),
  };
  const session = new LiveTranscriptionSession("s1", hooks, Date.now);
  const hear = (serverContent: object) => session.handleMessage({ serverContent });
  hear({ inputTranscription: { text: "One" } });
  hear({ inputTranscription: { text: "One two" } });
  hear({ turnComplete: true });
  // The text was already told as whole, so a second end of the turn adds nothing.
  hear({ turnComplete: true });
  // Once a text has come as interim, `inputTranscription` means a whole one, so "Three four" is
  // final without an end of the turn.
  hear({ interimInputTranscription: { text: "Three" } });
  hear({ inputTranscription: { text: "Three four" } });
  // The time left may be a text with its unit, a number of seconds, or seconds with nanos: 4 s and
  // 1,000,000 ns make 4001 ms. A text without "s" and an empty object give null.
  for (const timeLeft of [" 2.5s ", "2.5", 3, { seconds: "4", nanos: 1_000_000 }, {}])
    session.handleMessage({ goAway: { timeLeft }, serverContent: { turnComplete: true } });
  expect(told).toEqual(["One", "One two", "One two!", "Three", "Three four!", "2500", "null", "3000", "4001", "null"]);
});

describe("in the room", () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  it("reads along, one line a speaker, each for seven seconds", async () => {
    const { room, socket, tell, me } = roomWith("Ana", "Bo", "Cy");
    Object.assign(socket.answers, { enableCC: "english", getCCCounts: { totalCCCount: 1, groupCCCount: 0 } });
    const say = (peerName: string, text: string, time: number) => {
      const peerId = peerName.toLowerCase().padEnd(8, "0");
      // All speakers share one sentence id, yet the transcript ends with a line for each, so lines
      // must be told apart by more than the id.
      tell("newCC", { id: "sentence", peerId, peerName, text, time, is_final: false, group_id: null });
    };
    // Said before captions are on, so it must not turn up in the transcript below.
    say("Ana", "Unread", 0);
    await room.enableClosedCaption();
    expect(me.isCCDisplaying).toBe(true);
    say("Ana", "One", 1);
    say("Bo", "Two", 2);
    await vi.advanceTimersByTimeAsync(5000);
    // Starts Bo's seven seconds anew and makes Ana's line, of time 1, the older one. Cy therefore
    // takes Ana's place, and the empty text of Dee takes nobody's.
    say("Bo", "Two three", 3);
    say("Cy", "Four", 4);
    say("Dee", "", 5); // a cough
    const shown = () => [room.currentSpeaker1Data?.message, room.currentSpeaker2Data?.message];
    expect(shown()).toEqual(["Four", "Two three"]);
    await vi.advanceTimersByTimeAsync(7000);
    expect(shown()).toEqual([undefined, undefined]);
    expect(room.ccData.map(({ message }) => message)).toEqual(["One", "Two three", "Four"]);
    socket.answers.disableCC = refusal;
    // The refusal reaches the caller, and captions stay on because the room hasn't agreed to stop.
    await expect(room.disableClosedCaption()).rejects.toBe(refusal);
    expect(me.isCCDisplaying).toBe(true);
  });

  it("follows my voice while somebody reads, tries again after failures, and says when it gives up", async () => {
    const { room, socket, tell } = roomWith("Ana");
    const starts = vi.spyOn(TestBed.inject(SpeechService), "startSession").mockRejectedValue(new Error("No"));
    const told = vi.spyOn(TestBed.inject(ToastService), "toast");
    socket.answers.getCCCounts = { totalCCCount: 1, groupCCCount: 1 };
    room.ME_audioTrack = {} as MediaStreamTrack;
    tell("startCC");
    await vi.advanceTimersByTimeAsync(60_000);
    expect(starts).not.toHaveBeenCalled(); // muted

    room.ME_audioUnmute = true;
    room.hearersChanged.next();
    // Each row waits some seconds more and then gives the total of attempts. The first comes at
    // once, the others after pauses of 1, 2, 4, 8 and 15 seconds. A further minute brings no
    // seventh.
    for (const [seconds, count] of [
      [0, 1],
      [1, 2],
      [2, 3],
      [4, 4],
      [8, 5],
      [15, 6],
      [60, 6],
    ] as const) {
      await vi.advanceTimersByTimeAsync(seconds * 1000);
      expect(starts).toHaveBeenCalledTimes(count);
    }
    expect(told.mock.lastCall?.[0]).toContain("Captions can't follow your voice.");
  });

  it("sends a sentence that the room didn't hear once more after the next join", async () => {
    const { room, socket } = roomWith();
    const { RoomError } = await import("../core/rest/remote.ts");
    socket.answers.sendCC = new RoomError("Gone", "NOT_CONNECTED");
    await room.passCCData("Half", false);
    await room.passCCData("Half a sentence.", true);
    socket.answers.sendCC = { time: 5 };
    room.entered.next();
    // Moves no time, but lets the promises that the join has started settle.
    await vi.advanceTimersByTimeAsync(0);
    const sent = socket.asked.flatMap(([name, said]) =>
      name === "sendCC" ? [said as { id: string; text: string }] : [],
    );
    // Only the final text is sent again; the half one is outdated by then.
    expect(sent.map(({ text }) => text)).toEqual(["Half", "Half a sentence.", "Half a sentence."]);
    // The repeat keeps its id, so it still belongs to the same sentence.
    expect(new Set(sent.map(({ id }) => id)).size).toBe(1);
  });
});

it("shows the newest lines where the reader has put them", () => {
  const { room, me } = roomWith("Ana");
  const fixture = TestBed.createComponent(LiveCaptionBarComponent);
  const prefs = TestBed.inject(CaptionSettingsService);
  // Renders before each look, since changes of the room or the settings show only after that.
  const bar = () => {
    fixture.detectChanges();
    return (fixture.nativeElement as HTMLElement).querySelector("section");
  };
  room.currentSpeaker2Data = { peerId: "ana00000", peerName: "Ana", message: "<b>Hi</b>", time: 1, group_id: null };
  expect(bar()).toBeNull();
  me.isCCDisplaying = true;
  // The tags appear as text, which proves that a message is not rendered as markup.
  expect(bar()?.querySelector("p")?.textContent.replace(/\s+/g, "")).toBe("Ana<b>Hi</b>");
  const press = (key: string) => bar()?.dispatchEvent(new KeyboardEvent("keydown", { key }));
  press("ArrowLeft");
  expect(prefs.prefs.cx).toBeLessThan(0.5);
  expect(bar()?.style.getPropertyValue("--x")).toBe(String(prefs.prefs.cx));
  // Drops the reader's own position, and the bar returns to the middle.
  press("Home");
  expect(prefs.hasCustomPosition).toBe(false);
  expect(bar()?.style.getPropertyValue("--x")).toBe("0.5");
});

// The expected values are in the order size, opacity, width, names, `cx`, `bottom`. Numbers out of
// range go to the nearest bound (40 to 36, 5000 to 4000), and values of a wrong type get the
// default (the text "20" gives 18). A bad `cx` beside a usable `bottom` becomes 0.5, while both
// stay null if neither is stored.
it.each([
  [{ fontSize: 40, opacity: 0.567, width: "huge", showNames: "no" }, [36, 0.57, "medium", true, null, null]],
  [
    { fontSize: "20", opacity: 1, width: "wide", showNames: false, cx: 1.5, bottom: -3 },
    [18, 0.95, "wide", false, 1, 0],
  ],
  [{ fontSize: 20.5, cx: "left", bottom: 5000, more: 1 }, [21, 0.72, "medium", true, 0.5, 4000]],
])("reads stored settings %j field by field", (stored, expected) => {
  // Stored before the service is injected, because that is when it is created.
  localStorage.setItem(CAPTION_PREFS_KEY, JSON.stringify(stored));
  expect(Object.values(TestBed.inject(CaptionSettingsService).prefs)).toEqual(expected);
  localStorage.removeItem(CAPTION_PREFS_KEY);
});

it("cleans and counts", () => {
  expect(stripTags("<b>Hello</b> world ")).toBe("Hello world");
  // Tabs and line breaks part words too; a text of tags alone, or none, has no words.
  expect([" one\ttwo\nthree ", "<br>", undefined].map(countWords)).toEqual([3, 0, 0]);
});
