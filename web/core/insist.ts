import { isPassing } from "./rest/remote.ts";

const longestPause = 30_000;

/** Does again what failed in passing, until it goes well, is refused, or nobody waits for it any more. */
export async function insist<T>(work: () => Promise<T>, signal: AbortSignal): Promise<T> {
  for (let pause = 1000; ; pause = Math.min(2 * pause, longestPause)) {
    try {
      return await work();
    } catch (error) {
      signal.throwIfAborted();
      if (!isPassing(error)) throw error;
      console.warn("[again]", error);
    }
    await new Promise((rested) => {
      setTimeout(rested, pause);
      signal.addEventListener("abort", rested, { once: true });
    });
    signal.throwIfAborted();
  }
}
