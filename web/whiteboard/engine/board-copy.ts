import { changed } from "../../../protocol/room/board.ts";
import type { WbData, WbEntry, WbObject } from "../../../protocol/room/whiteboard.ts";

interface Unanswered {
  record: WbData;
  isSent: boolean;
}

/** How much of a board that comes in parts is there. */
export interface BoardState {
  /** The number of the last record from this page that the room has. */
  heard: number;
  board: number;
  /** The number of the next part, or null if this was the last. */
  next?: number | null;
}

/**
 * The room's board together with my own changes that the room hasn't confirmed. Nothing waits for the network, and yet
 * all boards come out equal: when my record returns, it takes its place in everybody's order.
 */
export class BoardCopy {
  /** What this page shows. */
  readonly objects = new Map<string, WbObject>();
  /** What somebody else has in their hand, and whether they move it. */
  readonly held = new Map<string, { by: string; isMoved: boolean }>();
  readonly #room = new Map<string, WbObject>();
  /** While the board comes anew: the ids that lay here before and haven't come again yet. */
  #former = new Set<string>();
  #unanswered: Unanswered[] = [];
  #count = 0;
  /** The number of the room's board, as each new one has its own. */
  #board: number | null = null;
  readonly #onChange: (ids: Iterable<string>) => void;

  constructor(onChange: (ids: Iterable<string>) => void) {
    this.#onChange = onChange;
  }

  /** Adds a change of mine. Changes that go on with the last one are sent together with it. */
  add(record: WbData) {
    const last = this.#unanswered.at(-1);
    const whole = last && !last.isSent ? joined(last.record, record) : null;
    if (last && whole) last.record = whole;
    else this.#unanswered.push({ record, isSent: false });
    const ids = this.#touched(record);
    for (const id of ids) this.#show(id, after(this.objects.get(id), record));
    this.#onChange(ids);
  }

