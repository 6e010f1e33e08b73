/** Calls all who asked; one that fails doesn't keep the others from hearing. */
export class Listeners<Values extends unknown[] = []> {
  readonly #callbacks = new Set<(...values: Values) => void>();

  add(callback: (...values: Values) => void) {
    this.#callbacks.add(callback);
  }

  call(...values: Values) {
    for (const callback of this.#callbacks)
      try {
        callback(...values);
      } catch (error) {
        console.error("A listener failed:", error);
      }
  }
}
