/*
 * Runs the size choice on fake timers, so that ten seconds of patience pass at once, and collects
 * in `told`, in order, what the sender hears.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { WantedSizes } from "./wanted-sizes.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it("tells a sender the largest size that somebody receives, at once when it grows and ten seconds after it shrank", () => {
  const told: number[] = [];
  const after = (milliseconds: number, run: () => void) => {
    const timer = setTimeout(run, milliseconds);
    return () => clearTimeout(timer);
  };
  // With three sizes the sender starts at 2, and nobody receives yet, so the first wait ends by
  // telling 0.
  const sizes = new WantedSizes({ after }, 3, (largest) => told.push(largest));
  const [ana, bo] = [{}, {}];
  vi.advanceTimersByTime(9000);
  expect(told, "all are sent at first").toEqual([]);
  vi.advanceTimersByTime(1000);
  expect(told).toEqual([0]);

  sizes.set(ana, 1);
  sizes.set(bo, 2);
  sizes.set(bo, 2);
  sizes.set(ana, 0);
  expect(told).toEqual([0, 1, 2]);
  sizes.set(bo);
  vi.advanceTimersByTime(9000);
  // Cancels the wait after nine of its ten seconds, so the drop to 1 below waits its full ten.
  sizes.set(bo, 2);
  vi.advanceTimersByTime(9000);
  sizes.set(bo, 1);
  vi.advanceTimersByTime(9000);
  expect(told, "somebody looked closer again").toEqual([0, 1, 2]);
  vi.advanceTimersByTime(1000);
  expect(told).toEqual([0, 1, 2, 1]);
});
