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
  /** Lines below the content. Thousands of them are laid out in the worker: the page goes on meanwhile. */
  transcript?: PdfLine[];
  /** The zone by whose clocks the lines have their times. */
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
