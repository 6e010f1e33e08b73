import * as pdfMake from "pdfmake/build/pdfmake";
import type { TDocumentDefinitions } from "pdfmake/interfaces";

addEventListener("message", ({ data }: MessageEvent<TDocumentDefinitions>) => {
  pdfMake
    .createPdf(data)
    .getBlob()
    .then(
      (pdf) => postMessage({ pdf }),
      (error: unknown) => postMessage({ failure: String(error) }),
    );
});
