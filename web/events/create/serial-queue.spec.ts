/*
 * Checks the queue's order, its recovery after a failed task, and what stopping does to running,
 * waiting and later tasks.
 */
import { expect, it } from "vitest";
import { SerialQueue } from "./serial-queue.ts";

it("runs one task at a time, drops those that wait when it is stopped, and goes on after that", async () => {
  const queue = new SerialQueue();
  const log: string[] = [];
  const task = (name: string) => async () => {
    log.push(`${name} starts`);
    await new Promise((done) => setTimeout(done));
    log.push(`${name} ends`);
    return name;
  };
  const failing = queue.push(() => Promise.reject(new Error("No picture")));
  const first = queue.push(task("first"));
  await expect(failing).rejects.toThrow("No picture");
  // Without this turn, `stop` would come before the first task has passed its signal check, and it
  // would be rejected like the second.
  await Promise.resolve(); // the first task begins
  const second = queue.push(task("second"));
  // The first task is now asleep in its timer and the second waits behind it.
  queue.stop();
  const third = queue.push(task("third"));
  await expect(second).rejects.toThrow();
  expect(await Promise.all([first, third])).toEqual(["first", "third"]);
  expect(log).toEqual(["first starts", "first ends", "third starts", "third ends"]);
});
