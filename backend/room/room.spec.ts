/*
 * Checks that one timer's throw or rejection is logged without stopping the others, and that
 * cancelled timers and those of a closed room never run.
 */
import type { Server } from "socket.io";
import { expect, it, vi } from "vitest";
import type { EventRecord } from "../../protocol/event-record.ts";
import { Room } from "./room.ts";

it("runs timers until it is closed, whichever of them fail", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const io = { in: () => ({ disconnectSockets: () => {} }) } as unknown as Server;
  const room = new Room("100", {} as EventRecord, io);
  const run: string[] = [];
  room.after(1, () => {
    throw new Error("at once");
  });
  room.after(1, () => Promise.reject(new Error("later")));
  room.after(1, () => run.push("good"));
  // The trailing call cancels this timer before it can fire.
  room.after(1, () => run.push("ended"))();
  await expect.poll(() => log).toHaveBeenCalledTimes(2);
  room.after(1, () => run.push("of a closed room"));
  room.close();
  room.after(1, () => run.push("after its end"));
  // Outlasts the 1 ms timers, so one that survived `close` would show up in `run`.
  await new Promise((done) => setTimeout(done, 10));
  expect(run).toEqual(["good"]);
});