  /** Takes the records that the room is to be told now. */
  takeUnsent() {
    return this.#unanswered.flatMap((one) => {
      if (one.isSent) return [];
      one.isSent = true;
      one.record = { ...one.record, idCount: ++this.#count };
      return one.record;
    });
  }

  /** Takes what happened in the room, including my own changes. */
  receive(entries: readonly WbEntry[], me: string) {
    const ids = new Set<string>();
    for (const entry of entries) {
      const records = "record" in entry ? [entry.record] : entry.undoRedo.res.objects;
      for (const record of records) {
        const touched = record.type === "clearAll" ? [...this.#room.keys()] : [record.id];
        for (const id of touched) {
          const object = after(this.#room.get(id), record);
          if (object) this.#room.set(id, object);
          else this.#room.delete(id);
          this.#former.delete(id);
          ids.add(id);
          if ("undoRedo" in entry) this.held.delete(id); // it lies here now, in nobody's hand
        }
      }
      if ("record" in entry && entry.by !== me) this.#noteHand(entry.by, entry.record);
      if (entry.by === me && "record" in entry) this.#forgetUntil(entry.record.idCount);
    }
    this.#showAll(ids);
  }

  /** Takes back a change of mine that the room has refused. */
  refuse({ idCount }: WbData) {
    const index = this.#unanswered.findIndex(({ record }) => record.idCount === idCount);
    const [refused] = this.#unanswered.splice(index, index < 0 ? 0 : 1);
    if (refused) this.#showAll(this.#touched(refused.record));
  }

  /**
   * Takes the first part of a board that comes anew. What the room hasn't heard from me goes there again, and so does
   * what is in my hand, as a crash may have taken its last second. What I did on a board that was closed meanwhile is
   * gone with it.
   */
  replace(objects: readonly WbObject[], { heard, board, next = null }: BoardState, inMyHand: readonly string[] = []) {
    if (this.#board !== null && this.#board !== board) {
      this.clear();
      inMyHand = [];
    }
    this.#board = board;
    const mine = new Map(this.objects);
    this.#former = new Set(this.#room.keys());
    this.held.clear();
    this.#forgetUntil(heard);
    this.#count = Math.max(this.#count, heard);
    const unheard = this.#unanswered.map(({ record }) => record);
    const again: WbData[] = unheard.filter(({ type }) => type === "clearAll").slice(-1);
    for (const id of new Set([...unheard.flatMap((record) => ("id" in record ? record.id : [])), ...inMyHand])) {
      const object = mine.get(id);
      if (!object) again.push({ type: "removeObj", id });
      else again.push(object, ...(inMyHand.includes(id) ? [] : [letGo(object)]));
    }
    this.#unanswered = again.map((record) => ({ record, isSent: false }));
    this.#showAll([...mine.keys(), ...this.#take(objects, next === null)]);
  }

  /** Takes a further part, as it is now. What happens meanwhile counts at once. */
  goOn(objects: readonly WbObject[], isLast: boolean) {
    this.#showAll(this.#take(objects, isLast));
  }

  /** Adds objects. What lay here before stays in sight until everything has come. */
  #take(objects: readonly WbObject[], isLast: boolean) {
    for (const object of objects) {
      this.#room.set(object.id, object);
      this.#former.delete(object.id);
    }
    const gone = isLast ? [...this.#former] : [];
    for (const id of gone) this.#room.delete(id);
    return [...objects.map(({ id }) => id), ...gone];
  }

  clear() {
    const ids = [...this.objects.keys()];
    this.#room.clear();
    this.objects.clear();
    this.held.clear();
    this.#unanswered = [];
    this.#board = null;
    this.#onChange(ids);
  }

  #forgetUntil(idCount = 0) {
    this.#unanswered = this.#unanswered.filter(({ isSent, record }) => !isSent || (record.idCount ?? 0) > idCount);
  }

  #noteHand(by: string, record: WbData) {
    if (record.type === "clearAll") this.held.clear();
    else if (record.type === "removeObj" || record.objDrawDragTypingResize === "focusOut") this.held.delete(record.id);
    else if (!/Color$/.test(record.objDrawDragTypingResize))
      this.held.set(record.id, { by, isMoved: /drag|resize/.test(record.objDrawDragTypingResize) });
  }

  #touched(record: WbData) {
    return record.type === "clearAll" ? [...this.objects.keys(), ...this.#room.keys()] : [record.id];
  }

  #showAll(ids: Iterable<string>) {
    const all = new Set(ids);
    for (const id of all) {
      let object = this.#room.get(id);
      for (const { record } of this.#unanswered)
        if (record.type === "clearAll" || record.id === id) object = after(object, record);
      this.#show(id, object);
    }
    this.#onChange(all);
  }

  #show(id: string, object: WbObject | undefined) {
    if (object) this.objects.set(id, object);
    else this.objects.delete(id);
  }
}

export const letGo = ({ type, id }: WbObject): WbData => ({ type, id, objDrawDragTypingResize: "focusOut" });

function after(object: WbObject | undefined, record: WbData): WbObject | undefined {
  if (record.type === "clearAll" || record.type === "removeObj") return undefined;
  if (record.objDrawDragTypingResize === "draw") return { ...record, place: record.place ?? object?.place };
  return object && changed(object, record);
}

/** Joins two records if the second only goes on with the first, and otherwise returns null. */
function joined(first: WbData, next: WbData): WbData | null {
  if (!("id" in first && "id" in next) || first.id !== next.id) return null;
  if (first.type === "removeObj" || next.type === "removeObj") return null;
  const { objDrawDragTypingResize: phase } = next;
  if (phase === "draw") return null;
  if (first.objDrawDragTypingResize === "draw") return phase === "move" ? changed(first, next) : null;
  if (first.objDrawDragTypingResize !== phase) return null;
  const points =
    Array.isArray(first.points) && Array.isArray(next.points) ? [...first.points, ...next.points] : next.points;
  return { ...next, ...(points !== undefined && { points }), ...(first.from !== undefined && { from: first.from }) };
}
