import * as v from "valibot";

/** A text of limited length: `shortText(100)`, or with a message of its own for people who wrote too much. */
export const shortText = (most: number, tooLong = `Use at most ${String(most)} characters`) =>
  v.pipe(v.string(), v.maxLength(most, tooLong));

/** Leaves two of several empty lines in a row: thousands would push away what everybody else wrote. */
export const withoutGaps = v.transform((text: string) => text.replace(/\n(?:[^\S\n]*\n){3,}/g, "\n\n\n"));

/** A list of limited length. */
export const shortList = <Item extends v.GenericSchema>(item: Item, most: number, tooLong?: string) =>
  v.pipe(v.array(item), v.maxLength(most, tooLong ?? `Send at most ${String(most)} at once`));

/** A number of limited size: pages draw as many stars, and no date goes on for ever. */
export const between = (least: number, most: number) => v.pipe(v.number(), v.minValue(least), v.maxValue(most));
export const count = (most: number) => v.pipe(between(0, most), v.integer());

/** A time in milliseconds, from 1970 to 2100. */
export const instant = between(0, Date.UTC(2100, 0));

/** An id that a page or the platform has made up. */
export const anyId = shortText(64);

/** A file's extension, in small letters. */
export const extensionOf = (name: string) => name.slice(name.lastIndexOf(".") + 1).toLowerCase();

/** The number by which people enter an event, as they type or copy it. */
export const eventNumber = v.pipe(shortText(100, "There is no such event"), v.trim());

/** What opens an event to a guest: a passcode, or the access code of a registration. */
export const enteredCode = v.pipe(shortText(100, "This code isn't right"), v.trim());

/** Long lists come in parts: the rows after the last known one, as long as `hasMore`. */
export const rowsAfter = { after: v.optional(v.number(), 0) };
export const ofRows = { hasMore: v.optional(v.boolean(), false) };

/** Parts of a JSON text: a list of five thousand people has half as many. */
const mostParts = 30_000;

/** Whether a JSON text is quickly read: one long text is, a million small parts aren't. */
export function isQuicklyRead(json: string) {
  let parts = 0;
  let isText = false;
  for (let index = 0; index < json.length && parts <= mostParts; index++) {
    const sign = json[index];
    if (sign === '"') isText = !isText;
    else if (sign === "\\") index++;
    else if (!isText && (sign === "," || sign === "[" || sign === "{")) parts++;
  }
  return parts <= mostParts;
}
