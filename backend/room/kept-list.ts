import * as v from "valibot";
import type { RoomStore } from "./room-store.ts";

/** A list holds this many items. A long text counts as several, so that a join never brings more than a megabyte. */
const places = 500;
const lettersInPlace = 2000;

interface Kept<Item> {
  number: number;
  item: Item;
  places: number;
}

/**
 * What people write one after the other. Each item is kept by itself, before its request is answered. When the list is
 * full, the oldest item of whoever fills most of it goes: nobody writes others' words away.
 */
export class KeptList<Item extends v.GenericSchema<unknown, object>> {
  readonly #store: RoomStore;
  readonly #roomId: string;
  readonly #name: string;
  readonly #item: Item;
  readonly #writerOf: (item: v.InferOutput<Item>) => string;
  #kept: Kept<v.InferOutput<Item>>[] = [];

  constructor(
    store: RoomStore,
    roomId: string,
    name: string,
    item: Item,
    writerOf: (item: v.InferOutput<Item>) => string,
  ) {
    this.#store = store;
    this.#roomId = roomId;
    this.#name = name;
    this.#item = item;
    this.#writerOf = writerOf;
  }

  get items(): readonly v.InferOutput<Item>[] {
    return this.#kept.map(({ item }) => item);
  }

  add(item: v.InferOutput<Item>) {
    this.#take(this.#store.keepItem(this.#roomId, this.#name, item), item);
  }

  restore() {
    for (const { number, item } of this.#store.keptItems(this.#roomId, this.#name))
      this.#take(number, v.parse(this.#item, item));
  }

  #take(number: number, item: v.InferOutput<Item>) {
    this.#kept.push({ number, item, places: Math.ceil(JSON.stringify(item).length / lettersInPlace) });
    while (this.#isFull) this.#dropOne();
  }

  get #isFull() {
    return this.#kept.reduce((taken, item) => taken + item.places, 0) > places;
  }

  #dropOne() {
    const taken = new Map<string, number>();
    for (const { item, places } of this.#kept) {
      const writer = this.#writerOf(item);
      taken.set(writer, (taken.get(writer) ?? 0) + places);
    }
    const most = Math.max(...taken.values());
    const index = this.#kept.findIndex(({ item }) => taken.get(this.#writerOf(item)) === most);
    for (const { number } of this.#kept.splice(index, 1)) this.#store.forgetItem(number);
  }
}
