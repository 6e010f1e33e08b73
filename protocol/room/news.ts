import * as v from "valibot";

/**
 * What is new in a list that pages have: the ids of what is gone from its place, and items that changed or came. What came
 * is in both, so that it comes last, as it does in the room.
 */
export const newsOf = <Item extends v.GenericSchema>(item: Item) =>
  v.object({ set: v.array(item), gone: v.array(v.string()) });
export interface News<Item> {
  set: Item[];
  gone: string[];
}

/** The list as it is by now. News that it has already change nothing. */
export function follow<Item extends { id: string }>(list: readonly Item[], { set, gone }: News<Item>) {
  const items = new Map(list.map((item) => [item.id, item]));
  for (const id of gone) items.delete(id);
  for (const item of set) items.set(item.id, item);
  return [...items.values()];
}
