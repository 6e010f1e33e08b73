/*
 * Turns content or the lines of a transcript into a finished PDF, then downloads it or hands it to
 * the caller. Both kinds of request go through one method, which puts the shared header and page
 * frame around the content and has the file made from that. The logo is the only state kept
 * between documents.
 */
import { Service } from "@angular/core";
import type { Content } from "pdfmake/interfaces";
import { chosenZone } from "../dates/zone.ts";
import { download } from "./download.ts";
import { makePdf } from "./pdf.ts";
import { headerBlock, pageFrame, type PdfDetailItem } from "./pdf-page.ts";
import type { PdfLine, WrittenPdf } from "./pdf-document.ts";

export type Deliver = (pdf: Blob, fileName: string) => Promise<void>;
interface PdfRequest {
  meetingTitle: string;
  meetingDateText: string;
  /** Ends in ".pdf". */
  fileName: string;
  details?: PdfDetailItem[];
  /** What to do with the document. By default it is downloaded. */
  deliver?: Deliver | undefined;
}
export interface TranscriptPdfRequest extends PdfRequest {
  ccData: readonly PdfLine[];
  cleanHtml: (message: string) => string;
}
export type PdfExportResult = Omit<WrittenPdf, "pdf">;

/** Thrown when no PDF could be made. */
export class PdfExportError extends Error {
  override readonly name = "PdfExportError";
  constructor(cause: unknown) {
    super("The PDF could not be made.", { cause });
  }
}

/** Makes PDFs that look alike, of transcripts or anything else with text and pictures. */
@Service()
export class PdfExportService {
  #logo: string | null = null;

  /**
   * Cleans each message before the lines go on as plain data, since a function such as cleanHtml
   * can't be sent to a worker.
   */
  exportTranscript({ ccData, cleanHtml, ...request }: TranscriptPdfRequest) {
    const transcript = ccData.map(({ peerName, time, message, group = "" }) => ({
      peerName,
      time,
      group,
      message: cleanHtml(message),
    }));
    return this.buildAndDownload([], request, transcript);
  }

  /** Rejects with a `PdfExportError`. */
  async buildAndDownload(
    content: Content[],
    request: PdfRequest,
    transcript: PdfLine[] = [],
  ): Promise<PdfExportResult> {
    const { meetingTitle: title, meetingDateText, fileName, details = [], deliver } = request;
    try {
      const header = headerBlock(title, meetingDateText, details, await this.#logoMarkup());
      const { pdf, ...result } = await makePdf({
        ...pageFrame,
        info: { title },
        content: [...header, ...content],
        transcript,
        timeZone: chosenZone(),
      });
      // This is awaited inside the try, so a failed delivery also rejects with a PdfExportError,
      // though the PDF itself was made.
      if (deliver) await deliver(pdf, fileName);
      else download(pdf, fileName);
      return result;
    } catch (error) {
      console.error("PDF export failed completely:", error);
      throw new PdfExportError(error);
    }
  }

  async #logoMarkup() {
    // A failed fetch leaves null, so the document gets an empty space for the logo and the next
    // one asks again.
    this.#logo ??= await fetch("/assets/vimo.svg")
      .then((answer) => (answer.ok ? answer.text() : null))
      .catch(() => null);
    return this.#logo;
  }
}
