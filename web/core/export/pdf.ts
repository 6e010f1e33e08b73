import type { PdfDocument, WrittenPdf } from "./pdf-document.ts";

type Answer = WrittenPdf | { failure: string };

/**
 * Makes a PDF beside the page, which goes on meanwhile. The writer is large and loads with each document, as do the fonts
 * of the scripts that stand in it.
 */
export async function makePdf(document: PdfDocument) {
  const worker = new Worker(new URL("./pdf.worker", import.meta.url), { type: "module" });
  try {
    return await new Promise<WrittenPdf>((made, failed) => {
      worker.onmessage = ({ data }: MessageEvent<Answer>) =>
        "pdf" in data ? made(data) : failed(new Error(data.failure));
      worker.onerror = () => failed(new Error("The PDF writer could not be loaded"));
      worker.postMessage(document);
    });
  } finally {
    worker.terminate();
  }
}
