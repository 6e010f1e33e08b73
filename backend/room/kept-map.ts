import * as v from "valibot";
import type { RoomStore } from "./room-store.ts";
import type { Room } from "./room.ts";

const growthDelay = 1000;

/** Things that are found by an id and change one at a time, however many there are: each is kept as a row of its own. */
export class KeptMap<Item extends v.GenericSchema> {
  readonly #room: Room;
  readonly #store: RoomStore;
  readonly #name: string;
  readonly #item: Item;
  readonly #items = new Map<string, v.InferOutput<Item>>();
  /** Changed and not kept yet. */
  readonly #grown = new Set<string>();
  #willKeep = false;

  constructor(room: Room, store: RoomStore, name: string, item: Item) {
    this.#room = room;
    this.#store = store;
    this.#name = name;
    this.#item = item;
    room.suspended.add(() => this.#keepGrown());
  }

  /** In the order in which they were first set. */
  get items(): ReadonlyMap<string, v.InferOutput<Item>> {
    return this.#items;
  }

  /** Kept when this returns. */
  set(id: string, item: v.InferOutput<Item>) {
    this.#store.keepEntries(this.#room.id, this.#name, [[id, item]]);
    this.#items.set(id, item);
    this.#grown.delete(id);
  }

  /** For what changes many times a second, such as a line that is being drawn: kept within a second. */
  grow(id: string, item: v.InferOutput<Item>) {
    this.#items.set(id, item);
    this.#grown.add(id);
    if (this.#willKeep) return;
    this.#willKeep = true;
    this.#room.after(growthDelay, () => this.#keepGrown());
  }

  delete(id: string) {
    this.#store.forgetEntry(this.#room.id, this.#name, id);
    this.#items.delete(id);
    this.#grown.delete(id);
  }

  clear() {
    this.#store.forgetEntries(this.#room.id, this.#name);
    this.#items.clear();
    this.#grown.clear();
  }

  restore() {
    for (const [id, item] of this.#store.keptEntries(this.#room.id, this.#name))
      this.#items.set(id, v.parse(this.#item, item));
  }

  #keepGrown() {
    this.#willKeep = false;
    const grown = [...this.#grown].map((id) => [id, this.#items.get(id)] as const);
    try {
      this.#store.keepEntries(this.#room.id, this.#name, grown);
      this.#grown.clear();
    } catch (error) {
      console.error(`room: ${this.#name} not kept`, error); // with the next change it is tried again
    }
  }
}
