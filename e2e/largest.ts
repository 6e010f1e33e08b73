import * as v from "valibot";

type Part = v.GenericSchema & {
  entries?: Record<string, v.GenericSchema>;
  item?: v.GenericSchema;
  wrapped?: v.GenericSchema;
  options?: unknown[];
  literal?: unknown;
  pipe?: { type: string; requirement?: unknown }[];
};

/** Values for patterns and checks, of which the first that fits is taken. */
const examples: readonly unknown[] = [
  ...[
    "extra001",
    "pencil1-0000000a",
    "0.1",
    "red",
    "public",
    "secret of sixteen letters",
    "name.png",
    "ana@example.com",
  ],
  ...["M 0.1 0.1 L 0.2 0.2 H 0.1 L 0.1 0.1", 1000, 1, 0, {}],
  Array.from({ length: 10_000 }, (_, index) => index / 10_000),
];

/** The largest payload that its schema takes, with about so many letters at most. */
export function largest(schema: v.GenericSchema, letters: number): unknown {
  const { type, entries, item, wrapped, options, literal } = schema as Part;
  const most = Math.max(1, Math.min(letters, longest(schema)));
  const suits = (value: unknown) => v.is(schema, value);
  if (type === "string") return ["ä".repeat(most), ...examples].find(suits) ?? "";
  if (type === "object") {
    let left = letters;
    return Object.fromEntries(
      Object.entries(entries ?? {}).map(([name, part]) => {
        const value = largest(part, left / 2);
        left -= sizeOf(value);
        return [name, value];
      }),
    );
  }
  if (type === "array" && item) {
    const one = largest(item, Math.min(letters, 300));
    return Array.from({ length: Math.max(1, Math.min(most, Math.floor(letters / sizeOf(one)))) }, () => one);
  }
  if (type === "union" || type === "variant")
    return (options as v.GenericSchema[])
      .map((option) => largest(option, letters))
      .filter(suits)
      .sort((a, b) => sizeOf(b) - sizeOf(a))[0];
  if (wrapped) return largest(wrapped, most);
  return [literal, options?.[0], true, ...examples].find(suits);
}

const sizeOf = (value: unknown) => JSON.stringify(value ?? null).length + 1;

/** The greatest length that the steps of a schema's pipe allow. The first may be a schema with steps of its own. */
const longest = (schema: v.GenericSchema): number =>
  ((schema as Part).pipe ?? []).reduce(
    (most, { type, requirement }, index) =>
      type === "max_length"
        ? Math.min(most, Number(requirement))
        : index
          ? most
          : longest((schema as Part).pipe?.[0] as never),
    Infinity,
  );
