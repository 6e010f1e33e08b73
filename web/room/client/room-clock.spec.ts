/*
 * Checks the room's clock against a simulated room that is an hour ahead and answers after
 * scripted delays, with fake timers to make them exact.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { roomWith } from "../room-fixture.ts";

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** A room whose clock is an hour ahead, over a slow line. */
function distantRoom() {
  const { room, socket } = roomWith();
  const line = { ahead: 3_600_000, delays: [] as [up: number, down: number][], questions: 0 };
  const wait = (delay: number) => new Promise((arrived) => setTimeout(arrived, delay));
  socket.socket = { connected: true } as never;
  socket.requestWhole = async () => {
    // The pairs are used in turn and then from the start: eight questions with three pairs take
    // the third one twice.
    const [up, down] = line.delays[line.questions++ % line.delays.length] ?? [0, 0];
    await wait(up);
    // The room reads its clock between the two ways, so unequal delays shift the estimate by half
    // their difference.
    const data = Date.now() + line.ahead;
    await wait(down);
    return { data } as never;
  };
  return { room, line, error: () => Math.round(room.now() - Date.now() - line.ahead) };
}

it("tells the room's time by the quickest of its answers", async () => {
  const { room, line, error } = distantRoom();
  line.delays = [
    [50, 250],
    [50, 54],
    [180, 60],
  ];
  room.entered.next();
  await vi.advanceTimersByTimeAsync(3000);
  expect(line.questions).toBe(8);
  // The quickest pair, 50 and 54, puts the middle at 52 although the clock was read at 50: 2
  // milliseconds off. The pair 50 and 250 would be 100 off.
  expect(Math.abs(error())).toBeLessThanOrEqual(2);
});

it("asks again while it is read, and notices that the computer slept", async () => {
  const { room, line, error } = distantRoom();
  line.delays = [[10, 10]];
  room.entered.next();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(line.questions).toBe(8);
  line.ahead += 5000;
  // Slower than the old answers, yet it must win: 5000 apart is more than the doubts of 10 and 100
  // allow, so the old ones are dropped.
  line.delays = [[100, 100]];
  room.now();
  // The first reading has just asked, so this one must not ask again: nine questions, not ten.
  room.now();
  await vi.advanceTimersByTimeAsync(1000);
  expect(line.questions).toBe(9);
  expect(error()).toBe(0);
});
