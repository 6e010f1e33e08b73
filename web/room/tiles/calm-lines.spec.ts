/*
 * Checks `CalmLines` against a faked clock.
 */
import { expect, it, vi } from "vitest";
import { CalmLines } from "./calm-lines.ts";

it("leaves time to press a line, however fast somebody changes what is there", () => {
  vi.useFakeTimers({ toFake: ["performance"] });
  const [kickOut, mute] = [{ run: "removePeer" }, { run: "mutePeer" }];
  const menu = new CalmLines();
  const shown = Array.from({ length: 40 }, (_, tenths) => {
    vi.advanceTimersByTime(100);
    return menu.transform(tenths % 2 ? [mute, kickOut] : [kickOut]).length;
  });
  // The first call, at 100 ms, starts the standstill. It is over at 3100 ms, but two lines come
  // next at 3200 ms, in call 32.
  expect(shown).toEqual([...Array<number>(31).fill(1), ...Array<number>(9).fill(2)]);
  vi.useRealTimers();
});
