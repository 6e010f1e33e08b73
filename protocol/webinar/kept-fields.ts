import * as v from "valibot";
import { isQuicklyRead } from "../texts.ts";

/**
 * Webinars' documents outlive the version that wrote them. Unknown fields stay in them, though the code only sees known
 * ones. A malformed field counts as missing.
 */
export const kept = <Fields extends v.ObjectEntries>(fields: Fields) =>
  v.looseObject(fields) as unknown as v.ObjectSchema<Fields, undefined>;

const empty = (() => ({})) as never;

/** Makes schemas for types of blocks, each with data of its own. `frame` has the fields of all types. */
export const blocksWith =
  <Frame extends v.ObjectEntries>(frame: Frame) =>
  <Type extends string, Data extends v.ObjectEntries>(type: Type, data: Data) =>
    kept({ ...frame, type: v.literal(type), data: v.fallback(v.optional(kept(data), empty), empty) });

interface KnownBlocks {
  options: readonly { entries: { type: { literal: string } } }[];
}
/** A schema for blocks of none of the known types, as only a later version has them. The code doesn't see these. */
export const blockBeside = ({ options }: KnownBlocks, frame: v.ObjectEntries) =>
  v.pipe(
    kept({ ...frame, type: v.string() }),
    v.check(({ type }) => !options.some(({ entries }) => entries.type.literal === type)),
    v.transform((strange) => strange as never),
  );

export const text = v.fallback(v.optional(v.string()), undefined);
export const number = v.fallback(v.optional(v.number()), undefined);
export const mark = v.fallback(v.optional(v.boolean()), undefined);

export const textOr = (missing: string) => v.fallback(v.optional(v.string(), missing), missing);
export const numberOr = (missing: number) => v.fallback(v.optional(v.number(), missing), missing);
export const markOr = (missing: boolean) => v.fallback(v.optional(v.boolean(), missing), missing);

/** Letters of its JSON text. Pictures have files of their own. */
export const longestDocument = 1_000_000;

/** A stored document: a JSON text, perhaps inside another one, or the record itself. Null when it can't be read. */
export function readDocument<S extends v.GenericSchema>(schema: S, stored: unknown): v.InferOutput<S> | null {
  let value = stored;
  try {
    for (let layer = 0; layer < 3 && typeof value === "string"; layer++) {
      if (!isQuicklyRead(value)) return null;
      value = JSON.parse(value);
    }
  } catch {
    return null;
  }
  const read = v.safeParse(schema, value);
  return read.success ? read.output : null;
}
