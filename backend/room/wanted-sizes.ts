import type { Room } from "./room.ts";

/** A size that nobody receives any more is sent on for so long: somebody may enlarge the same picture again. */
const patience = 10_000;

/**
 * Who receives which size of a picture, from 0, the smallest, on. Its sender is told the largest, and makes none above
 * it. The smallest is always sent: a first picture never waits.
 */
export class WantedSizes {
  readonly #room: Pick<Room, "after">;
  readonly #tell: (largest: number) => void;
  readonly #receivers: Set<object>[];
  #told: number;
  #endPatience: (() => void) | undefined;

  /** At first all `count` sizes are sent. */
  constructor(room: Pick<Room, "after">, count: number, tell: (largest: number) => void) {
    this.#room = room;
    this.#tell = tell;
    this.#receivers = Array.from({ length: count }, () => new Set());
    this.#told = count - 1;
    this.#look();
  }

  /** `size`: undefined for who receives nothing now. */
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
