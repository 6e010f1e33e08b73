import { Service } from "@angular/core";

interface Layer {
  readonly name: string;
  /** Whether something else stands in its place. */
  readonly isHidden?: boolean;
}

/** Everything that can lie over a room. What was last opened or touched is on top. */
@Service()
export class Layers {
  /** Lowest first. */
  #open: readonly Layer[] = [];

  raise(one: Layer) {
    if (this.#open.at(-1) !== one) this.#open = [...this.#without(one), one];
  }

  /** Puts something below everything that people have opened, as it came by itself. */
  sink(one: Layer) {
    this.#open = [one, ...this.#without(one)];
  }

  remove(one: Layer) {
    this.#open = this.#without(one);
  }

  /** Brings something to the front that is open but hidden, instead of closing it. Returns whether it was. */
  uncover(name: string) {
    const hidden = this.#open.find((one) => one.name === name && one.isHidden);
    if (hidden) this.raise(hidden);
    return hidden !== undefined;
  }

  /** The layers above this one, the highest first. */
  above(one: Layer) {
    return this.#open.slice(this.#open.indexOf(one) + 1).toReversed();
  }

  #without(one: Layer) {
    return this.#open.filter((other) => other !== one);
  }
}
