import { getHeapStatistics } from "node:v8";
import { boardLimits, type WbObject } from "../../protocol/room/whiteboard.ts";

/** About as many letters as an object has when it is sent: a number of a line takes eight. */
export function sizeOf(object: WbObject | undefined) {
  if (!object) return 0;
  const points = object.type === "pencil" ? 8 * object.points.length : 0;
  const text = "text" in object ? object.text.length + object.style.length : 0;
  return 300 + points + text;
}

/** The memory that all boards of the platform share, with what can be undone on them. */
export class BoardSpace {
  readonly #most: number;
  #used = 0;

  constructor(most = getHeapStatistics().heap_size_limit / 10) {
    this.#most = most;
  }

  /** Everybody has a share; more than that while others don't need it. */
  allows(size: number) {
    return size <= boardLimits.share || (size <= boardLimits.size && this.#used < this.#most);
  }

  use(letters: number) {
    this.#used += letters;
  }
}
