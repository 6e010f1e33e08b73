/** Calls all who asked; one that fails doesn't keep the others from hearing. */
export class Listeners<Values extends unknown[] = []> {
  readonly #callbacks = new Set<(...values: Values) => void>();

  add(callback: (...values: Values) => void) {
    this.#callbacks.add(callback);
  }

  call(...values: Values) {
    for (const callback of this.#callbacks) void contained("A listener", () => callback(...values));
  }
}

/** Runs what must not take others along: a failure, also that of its promise, is logged and ends here. */
export async function contained(what: string, run: () => unknown) {
  try {
    await run();
  } catch (error) {
    console.error(`${what} failed:`, error);
  }
}

/** Runs it now, and again a pause after each run, whatever became of that one. Answers with what ends it. */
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
