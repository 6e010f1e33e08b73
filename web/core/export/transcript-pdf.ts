/*
 * Turns the lines of a transcript into pdfmake content: a row with speaker and time, the message
 * below it, and a rule. A heading precedes a line whose group differs from the last one shown.
 */
import type { Content } from "pdfmake/interfaces";
import { formatInstant } from "../dates/format.ts";
import type { PdfLine } from "./pdf-document.ts";
import { colours, rule } from "./pdf-page.ts";

/** Lines with who said what, and when. */
export function transcriptPdfContent(lines: readonly PdfLine[], timeZone?: string) {
  let shown: string | undefined;
  return lines.flatMap(({ peerName, time, message, group }): Content[] => {
    // Groups A, A, B, A give the headings A, B, A. A line without a group leaves `shown` alone, so
    // A, none, A gives one.
    const isNews = !!group && group !== shown;
    if (isNews) shown = group;
    return [
      ...(isNews ? [{ text: group, bold: true, fontSize: 13, color: colours.group, margin: groupMargin }] : []),
      {
        stack: [
          {
            columns: [
              { text: peerName || "Unknown", style: "speakerName", width: "*" },
              { text: formatInstant(time, "hh:mm:ss a", timeZone), style: "timestamp", width: 80 },
            ],
          },
          { text: message, style: "messageText", margin: [0, 3, 0, 6] },
          rule(0.5, colours.entryRule, [0, 0, 0, 10]),
        ],
      },
    ];
  });
}

const groupMargin: [number, number, number, number] = [0, 10, 0, 8];
