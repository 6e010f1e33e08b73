import * as v from "valibot";
import { type WbChange, wbObject, type WbObject } from "./whiteboard.ts";

/** A list in parts of at most so many letters of JSON, and of one item at least. */
export function* slicesOf<Item>(items: readonly Item[], most: number) {
  let slice: Item[] = [];
  let room = most;
  for (const item of items) {
    const letters = JSON.stringify(item).length;
    if (letters > room && slice.length) {
      yield slice;
      slice = [];
      room = most;
    }
    slice.push(item);
    room -= letters;
  }
  if (slice.length) yield slice;
}

/** The size of every board, which fits into its place as a whole. Records carry fractions of it. */
export const boardSize = { width: 1600, height: 900 };

/**
 * An object after a change: only with fields of its kind, and no line longer than allowed. Both ends use this, so that
 * all boards stay equal.
 */
export function changed<T extends WbObject>(object: T, change: WbChange): T {
  const read = v.safeParse(wbObject, { ...whole(object, change), type: object.type });
  return read.success ? (read.output as T) : object;
}

function whole(object: WbObject, change: WbChange) {
  const { objDrawDragTypingResize: phase, from, ...fields } = change;
  const { shapeFillColor, shapeBorderColor } = fields;
  if (phase === "fillColor")
    return { ...object, ...(object.type === "line" ? { shapeBorderColor: shapeFillColor } : { shapeFillColor }) };
  if (phase === "borderColor") return { ...object, shapeBorderColor };
  if (object.type !== "pencil") return { ...object, ...fields };
  const { points } = fields;
  if (!Array.isArray(points) || !fits(object, change)) return object;
  return { ...object, points: [...object.points.slice(0, 2 * (from ?? 0)), ...points] };
}

/** Whether a change fits the object. A growing line comes in pieces, and a missing one can't be made up for. */
export const fits = (object: WbObject | undefined, { from = 0 }: { from?: number | undefined }) =>
  object !== undefined && (object.type !== "pencil" || object.points.length >= 2 * from);
