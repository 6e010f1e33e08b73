/*
 * Tests with a fake clock how troubles are counted and printed.
 */
import { afterEach, expect, it, vi } from "vitest";
import { tellOfTrouble } from "./troubles.ts";

afterEach(() => void vi.useRealTimers());

it("tells at once of the first one, and of all others in a line a minute", () => {
  vi.useFakeTimers();
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  const lines = () => warn.mock.calls.splice(0).flat();
  const ana = {};
  // The first call is printed at once. The other two wait for the next line, where Ana counts
  // again, beside someone new from "school".
  for (const [network, person] of [["home", ana] as const, ["home", ana] as const, ["school", {}] as const])
    tellOfTrouble("found no room", network, person);
  expect(lines()).toEqual(["1 person of 1 network found no room"]);
  vi.advanceTimersByTime(60_000);
  expect(lines()).toEqual(["2 people of 2 networks found no room"]);
  vi.advanceTimersByTime(120_000);
  expect(lines()).toEqual([]);
  tellOfTrouble("found no room", "home");
  expect(lines()).toHaveLength(1);
  // Lets the last minute pass, so that no trouble stays noted in the module.
  vi.advanceTimersByTime(60_000);
});
