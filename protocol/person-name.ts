import * as v from "valibot";

/** Line ends, and signs that turn the text around them. */
const controls = /[\p{Cc}\u2028-\u202e\u2066-\u2069]+/gu;
/** Anything that leaves ink: some spaces and fillers don't count as white space. */
const visible = /[^\s\p{Default_Ignorable_Code_Point}\u2800]/u;

/**
 * The name of a person, an event, a group or a file without signs that turn the text, which could make a program look
 * like a document. Empty if nothing of it can be seen.
 */
export function readableName(name: string) {
  const plain = name.replace(controls, " ").trim();
  return visible.test(plain) ? plain : "";
}

export const personName = v.pipe(
  v.string(),
  v.transform(readableName),
  v.nonEmpty("Enter your name"),
  v.maxLength(100, "Use a shorter name"),
);
