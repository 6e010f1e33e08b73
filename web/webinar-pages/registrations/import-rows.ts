import { rowsOf, separatorOf } from "../../core/text-file.ts";
import { validateParticipantEmail } from "../../events/create/webinar/address-lists.ts";

/** Somebody in a list that a host brings. */
export interface ImportRow {
  name: string;
  email: string;
  valid: boolean;
  /** Its line in the text, and the one that it had at first. */
  line: number;
  id: number;
}

export const guestName = "Guest Attendee";

const rowWith = (name: string, email: string, line: number): ImportRow => ({
  ...{ name: name.trim() || guestName, email: email.trim(), line, id: line },
  valid: validateParticipantEmail(email.trim()),
});

/** One row a line, as spreadsheets save them: name and address. What doesn't fit stays in sight, to be mended. */
export function parseImportText(text: string): ImportRow[] {
  const separator = separatorOf(text);
  const lines = text.split(/\r\n|\n|\r/);
  const rows = lines.flatMap((line, place) => {
    const [cells] = rowsOf(line, separator);
    return cells ? [{ cells, line: place }] : [];
  });
  const [head] = rows;
  if (head && /email/i.test(head.cells.join()) && !head.cells.some(validateParticipantEmail)) rows.shift();
  return rows.map(({ cells: [first = "", ...others], line }) =>
    others.length || !validateParticipantEmail(first)
      ? rowWith(first, others.join(`${separator} `), line)
      : rowWith("", first, line),
  );
}

const cellOf = (text: string) => (/[",;\t]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);

/** The text anew after a row was mended: no head, no empty lines. */
export const textOfRows = (rows: readonly ImportRow[]) =>
  rows.map(({ name, email }) => (name === guestName ? email : `${cellOf(name)}, ${email}`)).join("\n");
