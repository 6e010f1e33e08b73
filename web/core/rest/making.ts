import { HttpErrorResponse } from "@angular/common/http";
import { isPassing } from "./remote.ts";

/**
 * What one form makes, once. After a lost answer the same is asked for again, which finds what the first try has made, and
 * what was written since changes that. Events have an `EventMaking`.
 */
export class Making<Thing, Made> {
  readonly #make: (thing: Thing) => Promise<Made>;
  readonly #change: (made: Made, thing: Thing) => Promise<Made>;
  /** Sent to be made, without an answer. */
  #unanswered: Thing | null = null;
  #made: Made | null = null;

  constructor(make: (thing: Thing) => Promise<Made>, change: (made: Made, thing: Thing) => Promise<Made>) {
    this.#make = make;
    this.#change = change;
  }

  async store(thing: Thing) {
    const former = this.#unanswered;
    this.#unanswered ??= thing;
    try {
      this.#made ??= await this.#make(this.#unanswered);
    } catch (error) {
      if (!isPassing(error)) this.#unanswered = null;
      throw error;
    }
    try {
      const stored = former ? await this.#change(this.#made, thing) : this.#made;
      this.#unanswered = this.#made = null;
      return stored;
    } catch (error) {
      if (error instanceof HttpErrorResponse && error.status === 404) this.#unanswered = this.#made = null; // deleted since
      throw error;
    }
  }
}
