import { isFault, isPassing } from "./rest/remote.ts";

const longestPause = 30_000;
/** The most faults in a row. So many in half a minute are no hiccup. */
const mostFaults = 6;

/**
 * Does something again that failed in passing, until it succeeds, is refused or is aborted. Without an answer it goes
 * on for ever, but not with a fault of page or platform.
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
