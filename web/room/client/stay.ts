import { Service } from "@angular/core";

/** One stay in the room, from a join to its end. Whatever was started for it ends with it. */
@Service()
export class Stay {
  #ending = new AbortController();
  readonly #timers = new Set<ReturnType<typeof setTimeout>>();

  /** Aborts when the room is left, or lost and joined again. */
  get signal() {
    return this.#ending.signal;
  }

  end() {
    for (const timer of this.#timers) clearTimeout(timer);
    this.#timers.clear();
    this.#ending.abort();
    this.#ending = new AbortController();
  }

  after(milliseconds: number, run: () => void) {
    const timer = setTimeout(() => {
      this.#timers.delete(timer);
      run();
    }, milliseconds);
    this.#timers.add(timer);
  }
}
