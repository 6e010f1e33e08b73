/*
 * Runs a loop whose first run fails, and checks that it repeats until ended and logs once.
 */
import { expect, it, vi } from "vitest";
import { again } from "./listeners.ts";

it("a loop that fails once goes on, until it is ended", async () => {
  const logged = vi.spyOn(console, "error").mockReturnValue();
  const run = vi.fn().mockRejectedValueOnce(new Error("The disk is full"));
  const end = again("Sweeping", 1, run);
  await expect.poll(() => run.mock.calls.length).toBeGreaterThan(2);
  end();
  const runs = run.mock.calls.length;
  // Many pauses of 1 ms fit in here, so a surviving timer would show.
  await new Promise((later) => setTimeout(later, 20));
  expect(run).toHaveBeenCalledTimes(runs);
  expect(logged).toHaveBeenCalledOnce();
});
