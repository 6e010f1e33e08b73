/*
 * Holds the look that the PDFs share: colours, page frame with named styles, and the block at the
 * top of the first page. The block is built as plain pdfmake nodes that refer to the styles by
 * name, so it needs a document that spreads the page frame. Details become a table of three
 * columns, and a line closes the block.
 */
import type { Content, TableCell } from "pdfmake/interfaces";
import type { PdfDocument } from "./pdf-document.ts";
import { pdfIconSvg } from "./pdf-icons.ts";

export const colours = {
  primary: "#1F2A44",
  accent: "#5B3FE4",
  muted: "#8A8A8A",
  body: "#333333",
  group: "#5B3FE4",
  rule: "#D9DCE3",
  entryRule: "#EFEFEF",
  risk: { high: "#C62828", medium: "#B26A00", low: "#1E7E34" },
};

/** The width between the margins of an A4 page. */
const contentWidth = 515;

/** What all our PDFs have in common. */
export const pageFrame = {
  pageSize: "A4",
  pageMargins: [40, 40, 40, 60],
  isNumbered: true,
  defaultStyle: { fontSize: 10, color: colours.body },
  styles: {
    docTitle: { fontSize: 17, bold: true, color: colours.primary },
    docDateLabel: { fontSize: 7.5, bold: true, color: colours.muted, characterSpacing: 0.6, margin: [0, 0, 0, 2] },
    docDate: { fontSize: 10.5, bold: true, color: colours.primary },
    docDetailValue: { fontSize: 9.5, color: colours.body },
    footerText: { fontSize: 8, color: colours.muted, alignment: "center" },
    speakerName: { fontSize: 11, bold: true, color: colours.primary },
    timestamp: { fontSize: 8, color: colours.muted, alignment: "right" },
    messageText: { fontSize: 10, color: colours.body },
    sectionHeading: { fontSize: 13, bold: true },
    subHeading: { fontSize: 11, bold: true, margin: [0, 8, 0, 4] },
    bodyText: { fontSize: 10, margin: [0, 0, 0, 6] },
    tableHeader: { fontSize: 9, bold: true, color: colours.primary },
    badgeText: { fontSize: 8, bold: true },
    overviewLabel: { fontSize: 8.5, bold: true, color: colours.primary, characterSpacing: 0.3 },
    overviewValue: { fontSize: 10, color: colours.primary, margin: [0, 2, 0, 0] },
    disclaimerText: { fontSize: 8.5, italics: true, color: colours.muted, alignment: "center" },
  },
} satisfies Omit<PdfDocument, "content">;

/**
 * The line has a fixed length, so it fits only straight on the page, not in a column or a table
 * cell. The margin runs left, top, right, bottom.
 */
export const rule = (lineWidth: number, lineColor: string, margin: [number, number, number, number]): Content => ({
  canvas: [{ type: "line", x1: 0, y1: 0, x2: contentWidth, y2: 0, lineWidth, lineColor }],
  margin,
});

export interface PdfDetailItem {
  label: string;
  value: string;
  /** Whether it has a row of its own. */
  wide?: boolean;
}

/** Title and date beside the logo, with further details of the document below. */
export const headerBlock = (title: string, date: string, details: PdfDetailItem[], logo: string | null): Content[] => [
  {
    columns: [
      logo ? { svg: logo, width: 36, height: 36 } : { text: "", width: 36 },
      { text: title, style: "docTitle", width: "*", margin: [10, 8, 10, 0] },
      { ...pdfIconSvg("calendar", colours.accent, 22), margin: [0, 8, 0, 0] },
      {
        stack: [
          { text: "DATE", style: "docDateLabel" },
          { text: date, style: "docDate" },
        ],
        width: 126,
        margin: [6, 6, 0, 0],
      },
    ],
  },
  ...(details.length ? [detailsGrid(details)] : []),
  rule(1, colours.rule, [0, 10, 0, 12]),
];

/**
 * Must match the number of widths in the table below, as each row needs a cell for each column.
 */
const perRow = 3;

/**
 * Fills rows from left to right. With two short details, a wide one and a short one, it makes
 * three rows: two cells and a blank, the wide cell alone, then one cell and two blanks.
 */
function detailsGrid(details: PdfDetailItem[]): Content {
  const rows: TableCell[][] = [];
  // Cells still open in the last row; zero makes the next detail start a new one.
  let free = 0;
  for (const { label, value, wide } of details) {
    const cell = {
      stack: [
        { text: label.toUpperCase(), style: "docDateLabel" },
        { text: value, style: "docDetailValue" },
      ],
      ...(wide && { colSpan: perRow }),
    };
    if (wide || !free) {
      // The row starts full of blanks, since pdfmake needs a cell in each place, also in those
      // that a colSpan covers.
      rows.push(Array.from({ length: perRow }, () => ({ text: "" })));
      free = perRow;
    }
    // Replaces the first open blank: with two free the index is 3 - 2 = 1, the middle cell.
    rows.at(-1)?.splice(perRow - free, 1, cell);
    // A wide cell closes its row, so that nothing lands in the places it covers.
    free = wide ? 0 : free - 1;
  }
  return { table: { widths: ["*", "*", "*"], body: rows }, layout: "grid", margin: [0, 10, 0, 0] };
}
