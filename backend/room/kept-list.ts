import * as v from "valibot";
import { firstOfMost } from "../brakes/shares.ts";
import type { RoomStore } from "./room-store.ts";
import type { Room } from "./room.ts";

/** How many items a list holds. Long texts count as several, so that a join never brings more than a megabyte. */
const places = 2000;
const lettersInPlace = 500;

interface Kept<Item> {
  number: number;
  item: Item;
  letters: number;
  places: number;
}
const placesOf = ({ places }: Kept<unknown>) => places;
const sizeOf = (kept: readonly Kept<unknown>[]) => kept.reduce((sum, one) => sum + placesOf(one), 0);

/** How many places an item takes, by its message: a join doesn't bring for whom it was. */
const placesFor = (item: object) =>
  Math.ceil(JSON.stringify("message" in item ? item.message : item).length / lettersInPlace);

/**
 * What people write one after the other. Each item is stored by itself, before its request is answered. When the list
 * is full, the oldest item of whoever fills most of it goes, so nobody writes others' words away. What hosts have
 * written, such as an agenda, stays as long as it fills less than half of the list.
 */
export class KeptList<Item extends v.GenericSchema<unknown, object>> {
  readonly #room: Room;
  readonly #store: RoomStore;
  readonly #name: string;
  readonly #item: Item;
  readonly #writerOf: (item: v.InferOutput<Item>) => string;
  readonly #isByHost: (item: v.InferOutput<Item>) => boolean;
  #kept: Kept<v.InferOutput<Item>>[] = [];
  #letters = 0;

  constructor(
    room: Room,
    store: RoomStore,
    name: string,
    item: Item,
    writerOf: (item: v.InferOutput<Item>) => string,
    isByHost: (item: v.InferOutput<Item>) => boolean = () => false,
  ) {
    this.#room = room;
    this.#store = store;
    this.#name = name;
    this.#item = item;
    this.#writerOf = writerOf;
    this.#isByHost = isByHost;
  }

  get items(): readonly v.InferOutput<Item>[] {
    return this.#kept.map(({ item }) => item);
  }

  /** The letters of all items together. */
  get letters() {
    return this.#letters;
  }

  add(item: v.InferOutput<Item>) {
    this.#take(this.#store.keepItem(this.#room.id, this.#name, item), item);
  }

  restore() {
    for (const { number, item } of this.#store.keptItems(this.#room.id, this.#name)) {
      const read = v.safeParse(this.#item, item);
      if (read.success) this.#take(number, read.output);
    }
  }

  dropOne() {
    const others = this.#kept.filter(({ item }) => !this.#isByHost(item));
    const dropsOthers = 2 * sizeOf(others) > sizeOf(this.#kept);
    const dropped = firstOfMost(dropsOthers ? others : this.#kept, ({ item }) => this.#writerOf(item), placesOf);
    if (!dropped) return;
    this.#kept.splice(this.#kept.indexOf(dropped), 1);
    this.#grow(-dropped.letters);
    this.#store.forgetItem(dropped.number);
  }

  #take(number: number, item: v.InferOutput<Item>) {
    const { length: letters } = JSON.stringify(item);
    this.#kept.push({ number, item, letters, places: placesFor(item) });
    this.#grow(letters);
    while (sizeOf(this.#kept) > places) this.dropOne();
  }

  #grow(letters: number) {
    this.#letters += letters;
    this.#room.memory.grow(letters);
  }
}
