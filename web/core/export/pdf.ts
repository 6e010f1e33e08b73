import type { TDocumentDefinitions } from "pdfmake/interfaces";

type Answer = { pdf: Blob } | { failure: string };

/** Makes a PDF beside the page, which goes on meanwhile. The writer is large and loads with the first one. */
export async function makePdf(content: TDocumentDefinitions) {
  const worker = new Worker(new URL("./pdf.worker", import.meta.url), { type: "module" });
  try {
    return await new Promise<Blob>((made, failed) => {
      worker.onmessage = ({ data }: MessageEvent<Answer>) =>
        "pdf" in data ? made(data.pdf) : failed(new Error(data.failure));
      worker.onerror = () => failed(new Error("The PDF writer could not be loaded"));
      worker.postMessage(content);
    });
  } finally {
    worker.terminate();
  }
}
