import * as v from "valibot";
import type { RoomPlatform } from "./platform.ts";
import type { Room } from "./room.ts";

const mostItems = 500;

/**
 * What people write one after the other. Each item is kept by itself, before its request is answered: for lists that
 * would be too long to write anew at each change. The oldest items go.
 */
export class KeptList<Item extends v.GenericSchema> {
  readonly #room: Room;
  readonly #platform: RoomPlatform;
  readonly #name: string;
  readonly #item: Item;
  #items: v.InferOutput<Item>[] = [];

  constructor(room: Room, platform: RoomPlatform, name: string, item: Item) {
    this.#room = room;
    this.#platform = platform;
    this.#name = name;
    this.#item = item;
  }

  get items(): readonly v.InferOutput<Item>[] {
    return this.#items;
  }

  add(item: v.InferOutput<Item>) {
    this.#platform.keepItem(this.#room.id, this.#name, item);
    this.#items.push(item);
    if (this.#items.length > mostItems) this.#items.shift();
  }

  restore() {
    this.#items = v.parse(v.array(this.#item), this.#platform.keptItems(this.#room.id, this.#name, mostItems));
  }
}
