import * as v from "valibot";

/** At most so many letters, as all that comes from outside. */
export const text = (most: number, refusal = `Use at most ${String(most)} letters`) =>
  v.pipe(v.string(), v.maxLength(most, refusal));

/** Of something that the platform or a page has made. */
export const anyId = text(64);

export const list = <Item extends v.GenericSchema>(item: Item, most: number) =>
  v.pipe(v.array(item), v.maxLength(most, `Send at most ${String(most)} at once`));
