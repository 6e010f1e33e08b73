import { addressesIn, isAddress } from "../../../protocol/email-address.ts";

export interface EmailChip {
  /** The address as entered. */
  value: string;
  /** It is well-formed. */
  bool: boolean;
}

const chipOf = (value: string): EmailChip => ({ value, bool: isAddress(value) });

/** The chips that a typed text adds to a list: one address, or several such as "Ann <ann@x.io>, bob@x.io". */
export const typedChips = (text: string, list: readonly EmailChip[]) =>
  [...new Set(addressesIn(text))].filter((entry) => !list.some(({ value }) => value === entry)).map(chipOf);

/** How a record holds a list: each address once, followed by a comma. */
export const listText = (chips: readonly EmailChip[]) =>
  [...new Set(chips.map(({ value }) => value))].map((address) => `${address},`).join("");

/** The chips of a stored list. What was stored counts as well-formed. */
export const storedChips = (list: string | null | undefined): EmailChip[] =>
  (list ?? "").split(",").flatMap((value) => (value ? { value, bool: true } : []));
