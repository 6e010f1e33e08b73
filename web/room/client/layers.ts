import { Service } from "@angular/core";

/** All that can lie over a room: what was opened or touched last is on top. */
@Service()
export class Layers {
  /** Lowest first. */
  #open: readonly object[] = [];

  raise(one: object) {
    if (this.#open.at(-1) !== one) this.#open = [...this.#without(one), one];
  }

  /** For what comes by itself: under what people have opened. */
  sink(one: object) {
    this.#open = [one, ...this.#without(one)];
  }

  remove(one: object) {
    this.#open = this.#without(one);
  }

  /** Highest first. */
  above(one: object) {
    return this.#open.slice(this.#open.indexOf(one) + 1).toReversed();
  }

  #without(one: object) {
    return this.#open.filter((other) => other !== one);
  }
}
