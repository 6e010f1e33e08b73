/** The text of a file that a person made: UTF-8, UTF-16 as "Unicode text" of Excel, or Windows-1252 from older programs. */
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

/** The rows of a list as spreadsheets write it, with cells parted by commas, semicolons or tabs. Empty rows are left out. */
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

/** The sign that the first line has most of, outside quotes. */
export function separatorOf(text: string) {
  const [line = ""] = text.trimStart().split(/[\r\n]/, 1);
  const bare = line.replace(/"[^"]*"/g, "");
  const timesOf = (sign: string) => bare.split(sign).length;
  return [",", ";", "\t"].reduce((best, sign) => (timesOf(sign) > timesOf(best) ? sign : best));
}
