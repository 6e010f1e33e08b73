import { isFault, isPassing } from "./rest/remote.ts";

const longestPause = 30_000;
/** In a row, over half a minute: then it is no hiccup. */
const mostFaults = 6;

/**
 * Does again what failed in passing, until it goes well, is refused, or nobody waits for it any more. Who doesn't answer is
 * asked for ever, what page or platform do wrong isn't done for ever.
 */
export async function insist<T>(work: () => Promise<T>, signal: AbortSignal): Promise<T> {
  let faults = 0;
  for (let pause = 1000; ; pause = Math.min(2 * pause, longestPause)) {
    try {
      return await work();
    } catch (error) {
      signal.throwIfAborted();
      faults = isFault(error) ? faults + 1 : 0;
      if (!isPassing(error) || faults === mostFaults) throw error;
      console.warn("[again]", error);
    }
    await new Promise((rested) => {
      setTimeout(rested, pause);
      signal.addEventListener("abort", rested, { once: true });
    });
    signal.throwIfAborted();
  }
}
