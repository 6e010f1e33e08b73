/*
 * Turns pointer positions into a scale and an offset, which `transform` hands to CSS. `down`
 * records where a gesture starts, `move` computes from that start and not from the last step, and
 * `up` starts a new pan for a finger left alone. Pointers must come through `down` first, since
 * `move` and `up` ignore ids they don't know.
 */
import type { Point } from "../../core/boxes.ts";
import { clamp } from "../../core/clamp.ts";

/** Fingers on a picture. Two scale it from 1 to 4, one moves it, never past its edges. */
export class Pinch {
  scale = 1;
  translateX = 0;
  translateY = 0;
  /** Fingers in the order in which they touched. */
  readonly #pointers = new Map<number, Point>();
  #gestureDistance = 0;
  #gestureScale = 1;
  #panStart: Point = { x: 0, y: 0 };
  #panOrigin: Point = { x: 0, y: 0 };

  get transform() {
    return `translate3d(${String(this.translateX)}px, ${String(this.translateY)}px, 0) scale(${String(this.scale)})`;
  }

  /**
   * Fingers still down are forgotten too, so their moves do nothing until they touch again.
   */
  reset() {
    this.scale = 1;
    this.translateX = this.translateY = 0;
    this.#pointers.clear();
  }

  down(id: number, at: Point) {
    this.#pointers.set(id, at);
    if (this.#pointers.size === 1) this.#startPan(at);
    else if (this.#pointers.size === 2) {
      this.#gestureDistance = this.#distance();
      this.#gestureScale = this.scale;
    }
  }

  move(id: number, at: Point, box: { clientWidth: number; clientHeight: number }) {
    if (!this.#pointers.has(id)) return;
    this.#pointers.set(id, at);
    // Two fingers that began on one spot have distance 0, by which nothing can be divided.
    if (this.#pointers.size === 2 && this.#gestureDistance > 0) {
      this.scale = clamp((this.#gestureScale * this.#distance()) / this.#gestureDistance, 1, 4);
    } else if (this.#pointers.size === 1 && this.scale > 1) {
      this.translateX = this.#panOrigin.x + at.x - this.#panStart.x;
      this.translateY = this.#panOrigin.y + at.y - this.#panStart.y;
    } else return;
    const mostX = (box.clientWidth * (this.scale - 1)) / 2;
    const mostY = (box.clientHeight * (this.scale - 1)) / 2;
    // Scaling down also narrows the range: an offset of 200 that fitted at scale 2 in a box 400
    // wide becomes 100 at 1.5.
    this.translateX = clamp(this.translateX, -mostX, mostX);
    this.translateY = clamp(this.translateY, -mostY, mostY);
  }

  /** Goes on with the finger that stays. */
  up(id: number) {
    if (!this.#pointers.delete(id)) return;
    const [left] = this.#pointers.values();
    if (left && this.#pointers.size === 1) this.#startPan(left);
  }

  #startPan(at: Point) {
    this.#panStart = at;
    this.#panOrigin = { x: this.translateX, y: this.translateY };
  }

  #distance() {
    const [first, second] = this.#pointers.values();
    return first && second ? Math.hypot(first.x - second.x, first.y - second.y) : 0;
  }
}
