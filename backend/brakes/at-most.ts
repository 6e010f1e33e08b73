import { Refusal } from "../refusal.ts";

/**
 * Runs a few tasks at a time. Each asker has a turn before anybody has a second one, so whoever brings many waits for
 * them, and the others hardly do. One asker may have `mostWaiting` tasks in line.
 */
export function atMost(places: number, mostWaiting = 5000) {
  const waiting = new Map<string, (() => void)[]>();
  let free = places;

  function startNext() {
    const [next] = waiting;
    if (!next) {
      free++;
      return;
    }
    const [who, tasks] = next;
    const start = tasks.shift();
    waiting.delete(who);
    if (tasks.length) waiting.set(who, tasks); // behind the others
    start?.();
  }

  return async <T>(who: string, task: () => Promise<T>) => {
    if (free) free--;
    else {
      const own = waiting.get(who) ?? [];
      if (own.length >= mostWaiting) throw new Refusal("Too much at once. Try again in a moment", 429);
      waiting.set(who, own);
      await new Promise<void>((start) => own.push(start));
    }
    try {
      return await task();
    } finally {
      startNext();
    }
  };
}
