import { Service } from "@angular/core";

interface Layer {
  readonly name: string;
  /** Something else stands in its place. */
  readonly isHidden?: boolean;
}

/** All that can lie over a room: what was opened or touched last is on top. */
@Service()
export class Layers {
  /** Lowest first. */
  #open: readonly Layer[] = [];

  raise(one: Layer) {
    if (this.#open.at(-1) !== one) this.#open = [...this.#without(one), one];
  }

  /** For what comes by itself: under what people have opened. */
  sink(one: Layer) {
    this.#open = [one, ...this.#without(one)];
  }

  remove(one: Layer) {
    this.#open = this.#without(one);
  }

  /** For its button: what is open, but hidden, comes to the front in place of closing. Tells whether it was. */
  uncover(name: string) {
    const hidden = this.#open.find((one) => one.name === name && one.isHidden);
    if (hidden) this.raise(hidden);
    return hidden !== undefined;
  }

  /** Highest first. */
  above(one: Layer) {
    return this.#open.slice(this.#open.indexOf(one) + 1).toReversed();
  }

  #without(one: Layer) {
    return this.#open.filter((other) => other !== one);
  }
}
