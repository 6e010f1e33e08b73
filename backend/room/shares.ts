/** What goes where something is full: the first thing of whoever has most of it. Nobody takes the others' place. */
export function firstOfMost<Thing>(
  things: readonly Thing[],
  ownerOf: (thing: Thing) => string,
  sizeOf: (thing: Thing) => number = () => 1,
) {
  const taken = new Map<string, number>();
  for (const thing of things) taken.set(ownerOf(thing), (taken.get(ownerOf(thing)) ?? 0) + sizeOf(thing));
  const most = taken.values().reduce((a, b) => Math.max(a, b), 0);
  return things.find((thing) => taken.get(ownerOf(thing)) === most);
}
