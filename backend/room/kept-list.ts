import * as v from "valibot";
import type { RoomStore } from "./room-store.ts";

const mostItems = 500;

/**
 * What people write one after the other. Each item is kept by itself, before its request is answered: for lists that
 * would be too long to write anew at each change. The oldest items go.
 */
export class KeptList<Item extends v.GenericSchema> {
  readonly #store: RoomStore;
  readonly #roomId: string;
  readonly #name: string;
  readonly #item: Item;
  #items: v.InferOutput<Item>[] = [];

  constructor(store: RoomStore, roomId: string, name: string, item: Item) {
    this.#store = store;
    this.#roomId = roomId;
    this.#name = name;
    this.#item = item;
  }

  get items(): readonly v.InferOutput<Item>[] {
    return this.#items;
  }

  add(item: v.InferOutput<Item>) {
    this.#store.keepItem(this.#roomId, this.#name, item);
    this.#items.push(item);
    if (this.#items.length > mostItems) this.#items.shift();
  }

  restore() {
    this.#items = v.parse(v.array(this.#item), this.#store.keptItems(this.#roomId, this.#name, mostItems));
  }
}
