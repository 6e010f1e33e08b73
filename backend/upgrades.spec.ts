import { EventEmitter } from "node:events";
import type { Socket } from "node:net";
import { afterEach, expect, it, vi } from "vitest";
import type { WebSocket } from "ws";
import { expectReader } from "./upgrades.ts";

afterEach(() => vi.useRealTimers());

it.each([
  ["who lives and reads nothing", 0, true],
  ["nobody who reads slowly", 10, false],
])("ends %s", (_who, readsEvery, isEnded) => {
  vi.useFakeTimers();
  const line = new EventEmitter();
  const socket = Object.assign(new EventEmitter(), { bufferedAmount: 1, terminate: vi.fn() });
  expectReader(socket as unknown as WebSocket, line as Socket);
  for (let second = 1; second <= 30; second++) {
    vi.advanceTimersByTime(1000);
    // With `readsEvery` 0 the remainder is NaN, so "drain" isn't emitted at all; with 10 it comes
    // at seconds 10, 20 and 30.
    if (second % readsEvery === 0) line.emit("drain");
    socket.emit("message");
  }
  expect(socket.terminate.mock.calls.length > 0).toBe(isEnded);
});
