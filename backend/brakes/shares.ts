import { Refusal } from "../refusal.ts";

/** Something that all share, such as memory. Each payer may hold half of what the others leave: so there is always some left. */
export class Shares {
  readonly whole: number;
  readonly #held = new Map<string, number>();
  #heldByAll = 0;

  constructor(whole: number) {
    this.whole = whole;
  }

  /** Whether the payer may hold so much more. */
  fits(payer: string, amount = 0) {
    return (this.#held.get(payer) ?? 0) + amount <= this.whole - this.#heldByAll - amount;
  }

  /** What is held already counts in any case, also where it doesn't fit any more. */
  change(payer: string, amount: number) {
    const held = (this.#held.get(payer) ?? 0) + amount;
    if (held) this.#held.set(payer, held);
    else this.#held.delete(payer);
    this.#heldByAll += amount;
  }

  /** Refuses what doesn't fit. Answers with what gives it back. */
  take(payer: string, amount: number, words = "This is too much at once. Try again in a moment") {
    if (!this.fits(payer, amount)) throw new Refusal(words, 429);
    this.change(payer, amount);
    return () => this.change(payer, -amount);
  }

  /** Does what uses so much as long as it lasts, or refuses it. */
  async use<T>(payer: string, amount: number, work: () => Promise<T>) {
    const giveBack = this.take(payer, amount);
    try {
      return await work();
    } finally {
      giveBack();
    }
  }
}

/** What lasts, grows and shrinks, such as a running event. It holds `own` from the beginning, however much others take. */
export class Part {
  readonly #shares: Shares;
  readonly #payer: string;
  #own = 0;
  #used = 0;

  constructor(shares: Shares, payer: string, own = 0) {
    this.#shares = shares;
    this.#payer = payer;
    this.#hold(own, 0);
  }

  fits(growth = 0) {
    return this.#used + growth <= this.#own || this.#shares.fits(this.#payer, growth);
  }

  grow(amount: number) {
    this.#hold(this.#own, this.#used + amount);
  }

  end() {
    this.#hold(0, 0);
  }

  #hold(own: number, used: number) {
    this.#shares.change(this.#payer, Math.max(own, used) - Math.max(this.#own, this.#used));
    [this.#own, this.#used] = [own, used];
  }
}

/** What goes where something is full: the first thing of whoever has most of it. Nobody takes the others' place. */
export function firstOfMost<Thing>(
  things: readonly Thing[],
  ownerOf: (thing: Thing) => string,
  sizeOf: (thing: Thing) => number = () => 1,
) {
  const taken = new Map<string, number>();
  for (const thing of things) taken.set(ownerOf(thing), (taken.get(ownerOf(thing)) ?? 0) + sizeOf(thing));
  const most = taken.values().reduce((a, b) => Math.max(a, b), 0);
  return things.find((thing) => taken.get(ownerOf(thing)) === most);
}
