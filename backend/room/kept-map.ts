import * as v from "valibot";
import type { RoomStore } from "./room-store.ts";
import type { Room } from "./room.ts";

const growthDelay = 1000;
/** Milliseconds for which changes are stored at a time. Then others have their turn. */
const part = 10;
/** How many items are written at once: after each time the disk has to be waited for. */
const keptAtOnce = 20;

/**
 * Things that are found by an id and change one at a time. Each is stored as a row of its own, so a change costs the
 * same however many there are. When the disk is full, changes hold all the same, and are stored as soon as they can be.
 */
export class KeptMap<Item extends v.GenericSchema> {
  readonly #room: Room;
  readonly #store: RoomStore;
  readonly #name: string;
  readonly #item: Item;
  readonly #items = new Map<string, v.InferOutput<Item>>();
  /** Letters of each item, as it was written last. */
  readonly #sizes = new Map<string, number>();
  #letters = 0;
  /** Ids of items whose change isn't stored yet. */
  readonly #unkept = new Set<string>();
  #willKeep = false;

  constructor(room: Room, store: RoomStore, name: string, item: Item) {
    this.#room = room;
    this.#store = store;
    this.#name = name;
    this.#item = item;
    room.suspended.add(() => this.#keep(this.#unkept));
  }

  /** All items, in the order in which they were first set. */
  get items(): ReadonlyMap<string, v.InferOutput<Item>> {
    return this.#items;
  }

  /** The letters of all items together, as they were written last. */
  get letters() {
    return this.#letters;
  }

  /** Sets an item. It is stored when this returns. */
  set(id: string, item: v.InferOutput<Item>) {
    this.#items.set(id, item);
    this.#keep([id]);
  }

  /** Sets an item that changes many times a second, such as a line that is being drawn. Stored within a second. */
  grow(id: string, item: v.InferOutput<Item>) {
    this.#items.set(id, item);
    this.#keepSoon([id]);
  }

  delete(id: string) {
    this.#items.delete(id);
    this.#keep([id]);
  }

  clear() {
    const ids = [...this.#items.keys()];
    for (const id of ids) this.#count(id, 0);
    this.#items.clear();
    this.#try([...ids, ...this.#unkept], () => this.#store.forgetEntries(this.#room.id, this.#name));
  }

  restore() {
    for (const [id, item] of this.#store.keptEntries(this.#room.id, this.#name)) {
      const read = v.safeParse(this.#item, item);
      if (!read.success) continue;
      this.#items.set(id, read.output);
      this.#count(id, JSON.stringify(item).length);
    }
  }

  #keep(ids: Iterable<string>) {
    const entries = [...ids].map((id) => {
      const item = this.#items.get(id);
      const text = item === undefined ? undefined : JSON.stringify(item);
      this.#count(id, text?.length ?? 0);
      return [id, text] as const;
    });
    this.#try([...ids], () => this.#store.keepEntries(this.#room.id, this.#name, entries));
  }

  #count(id: string, letters: number) {
    const growth = letters - (this.#sizes.get(id) ?? 0);
    if (letters) this.#sizes.set(id, letters);
    else this.#sizes.delete(id);
    this.#letters += growth;
    this.#room.memory.grow(growth);
  }

  #try(ids: string[], write: () => void) {
    try {
      write();
      for (const id of ids) this.#unkept.delete(id);
    } catch (error) {
      if (!this.#willKeep) console.error(`room: ${this.#name} not kept`, error);
      this.#keepSoon(ids);
    }
  }

  #keepSoon(ids: string[]) {
    for (const id of ids) this.#unkept.add(id);
    if (this.#willKeep) return;
    this.#willKeep = true;
    this.#room.after(growthDelay, () => this.#keepSome());
  }

  #keepSome() {
    const began = performance.now();
    this.#willKeep = false;
    const ids = [...this.#unkept];
    for (let from = 0; from < ids.length; from += keptAtOnce) {
      this.#keep(ids.slice(from, from + keptAtOnce));
      if (performance.now() - began > part) break;
    }
    if (!this.#unkept.size || this.#willKeep) return;
    this.#willKeep = true;
    this.#room.after(performance.now() - began, () => this.#keepSome());
  }
}
