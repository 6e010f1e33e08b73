import type { Content, TDocumentDefinitions } from "pdfmake/interfaces";

export interface PdfLine {
  peerName: string;
  time: number;
  message: string;
  /** A line of another group than the one before stands below its name. */
  group?: string;
}

/** What stands on the pages: plain data, as it crosses into a worker. */
export interface PdfDocument extends Omit<TDocumentDefinitions, "content"> {
  content: Content[];
  /** Stands below it. Thousands of lines are laid out here: the page goes on meanwhile. */
  transcript?: PdfLine[];
  /** By the clocks of this zone. */
  timeZone?: string;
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
