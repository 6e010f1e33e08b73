import { Service } from "@angular/core";

/** When the page was last drawn, and how long that took, for changes that can wait. */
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

  /** Milliseconds until the next redraw, so that all of them take at most this part of the time. */
  pause(part: number, least: number, most: number) {
    return Math.min(most, Math.max(least, (this.#ended - this.#began) / part));
  }

  get age() {
    return performance.now() - this.#ended;
  }
}
