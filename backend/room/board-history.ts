import { boardLimits, type WbData, type WbObject } from "../../protocol/room/whiteboard.ts";
import type { Part } from "../brakes/shares.ts";

/** About as many letters as an object has when it is sent: a number of a line takes eight. */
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
  /** The record that ended it. */
  pop: WbData;
  changes: Change[];
  /** Who erased strokes. */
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
/** Who is silent for so long has let go. A text is held until its writer leaves it. */
const silence = 5000;
/** At most, between two strokes that one sweep of the eraser takes. */
const sweepPause = 1000;

/**
 * What is in whose hand, and the steps that can be undone. A step is all that one person does to one object from
 * taking it to letting it go.
 */
export class BoardHistory {
  readonly #memory: Part;
  readonly #holds = new Map<string, Hold>();
  #done: Step[] = [];
  #undone: Step[] = [];
  /** Of all that the steps remember. */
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

  /** The object is in this person's hand from now on. `before` is what it was until then. */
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

  /** One step with what its remover did to it in the same hand, and with all strokes that a sweep of the eraser takes. */
  remove(id: string, by: string, pop: WbData, object: WbObject | undefined) {
    const hold = this.#holds.get(id);
    const before = hold?.by === by ? hold.before : object;
    if (hold?.by === by) this.#holds.delete(id);
    else this.release(id, object);
    if (!before) return; // a text box without a text, or the dot under the first of two fingers
    const isErased = before.type === "pencil"; // nothing else takes strokes away
    const { eraser, at = 0 } = this.#done.at(-1) ?? {};
    const sweep = isErased && eraser === by && Date.now() - at < sweepPause ? this.#done.splice(-1) : [];
    this.#forget(sweep);
    const changes = [...sweep.flatMap((step) => step.changes), { id, before, after: undefined }];
    this.add(pop, changes, isErased ? by : undefined);
  }

  /**
   * For what somebody sends anew who had no line when it was taken away: undoing that brings it back as they have it.
   * False for what nobody took away.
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

  /** What this person holds in the hand; without a name, what anybody does. */
  heldBy(peerId?: string) {
    return [...this.#holds].flatMap(([id, { by }]) => (peerId === undefined || by === peerId ? id : []));
  }

  /** Something done at once. */
  add(pop: WbData, changes: Change[], eraser?: string) {
    const seen = changes.filter(({ before, after }) => before !== after);
    if (!seen.length) return;
    this.#forget(this.#undone.splice(0));
    const step = { pop, changes: seen, eraser, at: Date.now() };
    this.#done.push(step);
    this.#grow(sizeOfStep(step));
    // The last one can always be undone. A full board that was cleared can be, too, while others are drawn after it.
    const isFull = () => this.#size > 2 * boardLimits.size || !this.#memory.fits();
    while (this.#done.length > 1 && (this.#done.length > mostSteps || isFull())) this.#forget(this.#done.splice(0, 1));
  }

  /** Takes the newest step back, or does the one last taken back again: whoever made it, but nothing that is in a hand. */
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
