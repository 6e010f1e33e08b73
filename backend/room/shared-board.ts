import { changed, fits, slicesOf } from "../../protocol/room/board.ts";
import {
  boardLimits,
  boardSlice,
  WbOpKind,
  type wbObject,
  type WbChange,
  type WbData,
  type WbObject,
} from "../../protocol/room/whiteboard.ts";
import type { Part } from "../brakes/shares.ts";
import { writtenOnce } from "./answer-encoder.ts";
import { BoardHistory, sizeOf } from "./board-history.ts";
import type { KeptMap } from "./kept-map.ts";
import { refuse } from "./refuse.ts";

/** A part of the board that travels well at once, and the place from which the rest follows. */
interface BoardPart {
  data: WbObject[];
  img: WbObject[];
  next: number | null;
}

/** What lies on a room's board, and what people do to it. Everybody gets the records in the same order. */
export class SharedBoard {
  readonly #objects: KeptMap<typeof wbObject>;
  readonly #history: BoardHistory;
  readonly #memory: Part;
  /** Parts by the place above which they begin: after a restart everybody asks for them. Memory may take them. */
  readonly #parts = new Map<number, WeakRef<BoardPart>>();
  #size = 0;
  #lastPlace = 0;

  constructor(objects: KeptMap<typeof wbObject>, memory: Part) {
    this.#objects = objects;
    this.#history = new BoardHistory(memory);
    this.#memory = memory;
  }

  /** All objects on the board, the lowest first. */
  get objects() {
    return [...this.#objects.items.values()].sort((a, b) => placeOf(a) - placeOf(b));
  }

  above(place: number, most = boardSlice): BoardPart {
    const known = this.#parts.get(place)?.deref();
    if (known) return known;
    const objects = this.objects.filter((object) => placeOf(object) > place);
    const [slice = []] = slicesOf(objects, most);
    const last = slice.length < objects.length ? slice.at(-1) : undefined;
    const { img = [], data = [] } = Object.groupBy(slice, ({ type }) => (type === "image" ? "img" : "data"));
    const part = { data: writtenOnce(data), img, next: last ? placeOf(last) : null };
    if (objects.length) this.#parts.set(place, new WeakRef(part)); // pages may ask for any place
    return part;
  }

  restore() {
    this.#objects.restore();
    this.#size = this.objects.reduce((sum, object) => sum + sizeOf(object), 0);
    this.#lastPlace = Math.max(0, ...this.objects.slice(-1).map(placeOf));
  }

  /** Does what a record says, and answers with the record as everybody is told of it. */
  take(by: string, record: WbData): WbData {
    if (record.type === "clearAll") {
      for (const id of this.#history.heldBy()) this.#history.release(id, this.#objects.items.get(id));
      this.#history.add(
        record,
        this.objects.map((before) => ({ id: before.id, before, after: undefined })),
      );
      this.#empty();
      return record;
    }
    const { id } = record;
    if (this.#history.isHeld(id, by)) refuse("Someone else is moving this.", "IN_USE");
    const before = this.#objects.items.get(id);
    if (record.type === "removeObj") {
      this.#replace(id, undefined);
      this.#history.remove(id, by, record, before);
      return record;
    }
    if (record.objDrawDragTypingResize === WbOpKind.draw) {
      if (!before && this.#history.renewRemoved(id, record)) refuse("This is not on the board any more.", "GONE");
      if (!before) this.#expectRoom([record]);
      const object = { ...record, place: before?.place ?? ++this.#lastPlace };
      this.#put(by, object, object, before);
      return object;
    }
    if (!before || !fits(before, record)) refuse("This is not on the board any more.", "GONE");
    this.#put(by, record, changed(before, record), before);
    return record;
  }

  /** Adds objects from a file, above the rest and in their own order. They can't be undone as a whole. */
  add(objects: WbObject[]) {
    this.#expectRoom(objects);
    const placed = objects
      .sort((a, b) => placeOf(a) - placeOf(b))
      .map((object) => ({ ...object, place: ++this.#lastPlace }));
    for (const object of placed) this.#replace(object.id, object);
    const [pop] = placed;
    return pop ? stepTaken("redo", pop, placed) : null; // told like a step done again, as it is in nobody's hand
  }

  /** Lets go of all that somebody holds, and answers with what the others are to be told. */
  letGo(by: string): WbData[] {
    return this.#history.heldBy(by).flatMap((id) => {
      const object = this.#objects.items.get(id);
      this.#history.release(id, object);
      return object ? { type: object.type, id, objDrawDragTypingResize: WbOpKind.focusOut } : [];
    });
  }

  turn(direction: "undo" | "redo") {
    const step = this.#history.turn(direction);
    if (!step) return null;
    const objects = step.objects.map(({ id, object }): WbData => {
      this.#replace(id, object);
      return object ?? { type: "removeObj", id };
    });
    return stepTaken(direction, step.pop, objects);
  }

  clear() {
    this.#empty();
    this.#history.clear();
  }

  /** Only what is done is stored at once: after a crash, pages send again what is in their hands. */
  #replace(id: string, object: WbObject | undefined, isDone = false) {
    const before = this.#objects.items.get(id);
    this.#size += sizeOf(object) - sizeOf(before);
    for (const state of [before, object]) if (state) this.#forgetPartOf(placeOf(state)); // files sent again lie higher
    if (!object) this.#objects.delete(id);
    else if (isDone) this.#objects.set(id, object);
    else this.#objects.grow(id, object);
  }

  #forgetPartOf(place: number) {
    for (const [from, part] of this.#parts)
      if (from < place && place <= (part.deref()?.next ?? Infinity)) this.#parts.delete(from);
  }

  #empty() {
    this.#parts.clear();
    this.#size = 0;
    this.#objects.clear();
  }

  #put(by: string, record: WbObject | WbChange, object: WbObject, before: WbObject | undefined) {
    const { id, objDrawDragTypingResize: phase } = record;
    this.#expectSpace(sizeOf(object) - sizeOf(before));
    const isAtOnce = phase === WbOpKind.borderColor || phase === WbOpKind.fillColor;
    this.#replace(id, object, isAtOnce || phase === WbOpKind.focusOut);
    if (isAtOnce && !this.#history.heldBy(by).includes(id)) this.#history.add(record, [{ id, before, after: object }]);
    else if (phase === WbOpKind.focusOut) this.#history.release(id, object);
    else this.#history.hold(id, by, record, before);
  }

  #expectRoom(objects: WbObject[]) {
    if (this.#objects.items.size + objects.length > boardLimits.objects) refuse("This board is full.", "FULL");
    this.#expectSpace(objects.reduce((sum, object) => sum + sizeOf(object), 0));
    const picturesOf = (list: WbObject[]) => list.filter(({ type }) => type === "image").length;
    const newPictures = picturesOf(objects);
    if (newPictures && picturesOf(this.objects) + newPictures > boardLimits.pictures)
      refuse("This board has enough pictures.", "FULL");
  }

  #expectSpace(growth: number) {
    const fits = this.#size + growth <= boardLimits.size && this.#memory.fits(growth);
    if (growth > 0 && !fits) refuse("This board is full.", "FULL");
  }
}

const stepTaken = (data: "undo" | "redo", pop: WbData, objects: WbData[]) => ({ data, res: { pop, objects } });
const placeOf = ({ place = 0 }: WbObject) => place;
