import { addressesIn, isAddress } from "../../../../protocol/email-address.ts";

/** The addresses in a file's cells, without the column's title. */
export const addressesOfRows = (rows: string[][]) =>
  rows.flat().flatMap((cell) => (/^e-?mail$/i.test(cell) ? [] : addressesIn(cell)));

interface Rules {
  most: number;
  /** The host's own address, which needs no invitation. */
  own?: string;
  /** Addresses of the other list, as nobody is invited twice. */
  elsewhere?: readonly string[];
}

/** Sorts new addresses for a list by what becomes of each. */
export function sortAddresses(addresses: readonly string[], list: readonly string[], rules: Rules) {
  const { most, own = "", elsewhere = [] } = rules;
  const sorted = {
    list: [...list],
    invalid: [] as string[],
    twice: [] as string[],
    elsewhere: [] as string[],
    hasOwn: false,
    /** Addresses for which there is no room. */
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
