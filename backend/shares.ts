import { Refusal } from "./refusal.ts";

/** Something that all share, such as memory. Each may use half of what the others leave: so there is always some left. */
export class Shares {
  readonly #whole: number;
  readonly #used = new Map<string, number>();
  #usedByAll = 0;

  constructor(whole: number) {
    this.#whole = whole;
  }

  /** Does what uses so much as long as it lasts, or refuses it. */
  async use<T>(who: string, amount: number, work: () => Promise<T>) {
    if ((this.#used.get(who) ?? 0) + amount > this.#whole - this.#usedByAll - amount)
      throw new Refusal("This is too much at once. Try again in a moment", 429);
    this.#change(who, amount);
    try {
      return await work();
    } finally {
      this.#change(who, -amount);
    }
  }

  #change(who: string, amount: number) {
    const used = (this.#used.get(who) ?? 0) + amount;
    if (used) this.#used.set(who, used);
    else this.#used.delete(who);
    this.#usedByAll += amount;
  }
}
