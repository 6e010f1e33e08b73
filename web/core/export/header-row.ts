import type { Row } from "@cj-tech-master/excelts";

/** The fill of a cell, by a colour such as "FFFFFF00". */
export const fill = (argb: string) => ({ type: "pattern", pattern: "solid", fgColor: { argb } }) as const;

/** Makes cells yellow, with a thin border. */
export function markHeader(row: Row) {
  const line = { style: "thin" } as const;
  row.eachCell((cell) => {
    cell.fill = { type: "pattern", pattern: "solid", fgColor: { argb: "FFFFFF00" }, bgColor: { argb: "FFFFFF00" } };
    cell.border = { top: line, left: line, bottom: line, right: line };
  });
}
