/*
 * Checks with a simulated clock that silence alone makes the receiver connect again, and that
 * closing it ends this.
 */
import { afterEach, expect, it, vi } from "vitest";
import type { ViewerMessage } from "../../../protocol/stream-viewing.ts";
import { StreamReceiver } from "./stream-receiver.ts";

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("connects anew when it hears nothing any more, though the browser takes the connection for a good one", () => {
  vi.useFakeTimers();
  const opened: WebSocket[] = [];
  vi.stubGlobal("WebSocket", function (this: WebSocket) {
    opened.push(this);
    // Never reports a closed connection, so that only the receiver's own timer can open another.
    this.close = () => {};
  });
  const hear = (message: ViewerMessage) =>
    opened.at(-1)?.onmessage?.(new MessageEvent("message", { data: JSON.stringify(message) }));
  const receiver = new StreamReceiver("ws://platform.test/", () => {});
  hear({ isOnAir: false });
  // Four signs of life, 15 seconds apart, each put the deadline off.
  for (let second = 0; second < 60; second += 15) {
    vi.advanceTimersByTime(15_000);
    hear({ isThere: true });
  }
  expect(opened).toHaveLength(1);
  vi.advanceTimersByTime(60_000);
  expect(opened.length).toBeGreaterThan(1);
  receiver.close();
  // After closing, a minute must pass without another socket.
  const { length } = opened;
  vi.advanceTimersByTime(60_000);
  expect(opened).toHaveLength(length);
});
