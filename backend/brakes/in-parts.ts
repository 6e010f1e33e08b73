import { setImmediate } from "node:timers/promises";

/**
 * A long list in parts, with a moment for everybody else between them: `for await (const some of inParts(people))`. In it
 * the event that they hear of may be moved or deleted: each part reads it anew.
 */
export async function* inParts<Item>(all: readonly Item[], size = 100) {
  for (let first = 0; first < all.length; first += size) {
    if (first) await setImmediate();
    yield all.slice(first, first + size);
  }
}

/** The same for what takes long in itself, such as deleting an event. */
export async function* oneByOne<Item>(all: readonly Item[]) {
  for await (const some of inParts(all, 1)) yield* some;
}
