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

/** The rows of a list from a spreadsheet, with commas, semicolons or tabs between cells. Empty rows are left out. */
export function rowsOf(text: string, separator = separatorOf(text)) {
  const rows: string[][] = [];
  let row: string[] = [];
  let cell = "";
  let isQuoted = false;
  const endCell = () => {
    row.push(cell.trim());
    cell = "";
  };
  const endRow = () => {
    endCell();
    if (row.some(Boolean)) rows.push(row);
    row = [];
  };
  for (let at = 0; at < text.length; at++) {
    const sign = text.charAt(at);
    if (isQuoted && sign === '"' && text[at + 1] === '"') cell += text.charAt(++at);
    else if (sign === '"' && (isQuoted || !cell.trim())) isQuoted = !isQuoted;
    else if (isQuoted) cell += sign;
    else if (sign === separator) endCell();
    else if (sign === "\n" || sign === "\r") endRow();
    else cell += sign;
  }
  endRow();
  return rows;
}

/** The separator: the one that is most often in the first line, outside quotes. */
export function separatorOf(text: string) {
  const [line = ""] = text.trimStart().split(/[\r\n]/, 1);
  const bare = line.replace(/"[^"]*"/g, "");
  const timesOf = (sign: string) => bare.split(sign).length;
  return [",", ";", "\t"].reduce((best, sign) => (timesOf(sign) > timesOf(best) ? sign : best));
}
