import { addressesIn, isAddress } from "../../../protocol/email-address.ts";

/** The addresses in any column of a list that somebody saved or copied, without its head. */
export function addressesInFile(text: string) {
  const found: string[] = [];
  const wrong: { line: number; text: string }[] = [];
  for (const [index, line] of text.split(/\r\n|\n|\r/).entries()) {
    const words = addressesIn(line);
    const addresses = words.filter(isAddress);
    found.push(...addresses);
    const isHead = index === 0 && /e-?mail/i.test(line);
    if (words.length && !addresses.length && !isHead) wrong.push({ line: index + 1, text: line.trim() });
  }
  return { found, wrong };
}
