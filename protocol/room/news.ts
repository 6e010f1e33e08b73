import * as v from "valibot";

/**
 * What is new in a list that pages know: items that came or changed, and ids of what is gone from its place. Newcomers
 * are in both, so that they come last, as in the room.
 */
export const newsOf = <Item extends v.GenericSchema>(item: Item) =>
  v.object({ set: v.array(item), gone: v.array(v.string()) });
export interface News<Item> {
  set: Item[];
  gone: string[];
}

/** The list with these news. Applied twice, news change nothing. */
export function follow<Item extends { id: string }>(list: readonly Item[], { set, gone }: News<Item>) {
  const items = new Map(list.map((item) => [item.id, item]));
  for (const id of gone) items.delete(id);
  for (const item of set) items.set(item.id, item);
  return [...items.values()];
}
