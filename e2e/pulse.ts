// Feels how long a back end stands still, from a thread of its own beside whatever keeps the test busy.
import { isMainThread, parentPort, Worker, workerData } from "node:worker_threads";

/** Returns a function that resolves with the longest pause since then, in milliseconds. */
export function feelPulse(url: string) {
  const pulse = new Worker(new URL(import.meta.url), { workerData: url });
  return () => {
    const longest = new Promise<number>((heard) => pulse.once("message", heard));
    pulse.postMessage("end");
    return longest;
  };
}

/** Asks the back end for little, again and again, from an address of its own as requests of one wait for each other. */
async function ask(url: string) {
  let [longest, isOver] = [0, false];
  parentPort?.once("message", () => (isOver = true));
  while (!isOver) {
    const asked = performance.now();
    const answer = await fetch(`${url}/user/pageSettings`, { headers: { "x-forwarded-for": "10.255.0.1" } });
    if (!answer.ok) throw new Error(await answer.text());
    await answer.text();
    longest = Math.max(longest, performance.now() - asked);
    await new Promise((next) => setTimeout(next, 5));
  }
  parentPort?.postMessage(longest);
}
if (!isMainThread) void ask(workerData as string);
