/**
 * Undo for a document that is an immutable value. Each change makes a new one that shares what stayed, so even many
 * long states cost little.
 */
export class History<State> {
  #past: State[] = [];
  #future: State[] = [];
  /** The name of the change with which the last step began. */
  #current: string | null = null;
  readonly #most: number;

  /** `most`: how many steps can be undone. */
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
   * Notes the state before a change. Changes with the same name are one step, such as letters typed into a field, or
   * the moves of a drag.
   */
  record(state: State, change: string | null = null) {
    if (change !== null && change === this.#current) return;
    this.#current = change;
    this.#past = [...this.#past.slice(1 - this.#most), state];
    this.#future = [];
  }

  /** Makes the next change a new step, whatever its name. */
  endStep() {
    this.#current = null;
  }

  /** The state before the last step. `present` comes back with a redo. */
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
