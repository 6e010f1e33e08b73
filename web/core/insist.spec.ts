/*
 * Checks how often `insist` repeats failing work and what ends it. Fake timers let minutes of
 * pauses go by at once, and the count of calls to `work` shows how many attempts were made.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { insist } from "./insist.ts";
import { RoomError } from "./rest/remote.ts";

const late = new RoomError("The event did not answer", "NO_ANSWER");
const refused = new RoomError("No", "NOT_ALLOWED");

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("asks again while a failure passes, until there is an answer", async () => {
  const work = vi.fn().mockRejectedValueOnce(late).mockRejectedValueOnce(late).mockResolvedValue("here");
  const answer = insist(work, new AbortController().signal);
  // The pauses after the two failures, which double from one second.
  await vi.advanceTimersByTimeAsync(1000 + 2000);
  await expect(answer).resolves.toBe("here");
});

it.each([
  ["nobody answers", late, 20],
  ["the platform fails", new RoomError("Try again", "FAILED"), 6],
  ["the page fails", new TypeError("x is undefined"), 6],
])("asks so often within some minutes: %s", async (_, failure, times) => {
  const work = vi.fn().mockRejectedValue(failure);
  const ending = new AbortController();
  const answer = insist(work, ending.signal).catch(() => {});
  // The pauses of 1, 2, 4, 8 and 16 seconds make 31 and lead to the sixth attempt, where faults
  // end. Fourteen more pauses of 30 seconds bring the unanswered case to 20.
  await vi.advanceTimersByTimeAsync(31_000 + 14 * 30_000);
  ending.abort();
  await answer;
  expect(work).toHaveBeenCalledTimes(times);
});

it("takes a verdict as it is", async () => {
  const work = vi.fn().mockRejectedValue(refused);
  await expect(insist(work, new AbortController().signal)).rejects.toBe(refused);
  expect(work).toHaveBeenCalledTimes(1);
});

// At 0 ms the work is still under way when the signal aborts, and its later refusal must not come
// through. At 500 ms it has already failed, and the abort falls into the first pause of 1000 ms.
it.each([0, 500])("ends when nobody waits for it any more, and then tells of no failure: after %i ms", async (time) => {
  const answer = Promise.withResolvers<never>();
  const work = vi.fn(() => answer.promise);
  const waiting = new AbortController();
  const ended = expect(insist(work, waiting.signal)).rejects.toMatchObject({ name: "AbortError" });
  if (time) answer.reject(late);
  await vi.advanceTimersByTimeAsync(time);
  waiting.abort();
  answer.reject(refused);
  await ended;
  expect(work).toHaveBeenCalledTimes(1);
});
