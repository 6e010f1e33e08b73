/*
 * Checks the order in which `Turns` answers, and when it stops reading a connection. Callers are
 * plain objects with the few members that `Turns` uses, so no socket is needed. The first test
 * spends real time, the second moves a fake clock, and the third never lets its caller get in
 * line.
 */
import { expect, it, vi } from "vitest";
import { type Caller, Turns } from "./turns.ts";

/** A connection whose reader keeps up. */
const caller = (...payers: string[]) =>
  ({ payers, waiting: [], whenReady: (start: () => void) => start(), listen: () => {} }) as unknown as Caller;

/**
 * Blocks instead of awaiting, so that the time is charged to the caller whose work is running.
 */
const busy = (milliseconds: number) => {
  const until = performance.now() + milliseconds;
  while (performance.now() < until);
};

it("answers who asks little before the rest of a flood, and everybody in the order of their requests", async () => {
  const turns = new Turns();
  const flood = [caller("one", "their network"), caller("two", "their network")];
  const answered: string[] = [];
  let lookedAt = 0;
  const ask = () => {
    lookedAt = answered.length;
    turns.take(caller("somebody"), () => answered.push("somebody"));
  };
  const done = new Promise<void>((end) => {
    for (let count = 0; count < 40; count++)
      for (const [index, one] of flood.entries())
        turns.take(one, () => {
          busy(2);
          answered.push(`${String(index)} ${String(count)}`);
          // An immediate runs only when the flood's work pauses between slices, so `lookedAt` also
          // shows that it does pause.
          if (answered.length === 10) setImmediate(ask);
          if (answered.length === 81) end();
        });
  });
  await done;
  expect(lookedAt).toBeLessThan(70);
  // A new payer has cost nothing and stands on the lowest step, out of reach of the flood's.
  expect(answered.indexOf("somebody")).toBeLessThanOrEqual(lookedAt + 1);
  for (const index of ["0", "1"])
    expect(answered.filter((one) => one.startsWith(`${index} `))).toEqual(
      Array.from({ length: 40 }, (_, count) => `${index} ${String(count)}`),
    );
});

it("passes nobody over of a hall that comes in faster than it can be answered", async () => {
  vi.useFakeTimers({ toFake: ["performance"] });
  const turns = new Turns();
  const people = 2000;
  const waits: number[] = [];
  await new Promise<void>((end) => {
    let asked = 0;
    const come = () => {
      // One person comes every 4 ms but takes 5 ms to answer, so the line grows by 1 ms for each:
      // the last of 2000 waits about 2000 ms.
      for (; asked < people && asked * 4 <= performance.now(); asked++) {
        const since = performance.now();
        turns.take(caller(String(asked), "their room", "their network"), () => {
          // Only this moves the clock, so newcomers are let in from here, too.
          vi.advanceTimersByTime(5);
          waits.push(performance.now() - since);
          if (waits.length === people) end();
          else come();
        });
      }
    };
    come();
  });
  vi.useRealTimers();
  expect(Math.max(...waits), "as long as the last one waits").toBeLessThan(1.1 * people);
});

it("reads the signs of life of who waits for an answer, and no flood", () => {
  const turns = new Turns();
  const listened: boolean[] = [];
  const one = {
    ...caller("one"),
    // Never ready, so nothing leaves the queue: 62,000 letters stay below the limit of 100,000,
    // and the fourth request makes it 112,000.
    whenReady: () => {},
    listen: (on: boolean) => listened.push(on),
  } as unknown as Caller;
  for (const letters of [10_000, 50_000, 2000]) turns.take(one, () => {}, letters);
  expect(listened).toEqual([]);
  turns.take(one, () => {}, 50_000);
  expect(listened).toEqual([false]);
});
