/*
 * Writes each document it is sent and posts back the PDF, or the failure as text.
 */
import type { PdfDocument } from "./pdf-document.ts";
import { writePdf } from "./pdf-writer.ts";

addEventListener("message", ({ data }: MessageEvent<PdfDocument>) => {
  writePdf(data).then(postMessage, (error: unknown) => postMessage({ failure: String(error) }));
});
