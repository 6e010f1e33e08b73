/*
 * Writes a document as a PDF blob with pdfmake, in up to three attempts. The content and the
 * transcript become one list, which gets its script fonts and its lines before the first attempt.
 * If the layout fails, the second replaces words that can't be drawn, and the third falls back to
 * the content as it was before that preparation.
 */
import pdfMake from "pdfmake/build/pdfmake";
import ownFont from "pdfmake/build/vfs_fonts";
import type { Content } from "pdfmake/interfaces";
import type { PdfDocument, WrittenPdf } from "./pdf-document.ts";
import { LineSetter } from "./pdf-lines.ts";
import { transcriptPdfContent } from "./transcript-pdf.ts";
import { applyScriptFonts, loadNeededScriptFonts, replaceUnrenderableWords } from "./pdf-scripts.ts";

const pageWidth = 595;

pdfMake.addVirtualFileSystem(ownFont);
pdfMake.addTableLayouts({
  grid: {
    hLineWidth: () => 0,
    vLineWidth: () => 0,
    paddingLeft: () => 0,
    paddingRight: () => 12,
    paddingTop: () => 3,
    paddingBottom: () => 3,
  },
  rows: {
    hLineWidth: (line, { table }) => (line === 0 || line === table.body.length ? 0 : 0.5),
    hLineColor: () => "#E2E2E2",
    vLineWidth: () => 0,
    paddingLeft: () => 8,
    paddingRight: () => 8,
    paddingTop: () => 6,
    paddingBottom: () => 6,
  },
});

/** Writes a document as well as possible: without words that can't be drawn or, if need be, without fonts. */
export async function writePdf(document: PdfDocument): Promise<WrittenPdf> {
  const { isNumbered = false, transcript = [], timeZone, ...frame } = document;
  const content = [...frame.content, ...transcriptPdfContent(transcript, timeZone)];
  const [left, , right] = frame.pageMargins;
  const scriptTextDropped = !(await loadNeededScriptFonts(content));
  const lines = new LineSetter(frame.styles ?? {});
  // Side margins of 40 each would leave 595 - 40 - 40 = 515 for a line.
  const prepared = applyScriptFonts(lines.set(content as object, pageWidth - left - right));
  const write = (content: unknown) => {
    const footer = (page: number, pages: number) => ({
      text: `Page ${String(page)} of ${String(pages)}`,
      style: "footerText",
      margin: [left, 10, right, 0] as [number, number, number, number],
    });
    // `prepared` must stay as it is, since the second attempt starts from it.
    const own = structuredClone(content) as Content; // the writer changes what it is given
    return pdfMake.createPdf({ ...frame, content: own, ...(isNumbered && { footer }) }).getBlob();
  };
  try {
    return { pdf: await write(prepared), replacedWords: 0, scriptTextDropped };
  } catch (error) {
    console.error("PDF layout failed, isolating the offending text:", error);
  }
  try {
    const { content, replacedWords } = await replaceUnrenderableWords(prepared);
    return { pdf: await write(content), replacedWords, scriptTextDropped };
  } catch (error) {
    console.error("PDF layout failed, leaving the fonts of scripts out:", error);
  }
  // This is the outer `content`, not the one with replaced words. A failure here is caught no more
  // and rejects the promise.
  return { pdf: await write(content), replacedWords: 0, scriptTextDropped: true };
}
