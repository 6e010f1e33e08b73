import { addressesIn, isAddress } from "../../../protocol/email-address.ts";

export interface EmailChip {
  /** The address as it was typed. */
  value: string;
  /** Whether it is well-formed. */
  bool: boolean;
}

const chipOf = (value: string): EmailChip => ({ value, bool: isAddress(value) });

/** The chips for a typed text: one address, or several such as "Ann <ann@x.io>, bob@x.io". */
export const typedChips = (text: string, list: readonly EmailChip[]) =>
  [...new Set(addressesIn(text))].filter((entry) => !list.some(({ value }) => value === entry)).map(chipOf);

/** A list as it is stored: each address once, followed by a comma. */
export const listText = (chips: readonly EmailChip[]) =>
  [...new Set(chips.map(({ value }) => value))].map((address) => `${address},`).join("");

/** The chips of a stored list, all well-formed. */
export const storedChips = (list: string | null | undefined): EmailChip[] =>
  (list ?? "").split(",").flatMap((value) => (value ? { value, bool: true } : []));
