const pattern = /^[a-zA-Z0-9._%+-]+@[a-zA-Z0-9.-]+\.[a-zA-Z]{2,}$/;

export const validateParticipantEmail = (address: string) => pattern.test(address);

/** What was typed, however it is parted. */
export const typedAddresses = (text: string) => text.split(/[\s,;]+/).filter(Boolean);

/** The cells of a file, without the head of their column. */
export const addressesOfRows = (rows: string[][]) =>
  rows
    .flat()
    .flatMap((cell) => cell.split(/[,;\t]/))
    .map((cell) => cell.trim())
    .filter((cell) => cell !== "" && cell.toLowerCase() !== "email");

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
    /** Some were left over. */
    isFull: false,
  };
  for (const address of addresses) {
    if (sorted.list.length >= most) {
      sorted.isFull = true;
      break;
    }
    if (own && address.toLowerCase() === own) sorted.hasOwn = true;
    else if (elsewhere.includes(address)) sorted.elsewhere.push(address);
    else if (!validateParticipantEmail(address)) sorted.invalid.push(address);
    else if (sorted.list.includes(address)) sorted.twice.push(address);
    else sorted.list.push(address);
  }
  return sorted;
}
