/** Calls all who asked. If one fails the others are still called. */
export class Listeners<Values extends unknown[] = []> {
  readonly #callbacks = new Set<(...values: Values) => void>();

  add(callback: (...values: Values) => void) {
    this.#callbacks.add(callback);
  }

  call(...values: Values) {
    for (const callback of this.#callbacks) void contained("A listener", () => callback(...values));
  }
}

/** Runs something and logs its failure, also that of its promise, so that nothing else fails with it. */
export async function contained(what: string, run: () => unknown) {
  try {
    await run();
  } catch (error) {
    console.error(`${what} failed:`, error);
  }
}

/** Runs something now, and again a pause after each run, even a failed one. Returns a function that ends it. */
export function again(what: string, pause: number, run: () => unknown) {
  let timer: NodeJS.Timeout | undefined;
  let isEnded = false;
  const next = async () => {
    await contained(what, run);
    if (!isEnded) timer = setTimeout(() => void next(), pause).unref();
  };
  void next();
  return () => {
    isEnded = true;
    clearTimeout(timer);
  };
}
