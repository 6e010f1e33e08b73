import { addressesIn, isAddress } from "../../../../protocol/email-address.ts";

/** The cells of a file, without the head of their column. */
export const addressesOfRows = (rows: string[][]) =>
  rows.flat().flatMap((cell) => (/^e-?mail$/i.test(cell) ? [] : addressesIn(cell)));

interface Rules {
  most: number;
  /** The host's own address needs no invitation. */
  own?: string;
  /** Nobody is invited twice. */
  elsewhere?: readonly string[];
}

/** What becomes of addresses that are to join a list. */
export function sortAddresses(addresses: readonly string[], list: readonly string[], rules: Rules) {
  const { most, own = "", elsewhere = [] } = rules;
  const sorted = {
    list: [...list],
    invalid: [] as string[],
    twice: [] as string[],
    elsewhere: [] as string[],
    hasOwn: false,
    /** For these there was no place. */
    left: [] as string[],
  };
  for (const address of addresses) {
    if (own && address.toLowerCase() === own) sorted.hasOwn = true;
    else if (elsewhere.includes(address)) sorted.elsewhere.push(address);
    else if (!isAddress(address)) sorted.invalid.push(address);
    else if (sorted.list.includes(address)) sorted.twice.push(address);
    else if (sorted.list.length >= most) sorted.left.push(address);
    else sorted.list.push(address);
  }
  return sorted;
}
