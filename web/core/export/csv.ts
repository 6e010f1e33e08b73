/**
 * A text as a cell of a comma-separated file. Spreadsheets run what looks like a formula: it gets a quote in front.
 * Numbers keep their sign, those of telephones too.
 */
export function csvCell(text: string) {
  const isFormula = /^[=@\t\r\n＝＠＋－]/.test(text) || /^[+-](?![\d\s().,-]+$)/.test(text);
  return `"${isFormula ? "'" : ""}${text.replaceAll('"', '""')}"`;
}

/**
 * A file that spreadsheets open, from its rows. Excel reads "José" only after a byte order mark, and parts cells at
 * semicolons where people write 1,5.
 */
export function csvFile(rows: readonly (readonly string[])[], language?: string) {
  const separator = (1.5).toLocaleString(language).includes(".") ? "," : ";";
  const lines = rows.map((cells) => cells.map(csvCell).join(separator));
  return new Blob(["\uFEFF", lines.join("\r\n")], { type: "text/csv;charset=utf-8" });
}
