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
