import type { Content, TDocumentDefinitions } from "pdfmake/interfaces";

export interface PdfLine {
  peerName: string;
  time: number;
  message: string;
  /** The name of its group, which shows above the first of several lines with the same one. */
  group?: string;
}

/** A document as plain data, as it is sent to a worker. */
export interface PdfDocument extends Omit<TDocumentDefinitions, "content"> {
  content: Content[];
  /** Lines below the content, which the worker lays out, as there may be thousands. */
  transcript?: PdfLine[];
  /** The zone in which the lines have their times. */
  timeZone?: string;
  pageMargins: [number, number, number, number];
  /** Whether pages have numbers, in the style "footerText". */
  isNumbered?: boolean;
}
export interface WrittenPdf {
  pdf: Blob;
  /** The number of words that no font could draw. */
  replacedWords: number;
  /** Whether text in some scripts may be missing. */
  scriptTextDropped: boolean;
}
