/**
 * A text as a cell of a comma-separated file. Spreadsheets run what looks like a formula: it gets a quote in front.
 * Numbers keep their sign, those of telephones too.
 */
export function csvCell(text: string) {
  const isFormula = /^[=@\t\r]/.test(text) || /^[+-](?![\d\s().,-]+$)/.test(text);
  return `"${isFormula ? "'" : ""}${text.replaceAll('"', '""')}"`;
}
