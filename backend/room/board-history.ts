import { boardLimits, type WbData, type WbObject } from "../../protocol/room/whiteboard.ts";
import type { Part } from "../brakes/shares.ts";

/** About as many letters as an object has when it is sent: each number of a line counts as eight. */
export function sizeOf(object: WbObject | undefined) {
  if (!object) return 0;
  const points = object.type === "pencil" ? 8 * object.points.length : 0;
  const text = "text" in object ? object.text.length + object.style.length : 0;
  return 300 + points + text;
}

/** An object's states at both ends of a step; undefined where it isn't there. */
interface Change {
  id: string;
  before: WbObject | undefined;
  after: WbObject | undefined;
}
interface Step {
  /** The record that ended the step. */
  pop: WbData;
  changes: Change[];
  /** Who erased, for a step that erases strokes. */
  eraser: string | undefined;
  at: number;
}
interface Hold {
  by: string;
  before: WbObject | undefined;
  last: WbData;
  heardAt: number;
}

const mostSteps = 200;
/** Milliseconds without a record after which an object is let go. A text is held until its writer leaves it. */
const silence = 5000;
/** Milliseconds between two strokes up to which one sweep of the eraser goes on. */
const sweepPause = 1000;

/**
 * Who holds which object, and the steps that can be undone. A step is all that one person does to one object from
 * taking it to letting it go.
 */
export class BoardHistory {
  readonly #memory: Part;
  readonly #holds = new Map<string, Hold>();
  #done: Step[] = [];
  #undone: Step[] = [];
  /** The size of all states that the steps remember. */
  #size = 0;

  constructor(memory: Part) {
    this.#memory = memory;
  }

  isHeld(id: string, except?: string) {
    const hold = this.#holds.get(id);
    if (!hold || hold.by === except) return false;
    const { type } = hold.last;
    return type === "text" || type === "sticky" || Date.now() - hold.heardAt < silence;
  }

  /** Notes that the object is in this person's hand. `before` is what it was until then. */
  hold(id: string, by: string, last: WbData, before: WbObject | undefined) {
    const hold = this.#holds.get(id);
    if (hold && hold.by !== by) this.release(id, before);
    this.#holds.set(id, { by, before: hold?.by === by ? hold.before : before, last, heardAt: Date.now() });
  }

  release(id: string, after: WbObject | undefined) {
    const hold = this.#holds.get(id);
    this.#holds.delete(id);
    if (hold) this.add(hold.last, [{ id, before: hold.before, after }]);
  }

  /** Ends the object. That is one step with what its remover did to it before, and with all strokes of one sweep. */
  remove(id: string, by: string, pop: WbData, object: WbObject | undefined) {
    const hold = this.#holds.get(id);
    const before = hold?.by === by ? hold.before : object;
    if (hold?.by === by) this.#holds.delete(id);
    else this.release(id, object);
    if (!before) return; // an empty text box, or the dot under the first of two fingers
    const isErased = before.type === "pencil"; // only the eraser takes strokes away
    const { eraser, at = 0 } = this.#done.at(-1) ?? {};
    const sweep = isErased && eraser === by && Date.now() - at < sweepPause ? this.#done.splice(-1) : [];
    this.#forget(sweep);
    const changes = [...sweep.flatMap((step) => step.changes), { id, before, after: undefined }];
    this.add(pop, changes, isErased ? by : undefined);
  }

  /**
   * Notes a newer state of an object that was removed while its owner had no line: undoing brings that back. False for
   * what nobody removed.
   */
  renewRemoved(id: string, newest: WbObject) {
    const last = this.#done.findLast(({ changes }) => changes.some((change) => change.id === id));
    const removal = last?.changes.find((change) => change.id === id);
    if (!removal?.before || removal.after) return false;
    const growth = sizeOf(newest) - sizeOf(removal.before);
    if (growth <= 0 || this.#memory.fits(growth)) {
      removal.before = { ...newest, place: removal.before.place };
      this.#grow(growth);
    }
    return true;
  }

  /** What this person holds; without a name, what anybody does. */
  heldBy(peerId?: string) {
    return [...this.#holds].flatMap(([id, { by }]) => (peerId === undefined || by === peerId ? id : []));
  }

  /** Adds a step that is done at once. */
  add(pop: WbData, changes: Change[], eraser?: string) {
    const seen = changes.filter(({ before, after }) => before !== after);
    if (!seen.length) return;
    this.#forget(this.#undone.splice(0));
    const step = { pop, changes: seen, eraser, at: Date.now() };
    this.#done.push(step);
    this.#grow(sizeOfStep(step));
    // The last step can always be undone, even one that cleared a full board.
    const isFull = () => this.#size > 2 * boardLimits.size || !this.#memory.fits();
    while (this.#done.length > 1 && (this.#done.length > mostSteps || isFull())) this.#forget(this.#done.splice(0, 1));
  }

  /** Undoes the newest step, or does the last undone one again, whoever made it. Objects in somebody's hand stay. */
  turn(direction: "undo" | "redo") {
    const [from, to] = direction === "undo" ? [this.#done, this.#undone] : [this.#undone, this.#done];
    const index = from.findLastIndex(({ changes }) => !changes.some(({ id }) => this.isHeld(id)));
    const [step] = from.splice(index, index < 0 ? 0 : 1);
    if (!step) return null;
    to.push(step);
    const objects = step.changes.map(({ id, before, after }) => ({
      id,
      object: direction === "undo" ? before : after,
    }));
    return { pop: step.pop, objects };
  }

  clear() {
    this.#holds.clear();
    this.#done = [];
    this.#undone = [];
    this.#grow(-this.#size);
  }

  #forget(steps: Step[]) {
    for (const step of steps) this.#grow(-sizeOfStep(step));
  }

  #grow(letters: number) {
    this.#size += letters;
    this.#memory.grow(letters);
  }
}

const sizeOfStep = ({ changes }: Step) =>
  changes.reduce((sum, { before, after }) => sum + sizeOf(before) + sizeOf(after), 0);
