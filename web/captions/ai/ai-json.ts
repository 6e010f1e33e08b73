/** Thrown when a chat service answers with something else than asked for. */
export class AiResponseFormatError extends Error {
  override readonly name = "AiResponseFormatError";
  readonly response: string;
  constructor(message: string, response: string) {
    super(message);
    this.response = response;
  }
}

/** Reads what a chat service wrote as JSON, also between fences, with line breaks in its texts, or cut off. */
export function parseAiJson(text: string): unknown {
  const bare = text
    .replace(/^\s*```(?:json)?\s*/, "")
    .replace(/```\s*$/, "")
    .trim();
  for (const source of [text, bare]) {
    const escaped = escapeRawControlCharsInStrings(source);
    for (const attempt of [source, escaped, closeTruncatedJson(source), closeTruncatedJson(escaped)])
      try {
        return JSON.parse(attempt);
      } catch {
        // the next attempt may be valid
      }
  }
  console.error("AI response was not valid JSON:", text);
  throw new AiResponseFormatError("The AI returned a response that was not valid JSON.", text);
}

const escapes: Partial<Record<string, string>> = { "\n": "\\n", "\r": "\\r", "\t": "\\t" };

export function escapeRawControlCharsInStrings(text: string) {
  let result = "";
  read(text, (letter, _, isInText) => (result += (isInText && escapes[letter]) || letter));
  return result;
}

/** Leaves out what the end has cut in half, and closes what is open. */
export function closeTruncatedJson(text: string) {
  /** For each open bracket, what closes it and where the last complete value in it ends. */
  const open: { closer: string; end: number }[] = [];
  const isInText = read(text, (letter, index, isInText) => {
    if (isInText) return;
    if (letter === "{" || letter === "[") open.push({ closer: letter === "{" ? "}" : "]", end: index });
    if (letter === "}" || letter === "]") open.pop();
    const around = open.at(-1);
    if (around && "{[,]}".includes(letter)) around.end = index + 1;
  });
  const innermost = open.at(-1);
  if (!innermost) return isInText ? `${text}"` : text;
  const closers = open.map(({ closer }) => closer).reverse();
  return text.slice(0, innermost.end).replace(/,\s*$/, "") + closers.join("");
}

/** Calls `visit` for each letter, with whether it stands within a text. Returns whether the last text is still open. */
function read(text: string, visit: (letter: string, index: number, isInText: boolean) => void) {
  let isInText = false;
  let isEscaped = false;
  for (let index = 0; index < text.length; index++) {
    const letter = text.charAt(index);
    visit(letter, index, isInText);
    if (letter === '"' && !isEscaped) isInText = !isInText;
    isEscaped = isInText && letter === "\\" && !isEscaped;
  }
  return isInText;
}

/** A copy of an answer whose lists have each item once. Models like to repeat themselves. */
export function dedupeResultArrays(value: unknown) {
  if (!value || typeof value !== "object" || Array.isArray(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, field]) => [
      name,
      Array.isArray(field) ? dedupeArray(field) : (field as unknown),
    ]),
  );
}

export function dedupeArray(items: readonly unknown[]) {
  const seen = new Set([""]);
  return items.filter((item) => {
    const identity = itemIdentity(item);
    return !seen.has(identity) && seen.add(identity);
  });
}

/** What an item says, to compare it: two items with the same identity say the same. */
export function itemIdentity(item: unknown): string {
  if (item === null || item === undefined) return "";
  if (typeof item !== "object")
    return String(item as string | number | boolean)
      .trim()
      .toLowerCase();
  const { title, description, decision, discussion, label } = item as Record<string, unknown>;
  const name = title ?? description ?? decision ?? discussion ?? label;
  return typeof name === "string" ? name.trim().toLowerCase() : JSON.stringify(item);
}
