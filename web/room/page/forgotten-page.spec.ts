/*
 * Drives `leaveWhenForgotten` through hours of simulated time and checks in which minute it closes
 * the room. Each test sets the state of a fixture room, starts the watcher in an injection
 * context, and advances the clock to just before and, where it should leave, just past a limit.
 */
import { TestBed } from "@angular/core/testing";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { peer, roomWith } from "../room-fixture.ts";
import { leaveWhenForgotten } from "./forgotten-page.ts";

const hour = 3_600_000;
// Must run before a test calls `Date.now()` or starts the watcher, as both the dates and the
// interval have to follow the simulated time.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it("leaves an event whose time is over when nobody has been here for three hours, or touched it", () => {
  const { room } = roomWith("Ana");
  room.ME_event = { layout: "square", endTime: Date.now() + 5 * hour };
  TestBed.runInInjectionContext(leaveWhenForgotten);
  vi.advanceTimersByTime(4 * hour);
  room.PS_peers = [];
  vi.advanceTimersByTime(2 * hour);
  // Resets both counters: without it, the two hours alone so far would reach three an hour later,
  // before Bo comes.
  dispatchEvent(new KeyboardEvent("keydown"));
  vi.advanceTimersByTime(2 * hour);
  room.PS_peers = [peer("Bo")];
  vi.advanceTimersByTime(hour);
  room.PS_peers = [];
  // Bo's visit set the count back to 0, so this makes 174 minutes alone, below the limit of 180.
  vi.advanceTimersByTime(2.9 * hour);
  expect(room.status).toBe("connected");
  vi.advanceTimersByTime(0.2 * hour);
  expect(room).toMatchObject({ status: "closed", closeMessage: expect.stringContaining("nobody else") as string });
});

it("leaves also where nobody has stopped the film", () => {
  const { room } = roomWith();
  room.partyPlayback = { isPlaying: true, position: 0, startsAt: Date.now() };
  TestBed.runInInjectionContext(leaveWhenForgotten);
  // The film counts as use for its first twelve hours, and only then do the three hours alone
  // begin: it leaves at about 15 hours.
  vi.advanceTimersByTime(14.9 * hour);
  expect(room.status).toBe("connected");
  vi.advanceTimersByTime(0.2 * hour);
  expect(room.status).toBe("closed");
});

it("leaves another forgotten page, which would keep it there for ever", () => {
  const { room } = roomWith("Ana");
  TestBed.runInInjectionContext(leaveWhenForgotten);
  vi.advanceTimersByTime(11.9 * hour);
  expect(room.status).toBe("connected");
  vi.advanceTimersByTime(0.2 * hour);
  expect(room).toMatchObject({ status: "closed", closeMessage: expect.stringContaining("touched") as string });
});

it("stays while somebody shows their game, which they touch in place of the page", () => {
  const { room } = roomWith("Ana");
  room.Game_isMeStreaming = true;
  TestBed.runInInjectionContext(leaveWhenForgotten);
  vi.advanceTimersByTime(13 * hour);
  expect(room.status).toBe("connected");
});

it("stays before the event's end, however long that is away", () => {
  const { room } = roomWith();
  room.ME_event = { layout: "square", endTime: Date.now() + 5 * hour };
  TestBed.runInInjectionContext(leaveWhenForgotten);
  // Nearly five hours alone exceed the limit of three, so only the event's end time holds it back.
  vi.advanceTimersByTime(4.9 * hour);
  expect(room.status).toBe("connected");
});
