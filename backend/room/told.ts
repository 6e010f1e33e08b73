import type { News } from "../../protocol/room/news.ts";

/** Knows what was told of a list, so that only news of it is told: what a change costs doesn't grow with the list. */
export class Told<Item extends { id: string }> {
  /** By id. */
  #texts = new Map<string, string>();
  readonly #changed = new Set<string>();
  readonly #gone = new Set<string>();

  /** After each change, also when news come later: who was given the list meanwhile has seen what is undone by then. */
  look(items: readonly Item[]) {
    const before = this.#texts;
    this.#texts = new Map(items.map((item) => [item.id, JSON.stringify(item)]));
    for (const [id, text] of this.#texts) if (text !== before.get(id)) this.#changed.add(id);
    for (const id of new Set([...before.keys(), ...this.#texts.keys()]))
      if (!before.has(id) || !this.#texts.has(id)) this.#gone.add(id);
  }

  /** Since the last ones. Null when there are none. */
  newsIn(items: readonly Item[]): News<Item> | null {
    this.look(items);
    const news = { set: items.filter(({ id }) => this.#changed.has(id)), gone: [...this.#gone] };
    this.#changed.clear();
    this.#gone.clear();
    return news.set.length || news.gone.length ? news : null;
  }

  /** Somebody has been told of this item alone, and it may be again by then what it was. */
  tellAgain(id: string) {
    this.#changed.add(id);
  }

  /** They didn't arrive, and come again with the next ones. */
  takeBack({ set, gone }: News<Item>) {
    for (const { id } of set) this.tellAgain(id);
    for (const id of gone) this.#gone.add(id);
  }
}
