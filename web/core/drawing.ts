import { Service } from "@angular/core";

/** When the page was last drawn, and how long that took: for changes that can wait until it is worth it. */
@Service()
export class Drawing {
  #began = 0;
  #ended = 0;

  begins() {
    this.#began = performance.now();
  }

  ends() {
    this.#ended = performance.now();
  }

  /** Milliseconds from one drawing to the next, so that they take no more than this part of the time. */
  pause(part: number, least: number, most: number) {
    return Math.min(most, Math.max(least, (this.#ended - this.#began) / part));
  }

  get age() {
    return performance.now() - this.#ended;
  }
}
