import { changed, fits } from "../../protocol/room/board.ts";
import {
  boardLimits,
  WbOpKind,
  type wbObject,
  type WbChange,
  type WbData,
  type WbObject,
} from "../../protocol/room/whiteboard.ts";
import { BoardHistory } from "./board-history.ts";
import type { KeptMap } from "./kept-map.ts";
import { refuse } from "./refuse.ts";

/** What lies on a room's board, and what people do to it. The order in which their records come is everybody's. */
export class SharedBoard {
  readonly #objects: KeptMap<typeof wbObject>;
  readonly #history = new BoardHistory();
  #lastPlace = 0;

  constructor(objects: KeptMap<typeof wbObject>) {
    this.#objects = objects;
  }

  /** As it is drawn anew: lowest first. */
  get objects() {
    return [...this.#objects.items.values()].sort((a, b) => placeOf(a) - placeOf(b));
  }

  restore() {
    this.#objects.restore();
    this.#lastPlace = Math.max(0, ...this.objects.slice(-1).map(placeOf));
  }

  /** Answers with the record as everybody is told of it. */
  take(by: string, record: WbData): WbData {
    if (record.type === "clearAll") {
      for (const id of this.#history.heldBy()) this.#history.release(id, this.#objects.items.get(id));
      this.#history.add(
        record,
        this.objects.map((before) => ({ id: before.id, before, after: undefined })),
      );
      this.#objects.clear();
      return record;
    }
    const { id } = record;
    if (this.#history.isHeld(id, by)) refuse("Someone else has this in their hand.", "IN_USE");
    const before = this.#objects.items.get(id);
    if (record.type === "removeObj") {
      this.#objects.delete(id);
      this.#history.remove(id, by, record, before);
      return record;
    }
    if (record.objDrawDragTypingResize === WbOpKind.draw) {
      const object = { ...record, place: before?.place ?? this.#newPlace(record) };
      this.#put(by, object, object, before);
      return object;
    }
    if (!before || !fits(before, record)) refuse("This is not on the board any more.", "GONE");
    this.#put(by, record, changed(before, record), before);
    return record;
  }

  /** What comes from a file lies above the rest, in its own order, and can't be undone as a whole. */
  add(objects: WbObject[]) {
    return objects
      .sort((a, b) => placeOf(a) - placeOf(b))
      .map((object) => {
        const placed = { ...object, place: this.#newPlace(object) };
        this.#objects.grow(placed.id, placed);
        return placed;
      });
  }

  /** Answers with what the others are to be told: the hand is empty now. */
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
      if (object) this.#objects.grow(id, object);
      else this.#objects.delete(id);
      return object ?? { type: "removeObj", id };
    });
    return { data: direction, res: { pop: step.pop, objects } };
  }

  clear() {
    this.#objects.clear();
    this.#history.clear();
  }

  #put(by: string, record: WbObject | WbChange, object: WbObject, before: WbObject | undefined) {
    const { id, objDrawDragTypingResize: phase } = record;
    const isAtOnce = phase === WbOpKind.borderColor || phase === WbOpKind.fillColor;
    if (isAtOnce || phase === WbOpKind.focusOut) this.#objects.set(id, object);
    else this.#objects.grow(id, object); // after a crash the page sends what is in its hand again
    if (isAtOnce && !this.#history.heldBy(by).includes(id)) this.#history.add(record, [{ id, before, after: object }]);
    else if (phase === WbOpKind.focusOut) this.#history.release(id, object);
    else this.#history.hold(id, by, record, before);
  }

  #newPlace({ type }: WbObject) {
    if (this.#objects.items.size >= boardLimits.objects) refuse("This board is full.", "FULL");
    const pictures = () => this.objects.filter((object) => object.type === "image").length;
    if (type === "image" && pictures() >= boardLimits.pictures) refuse("This board has enough pictures.", "FULL");
    return ++this.#lastPlace;
  }
}

const placeOf = ({ place = 0 }: WbObject) => place;
