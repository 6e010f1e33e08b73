/**
 * Undo for a document that is a value: each change makes a new one, which shares with the last all that stayed. So the
 * states that are kept cost next to nothing, however long they are.
 */
export class History<State> {
  #past: State[] = [];
  #future: State[] = [];
  /** The name of the change that began the last step. */
  #current: string | null = null;
  readonly #most: number;

  /** `most`: how many steps back there can be. */
  constructor(most = 50) {
    this.#most = most;
  }

  get canUndo() {
    return this.#past.length > 0;
  }
  get canRedo() {
    return this.#future.length > 0;
  }

  /**
   * Remembers how it was before a change. What belongs together, such as the letters that are typed into one field or the
   * moves of one drag, has a name in common and is one step.
   */
  record(state: State, change: string | null = null) {
    if (change !== null && change === this.#current) return;
    this.#current = change;
    this.#past = [...this.#past.slice(1 - this.#most), state];
    this.#future = [];
  }

  /** The next change is a step of its own, whatever its name. */
  endStep() {
    this.#current = null;
  }

  /** The state before; `present` is what a redo brings back. */
  undo(present: State) {
    return this.#move(this.#past, this.#future, present);
  }
  redo(present: State) {
    return this.#move(this.#future, this.#past, present);
  }

  #move(from: State[], to: State[], present: State) {
    const state = from.pop();
    this.endStep();
    if (state === undefined) return present;
    to.push(present);
    return state;
  }
}
