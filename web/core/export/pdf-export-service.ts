import { Service } from "@angular/core";
import type { Content } from "pdfmake/interfaces";
import { formatInstant } from "../dates/format.ts";
import { download } from "./download.ts";
import { makePdf } from "./pdf.ts";
import { colours, headerBlock, pageFrame, type PdfDetailItem, rule } from "./pdf-page.ts";
import type { WrittenPdf } from "./pdf-writer.ts";

export type Deliver = (pdf: Blob, fileName: string) => Promise<void>;
interface PdfRequest {
  meetingTitle: string;
  meetingDateText: string;
  /** Ends in ".pdf". */
  fileName: string;
  details?: PdfDetailItem[];
  /** What to do with the document: it is offered as a download when nothing else is said. */
  deliver?: Deliver | undefined;
}
export interface TranscriptPdfRequest extends PdfRequest {
  /** In order. A line of another group than the one before stands below its name. */
  ccData: readonly { peerName: string; time: number; message: string; group?: string }[];
  cleanHtml: (message: string) => string;
}
export type PdfExportResult = Omit<WrittenPdf, "pdf">;

/** No PDF could be made. */
export class PdfExportError extends Error {
  override readonly name = "PdfExportError";
  constructor(cause: unknown) {
    super("The PDF could not be made.", { cause });
  }
}

/** Transcripts, and whatever else has text and pictures, as PDFs that look alike. */
@Service()
export class PdfExportService {
  #logo: Promise<string | null> | null = null;

  exportTranscript({ ccData, cleanHtml, ...request }: TranscriptPdfRequest) {
    let group: string | undefined;
    const content = ccData.flatMap((entry): Content[] => {
      const isNews = !!entry.group && entry.group !== group;
      if (isNews) group = entry.group;
      return [
        ...(isNews ? [groupHeading(entry.group ?? "")] : []),
        {
          stack: [
            {
              columns: [
                { text: entry.peerName || "Unknown", style: "speakerName", width: "*" },
                { text: formatInstant(entry.time, "hh:mm:ss a"), style: "timestamp", width: 80 },
              ],
            },
            { text: cleanHtml(entry.message), style: "messageText", margin: [0, 3, 0, 6] },
            rule(0.5, colours.entryRule, [0, 0, 0, 10]),
          ],
        },
      ];
    });
    return this.buildAndDownload(content, request);
  }

  /** Rejects with a `PdfExportError`. */
  async buildAndDownload(content: Content[], request: PdfRequest): Promise<PdfExportResult> {
    const { meetingTitle: title, meetingDateText, fileName, details = [], deliver } = request;
    try {
      const header = headerBlock(title, meetingDateText, details, await this.#logoMarkup());
      const { pdf, ...result } = await makePdf({ ...pageFrame, info: { title }, content: [...header, ...content] });
      if (deliver) await deliver(pdf, fileName);
      else download(pdf, fileName);
      return result;
    } catch (error) {
      console.error("PDF export failed completely:", error);
      throw new PdfExportError(error);
    }
  }

  #logoMarkup() {
    this.#logo ??= fetch("/assets/vimo.svg")
      .then((answer) => (answer.ok ? answer.text() : null))
      .catch(() => null);
    return this.#logo;
  }
}

const groupHeading = (text: string): Content => ({
  text,
  bold: true,
  fontSize: 13,
  color: colours.group,
  margin: [0, 10, 0, 8],
});
