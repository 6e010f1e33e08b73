import { isAddress } from "../../../protocol/email-address.ts";
import { guestName } from "../../../protocol/rest/registration-calls.ts";
import { placedRowsOf, separatorOf } from "../../core/text-file.ts";

/** Somebody in a list that a host brings. */
export interface ImportRow {
  name: string;
  email: string;
  /** Why they can't be imported. */
  problem: string | null;
  /** The row's line in the text, and the line it had at first. */
  line: number;
  id: number;
}

/** What is wrong with an address, in few words. */
function addressProblem(email: string) {
  if (isAddress(email)) return null;
  if (!email) return "No address";
  if (!email.includes("@")) return "No @";
  return /\s/.test(email) ? "Has a space" : "Not an address";
}

const inOneLine = (text: string) => text.trim().replace(/\s+/g, " ");

function rowWith(name: string, address: string, line: number): ImportRow {
  const email = inOneLine(address);
  return { name: inOneLine(name) || guestName, email, line, id: line, problem: addressProblem(email) };
}

/** The columns that hold name and address, by their heads, or null if the row isn't a head. */
function columnsOf(cells: readonly string[]) {
  const emailAt = cells.findIndex((cell) => /e-?mail/i.test(cell));
  if (emailAt < 0 || cells.some(isAddress)) return null;
  const placesOf = (wanted: RegExp) => cells.flatMap((cell, index) => (wanted.test(cell) ? index : []));
  const whole = placesOf(/^((full|your|complete|attendee) )?name$/i).slice(0, 1);
  const parts = [...placesOf(/first|given/i), ...placesOf(/last|family|surname/i)];
  const namesAt = [whole, parts, [emailAt ? 0 : 1]].find(({ length }) => length) ?? [];
  return { emailAt, namesAt, count: cells.length };
}

/** Reads lines of name and address as spreadsheets save them. What doesn't fit stays in sight, to be mended. */
export function parseImportText(text: string): ImportRow[] {
  const separator = separatorOf(text);
  const rows = placedRowsOf(text, separator);
  const columns = columnsOf(rows[0]?.cells ?? []);
  if (columns) rows.shift();
  return rows.map(({ cells, line }) => {
    const [first = "", ...others] = cells;
    if (!others.length && isAddress(first)) return rowWith("", first, line);
    if (!columns || cells.length > columns.count) return rowWith(first, others.join(`${separator} `), line);
    const name = columns.namesAt.map((index) => cells[index] ?? "").join(" ");
    return rowWith(name, cells[columns.emailAt] ?? "", line);
  });
}

/** Marks the rows of people who have a place already or stand further up. */
export function judgedRows(rows: readonly ImportRow[], known: ReadonlySet<string>): ImportRow[] {
  const above = new Set<string>();
  return rows.map((row) => {
    const address = row.email.trim().toLowerCase();
    const isTwice = above.has(address);
    above.add(address);
    const reason = known.has(address) ? "Registered already" : isTwice ? "Twice in the list" : null;
    return { ...row, problem: addressProblem(address) ?? reason };
  });
}

const cellOf = (text: string) => (/[",;\t]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);

/** The text after a row was mended, without a head and empty lines. */
export const textOfRows = (rows: readonly ImportRow[]) =>
  rows.map(({ name, email }) => (name === guestName ? email : `${cellOf(name)}, ${email}`)).join("\n");
