import { readFile } from "node:fs/promises";
import { parseCsv } from "@cj-tech-master/excelts/csv";
import type { Download } from "@playwright/test";
import { Workbook } from "@cj-tech-master/excelts";

/** All rows of a downloaded spreadsheet's first sheet, as the texts in their cells. */
export async function rowsOf(download: Download) {
  const workbook = new Workbook();
  await workbook.xlsx.readFile(await download.path());
  const rows: string[][] = [];
  workbook.worksheets[0]?.eachRow({ includeEmpty: true }, (row) => {
    const cells: string[] = [];
    row.eachCell({ includeEmpty: true }, (cell) => cells.push(cell.text.trim()));
    rows.push(cells);
  });
  return rows;
}

/** All rows of a downloaded CSV file. */
export const cellsOf = async (download: Download) => parseCsv(await readFile(await download.path(), "utf8"));

/** A file with these rows, as a spreadsheet program saves it. */
export async function sheetOf(name: string, rows: (string | null)[][]) {
  const workbook = new Workbook();
  const sheet = workbook.addWorksheet("Sheet 1");
  for (const row of rows) sheet.addRow(row);
  const buffer = Buffer.from(await workbook.xlsx.writeBuffer());
  return { name, mimeType: "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet", buffer };
}
