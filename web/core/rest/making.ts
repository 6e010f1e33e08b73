import { HttpErrorResponse } from "@angular/common/http";
import { isPassing } from "./remote.ts";

/**
 * Makes one thing from one form, once. After a lost answer it sends the same request again, which finds what was made,
 * and then changes that. For events, use `EventMaking`.
 */
export class Making<Thing, Made> {
  readonly #make: (thing: Thing) => Promise<Made>;
  readonly #change: (made: Made, thing: Thing) => Promise<Made>;
  /** What was sent without getting an answer. */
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
