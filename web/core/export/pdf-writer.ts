import pdfMake from "pdfmake/build/pdfmake";
import ownFont from "pdfmake/build/vfs_fonts";
import type { Content, TDocumentDefinitions } from "pdfmake/interfaces";
import { LineSetter } from "./pdf-lines.ts";
import { type PdfLine, transcriptPdfContent } from "./transcript-pdf.ts";
import { applyScriptFonts, loadNeededScriptFonts, replaceUnrenderableWords } from "./pdf-scripts.ts";

/** What stands on the pages: plain data, as it crosses into a worker. */
export interface PdfDocument extends Omit<TDocumentDefinitions, "content"> {
  content: Content[];
  /** Stands below it. Thousands of lines are laid out here: the page goes on meanwhile. */
  transcript?: PdfLine[];
  pageMargins: [number, number, number, number];
  /** Each page says which of how many it is, in the style "footerText". */
  isNumbered?: boolean;
}
export interface WrittenPdf {
  pdf: Blob;
  /** Words that no font could draw. */
  replacedWords: number;
  /** Text in some scripts may be missing. */
  scriptTextDropped: boolean;
}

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

/** Writes a document as well as can be: without the words that make the writer stumble, if need be without fonts. */
export async function writePdf(document: PdfDocument): Promise<WrittenPdf> {
  const { isNumbered = false, transcript = [], ...frame } = document;
  const content = [...frame.content, ...transcriptPdfContent(transcript)];
  const [left, , right] = frame.pageMargins;
  const scriptTextDropped = !(await loadNeededScriptFonts(content));
  const lines = new LineSetter(frame.styles ?? {});
  const prepared = applyScriptFonts(lines.set(content as object, pageWidth - left - right));
  const write = (content: unknown) => {
    const footer = (page: number, pages: number) => ({
      text: `Page ${String(page)} of ${String(pages)}`,
      style: "footerText",
      margin: [left, 10, right, 0] as [number, number, number, number],
    });
    const own = structuredClone(content) as Content; // the writer leaves its marks in what it gets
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
  return { pdf: await write(content), replacedWords: 0, scriptTextDropped: true };
}
