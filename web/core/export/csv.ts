/**
 * A text as a cell of a comma-separated file. Spreadsheets run what looks like a formula: it gets a quote in front.
 * Numbers keep their sign, those of telephones too.
 */
export function csvCell(text: string) {
  const isFormula = /^[=@\t\r]/.test(text) || /^[+-](?![\d\s().,-]+$)/.test(text);
  return `"${isFormula ? "'" : ""}${text.replaceAll('"', '""')}"`;
}

/** A file that spreadsheets open, from its rows. */
export const csvFile = (rows: readonly (readonly string[])[]) =>
  new Blob([rows.map((cells) => cells.map(csvCell).join(",")).join("\r\n")], { type: "text/csv;charset=utf-8" });
