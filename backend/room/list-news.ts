import type { News } from "../../protocol/room/news.ts";

/** Finds what is new in a list since it was last told, so that the cost of a change doesn't grow with the list. */
export class ListNews<Item extends { id: string }> {
  /** Items as they were last seen, by id. */
  #texts = new Map<string, string>();
  readonly #changed = new Set<string>();
  readonly #gone = new Set<string>();

  /** Notes the list after each change, as people who are given it meanwhile may see what is undone by then. */
  look(items: readonly Item[]) {
    const before = this.#texts;
    this.#texts = new Map(items.map((item) => [item.id, JSON.stringify(item)]));
    for (const [id, text] of this.#texts) if (text !== before.get(id)) this.#changed.add(id);
    for (const id of new Set([...before.keys(), ...this.#texts.keys()]))
      if (!before.has(id) || !this.#texts.has(id)) this.#gone.add(id);
  }

  /** The news since the last ones; null without any. */
  newsIn(items: readonly Item[]): News<Item> | null {
    this.look(items);
    const news = { set: items.filter(({ id }) => this.#changed.has(id)), gone: [...this.#gone] };
    this.#changed.clear();
    this.#gone.clear();
    return news.set.length || news.gone.length ? news : null;
  }

  /** Makes this item news. Somebody was told of it alone, and it may be again by then what it was for the others. */
  tellAgain(id: string) {
    this.#changed.add(id);
  }

  /** Takes back news that didn't arrive: they come again with the next ones. */
  takeBack({ set, gone }: News<Item>) {
    for (const { id } of set) this.tellAgain(id);
    for (const id of gone) this.#gone.add(id);
  }
}
