import { Pipe, type PipeTransform } from "@angular/core";
import { namesOf } from "./peer-menu-lines.ts";

/** Milliseconds for which an open menu's lines stand still, so that there is time to press one. */
const standstill = 3000;

/** An open menu's lines. They follow the room, but not as fast as somebody can switch their microphone on and off. */
@Pipe({ name: "calmLines", pure: false })
export class CalmLines implements PipeTransform {
  #lines: readonly { run: string }[] | null = null;
  #changedAt = -Infinity;

  transform<Lines extends readonly { run: string }[]>(lines: Lines) {
    if (!this.#lines || namesOf(lines) !== namesOf(this.#lines)) {
      if (performance.now() < this.#changedAt + standstill) return this.#lines as Lines;
      this.#changedAt = performance.now();
    }
    this.#lines = lines;
    return lines;
  }
}
