import type { Room } from "./room.ts";

/** Milliseconds for which a size is still sent after its last receiver, as somebody may enlarge the picture again. */
const patience = 10_000;

/**
 * Who receives which size of a picture, from 0, the smallest, on. The sender is told the largest, and makes none above
 * it. The smallest is always sent, so that a first picture never waits.
 */
export class WantedSizes {
  readonly #room: Pick<Room, "after">;
  readonly #tell: (largest: number) => void;
  readonly #receivers: Set<object>[];
  #told: number;
  #endPatience: (() => void) | undefined;

  /** All `count` sizes are sent at first. */
  constructor(room: Pick<Room, "after">, count: number, tell: (largest: number) => void) {
    this.#room = room;
    this.#tell = tell;
    this.#receivers = Array.from({ length: count }, () => new Set());
    this.#told = count - 1;
    this.#look();
  }

  /** `size` is undefined for people who receive nothing now. */
  set(receiver: object, size?: number) {
    for (const receivers of this.#receivers) receivers.delete(receiver);
    if (size !== undefined) this.#receivers[Math.min(size, this.#receivers.length - 1)]?.add(receiver);
    this.#look();
  }

  get #largest() {
    return Math.max(
      0,
      this.#receivers.findLastIndex(({ size }) => size > 0),
    );
  }

  #look() {
    if (this.#largest < this.#told) {
      this.#endPatience ??= this.#room.after(patience, () => this.#change());
      return;
    }
    this.#endPatience?.();
    this.#endPatience = undefined;
    if (this.#largest > this.#told) this.#change();
  }

  #change() {
    this.#endPatience = undefined;
    this.#told = this.#largest;
    this.#tell(this.#told);
  }
}
