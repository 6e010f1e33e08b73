/*
 * Tests the handover between sessions with a fake clock and sessions that send nothing. `told`
 * collects what the manager delivers, with "!" after each finished text. The waits follow the
 * default timings: the second session opens after 600 - 90 = 510 seconds.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { CaptionSessionConfig } from "../../protocol/rest/caption-calls.ts";
import type { LiveTranscriptionSession } from "./live-session.ts";
import { RotatingSessionManager } from "./rotating-sessions.ts";

// Replaces the timers and the clock, both of which the manager uses by default, so minutes pass at
// once.
beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** A transcription with sessions that the test controls. */
async function transcription({ refuses = false } = {}) {
  const told: string[] = [];
  const sessions: LiveTranscriptionSession[] = [];
  // An object, so that a test can make the token fail after the first session has started.
  const state = { refuses };
  const manager = new RotatingSessionManager(
    {
      fetchToken: () => (state.refuses ? Promise.reject(new Error("No")) : Promise.resolve({} as CaptionSessionConfig)),
      openSession: (id) => {
        const session = { id, status: "active", partialText: "", startedAt: 0, sendAudio: vi.fn(), endAudio: vi.fn() };
        const opened = Object.assign(session, { close: vi.fn() }) as unknown as LiveTranscriptionSession;
        sessions.push(opened);
        return Promise.resolve(opened);
      },
      createAudio: () => ({ start: () => Promise.resolve(), stop: () => {} }),
    },
    {
      onPartial: (text) => told.push(text),
      onFinal: (text) => told.push(`${text}!`),
      onClosed: (reason) => told.push(reason),
    },
  );
  await manager.start({} as MediaStreamTrack);
  const at = (index: number) => sessions[index] as LiveTranscriptionSession;
  // Sets `partialText` before calling the hook, as a real session does. The manager looks at it to
  // recognise a pause.
  const says = (index: number, text: string, isFinal = false) => {
    at(index).partialText = isFinal ? "" : text;
    manager.hooks[isFinal ? "onFinal" : "onPartial"](at(index), text);
  };
  return { manager, told, at, says, state, sessions };
}

it("changes to the next session at a pause, and writes nothing twice", async () => {
  const { manager, told, at, says } = await transcription();
  await vi.advanceTimersByTimeAsync(510_000);
  says(0, "Before");
  says(1, "Before");
  // Longer than the shortest overlap of 2000 ms, but the open sentence still holds the change
  // back.
  await vi.advanceTimersByTimeAsync(5000);
  expect(manager.current).toBe(at(0));
  says(0, "Before the pause", true);
  says(1, "Before the pause", true);
  // One polling interval is enough, now that the sentence is finished.
  await vi.advanceTimersByTimeAsync(200);
  expect(manager.current).toBe(at(1));
  // The first session no longer counts after the change, so this text must not appear in `told`.
  says(0, "late");
  says(1, "After", true);
  expect(told).toEqual(["Before", "Before the pause!", "After!"]);
  manager.sendAudio(new Int16Array(1));
  expect([at(0), at(1)].map(({ sendAudio }) => vi.mocked(sendAudio).mock.calls.length)).toEqual([0, 1]);
});

it("changes in the middle of a sentence when the speaker never pauses", async () => {
  const { manager, told, at, says } = await transcription();
  await vi.advanceTimersByTimeAsync(510_000);
  says(0, "On and on");
  // The longest overlap. The change is now forced, and the open sentence is delivered as finished.
  await vi.advanceTimersByTimeAsync(30_000);
  expect(manager.current).toBe(at(1));
  expect(told).toEqual(["On and on", "On and on!"]);
});

it("follows a notice at once, and says when nothing can take over", async () => {
  const { manager, told, at, state } = await transcription();
  manager.hooks.onGoAway?.(at(0), 30_000);
  // Passes no time, but lets the promises for the token and the new session resolve.
  await vi.advanceTimersByTimeAsync(0);
  expect(manager.current).toBe(at(1));
  state.refuses = true;
  manager.hooks.onGoAway?.(at(1), 30_000);
  await vi.advanceTimersByTimeAsync(0);
  expect(told).toEqual(["GoAway received and no standby session could be opened"]);
});

it("keeps what was said when a session dies, and when it is stopped", async () => {
  const first = await transcription();
  first.says(0, "Half a sen");
  // There is no standby, so the open sentence is delivered first and the reason after it.
  first.manager.hooks.onClose(first.at(0), 1011, "crash", true);
  expect(first.told).toEqual(["Half a sen", "Half a sen!", "Gemini closed the session (code 1011: crash)"]);

  const second = await transcription();
  second.says(0, "My last");
  second.manager.stop();
  second.says(0, "My last words", true);
  // The time allowed for the last words. The finished text has emptied `partialText`, so closing
  // adds nothing to `told`.
  await vi.advanceTimersByTimeAsync(800);
  expect(second.told).toEqual(["My last", "My last words!"]);
  expect(second.at(0).close).toHaveBeenCalled();
});
