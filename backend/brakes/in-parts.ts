import { setImmediate } from "node:timers/promises";

/**
 * Hands out a long list in parts, with a moment for everybody else between them: `for await (const some of
 * inParts(people))`. Meanwhile the event may be moved or deleted, so read it anew for each part.
 */
export async function* inParts<Item>(all: readonly Item[], size = 100) {
  for (let first = 0; first < all.length; first += size) {
    if (first) await setImmediate();
    yield all.slice(first, first + size);
  }
}

/** The same one by one, for what takes long in itself, such as deleting an event. */
export async function* oneByOne<Item>(all: readonly Item[]) {
  for await (const some of inParts(all, 1)) yield* some;
}
