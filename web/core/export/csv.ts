/**
 * A text as a cell of a comma-separated file. One that looks like a formula gets a quote in front, or spreadsheets
 * would run it. Numbers keep their sign, also those of telephones.
 */
export function csvCell(text: string) {
  const isFormula = /^[=@\t\r\n＝＠＋－]/.test(text) || /^[+-](?![\d\s().,-]+$)/.test(text);
  return `"${isFormula ? "'" : ""}${text.replaceAll('"', '""')}"`;
}

/**
 * A file for spreadsheets, from its rows. Excel reads "José" only after a byte order mark, and expects semicolons
 * between cells where people write 1,5.
 */
export function csvFile(rows: readonly (readonly string[])[], language?: string) {
  const separator = (1.5).toLocaleString(language).includes(".") ? "," : ";";
  const lines = rows.map((cells) => cells.map(csvCell).join(separator));
  return new Blob(["\uFEFF", lines.join("\r\n")], { type: "text/csv;charset=utf-8" });
}
