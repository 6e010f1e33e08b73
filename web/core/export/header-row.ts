import type { Row } from "@cj-tech-master/excelts";

/** Makes cells yellow, with a thin border. */
export function markHeader(row: Row) {
  const line = { style: "thin" } as const;
  row.eachCell((cell) => {
    cell.fill = { type: "pattern", pattern: "solid", fgColor: { argb: "FFFFFF00" }, bgColor: { argb: "FFFFFF00" } };
    cell.border = { top: line, left: line, bottom: line, right: line };
  });
}
