import type { PdfDocument, WrittenPdf } from "./pdf-document.ts";

type Answer = WrittenPdf | { failure: string };

/** Makes a PDF in a worker, so that the page goes on. The writer and the fonts load each time, as they are large. */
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
