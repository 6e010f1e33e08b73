/** The text of a file that a person has made: in UTF-8, in UTF-16 as Excel's "Unicode text", or in Windows-1252. */
export async function textOf(file: Blob) {
  const bytes = await file.arrayBuffer();
  const [first, second] = new Uint8Array(bytes);
  if (first === 0xff && second === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder("windows-1252").decode(bytes);
  }
}

interface Row {
  cells: string[];
  /** The line of the text in which it begins. */
  line: number;
}

/** The rows of a list from a spreadsheet, with commas, semicolons or tabs between cells. Empty rows are left out. */
export const rowsOf = (text: string) => placedRowsOf(text, separatorOf(text)).map(({ cells }) => cells);

/** The same with their places in the text. */
export function placedRowsOf(text: string, separator: string) {
  const rows: Row[] = [];
  const source = text.replace(/\r\n?/g, "\n");
  let row: Row = { cells: [], line: 0 };
  let cell = "";
  let line = 0;
  const endCell = () => {
    row.cells.push(cell.trim());
    cell = "";
  };
  const endRow = () => {
    endCell();
    if (row.cells.some(Boolean)) rows.push(row);
    row = { cells: [], line: ++line };
  };
  for (let at = 0; at < source.length; at++) {
    const sign = source.charAt(at);
    const quoted = sign === '"' && !cell.trim() ? quotedAt(source, at, separator) : null;
    if (quoted !== null) {
      cell += quoted.slice(1, -1).replaceAll('""', '"');
      line += quoted.split("\n").length - 1;
      at += quoted.length - 1;
    } else if (sign === separator) endCell();
    else if (sign === "\n") endRow();
    else cell += sign;
  }
  endRow();
  return rows;
}

/** The text in quotes that begins here. Over several lines it has to fill its cell, as a stray quote ends anywhere. */
function quotedAt(source: string, at: number, separator: string) {
  const quotes = /"[^"]*(?:""[^"]*)*"/y;
  quotes.lastIndex = at;
  const [quoted] = quotes.exec(source) ?? [];
  if (!quoted) return null;
  const next = /[^ ]|$/g;
  next.lastIndex = at + quoted.length;
  const [end = ""] = next.exec(source) ?? [];
  return !quoted.includes("\n") || ["", "\n", separator].includes(end) ? quoted : null;
}

/** The separator: the one that is most often in the first line, outside quotes. */
export function separatorOf(text: string) {
  const [line = ""] = text.trimStart().split(/[\r\n]/, 1);
  const bare = line.replace(/"[^"]*"/g, "");
  const timesOf = (sign: string) => bare.split(sign).length;
  return [",", ";", "\t"].reduce((best, sign) => (timesOf(sign) > timesOf(best) ? sign : best));
}
