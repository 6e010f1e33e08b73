/** A text as polls store it: with single spaces, none at the ends, and a capital first. */
export function tidy(text: string) {
  const [first = "", ...rest] = text.replace(/ {2,}/g, " ").trim();
  return first.toUpperCase() + rest.join("");
}

export const tidied = <Texts extends Record<string, string>>(texts: Texts) =>
  Object.fromEntries(Object.entries(texts).map(([name, text]) => [name, tidy(text)])) as Texts;
