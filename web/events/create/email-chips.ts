export interface EmailChip {
  /** The address as entered. */
  value: string;
  /** It is well-formed. */
  bool: boolean;
}

/** An invitation address: dotted local part, then a domain name or an IPv4 address in square brackets. */
export const addressPattern =
  /^(([^<>()[\]\\.,;:\s@"]+(\.[^<>()[\]\\.,;:\s@"]+)*)|(".+"))@((\[[0-9]{1,3}\.[0-9]{1,3}\.[0-9]{1,3}\.[0-9]{1,3}\])|(([a-zA-Z\-0-9]+\.)+[a-zA-Z]{2,}))$/;

const chipOf = (value: string): EmailChip => ({ value, bool: addressPattern.test(value) });

/** The chips that a typed text adds to a list: one address, or several such as "Ann <ann@x.io>, bob@x.io". */
export function typedChips(text: string, list: readonly EmailChip[]) {
  const entry = text.replace(/[\s'"`]/g, "");
  if (!/[;,<]/.test(entry)) return entry && !list.some(({ value }) => value === entry) ? [chipOf(entry)] : [];
  const addresses = entry.split(/[;,>]+/).map((piece) => piece.slice(piece.indexOf("<") + 1));
  return [...new Set(addresses)].filter((address) => address !== "").map(chipOf);
}

/** The addresses in a pasted text. */
export const pastedAddresses = (text: string) =>
  text.split(/[\s,;]+/).flatMap((piece) => /[a-zA-Z0-9._%+-]+@[a-zA-Z0-9.-]+\.[a-zA-Z]{2,}/.exec(piece)?.[0] ?? []);

/** How a record holds a list: each address once, followed by a comma. */
export const listText = (chips: readonly EmailChip[]) =>
  [...new Set(chips.map(({ value }) => value))].map((address) => `${address},`).join("");

/** The chips of a stored list. What was stored counts as well-formed. */
export const storedChips = (list: string | null | undefined): EmailChip[] =>
  (list ?? "").split(",").flatMap((value) => (value ? { value, bool: true } : []));
