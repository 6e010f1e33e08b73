import { Refusal } from "../refusal.ts";
import { tellOfTrouble } from "../troubles.ts";
import { payersOf } from "./attempts.ts";

/**
 * Something that all share, such as memory. Each payer may hold half of what the others leave, and neighbouring
 * networks two thirds, so that there is always some left.
 */
export class Shares {
  readonly whole: number;
  readonly #few: number;
  readonly #held = new Map<string, number>();
  #heldByAll = 0;

  /** `few`: what each payer may hold in any case, also where others have been greedy. */
  constructor(whole: number, few = 0) {
    this.whole = whole;
    this.#few = few;
  }

  /** Whether the payer may hold this much more of what is free. */
  fits(payer: string, amount = 0, free = this.whole - this.#heldByAll) {
    const left = Math.max(this.#few, free - amount);
    return payersOf(payer).every((one, index) => this.#heldBy(one) + amount <= (index ? 2 : 1) * left);
  }

  #heldBy = (payer: string) => this.#held.get(payer) ?? 0;

  /** Notes what is held already, also where it doesn't fit any more. */
  change(payer: string, amount: number) {
    for (const one of payersOf(payer)) {
      const held = this.#heldBy(one) + amount;
      if (held) this.#held.set(one, held);
      else this.#held.delete(one);
    }
    this.#heldByAll += amount;
  }

  /** Takes a share, or refuses if it doesn't fit. Returns a function that gives it back. */
  take(payer: string, amount: number, words = "This is too much at once. Try again in a moment") {
    if (!this.fits(payer, amount)) {
      tellOfTrouble(`read “${words}”`, payer);
      throw new Refusal(words, 429);
    }
    this.change(payer, amount);
    return () => this.change(payer, -amount);
  }

  /** Does work that holds this much while it lasts, or refuses it. */
  async use<T>(payer: string, amount: number, work: () => Promise<T>) {
    const giveBack = this.take(payer, amount);
    try {
      return await work();
    } finally {
      giveBack();
    }
  }
}

/** `Shares` of what a table holds, by the rows of `SELECT payer, count(*) AS held … GROUP BY payer`. */
export function sharesOf(rows: readonly object[], whole: number, few: number) {
  const shares = new Shares(whole, few);
  for (const { payer, held } of rows as { payer: string | null; held: number }[]) shares.change(payer ?? "", held);
  return shares;
}

/** A payer's part of `Shares` that grows and shrinks, such as a running event's. `own` is its in any case. */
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

/** What has to go where something is full: the first thing of whoever has most. So nobody takes the others' place. */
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
