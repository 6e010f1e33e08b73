import { getDocument } from "pdfjs-dist/legacy/build/pdf.mjs";

/** The text of a PDF without white space, as lines break anywhere. */
export async function textOf(pdf: Uint8Array) {
  const document = await getDocument({ data: pdf, verbosity: 0 }).promise;
  let text = "";
  for (let page = 1; page <= document.numPages; page++) {
    const { items } = await (await document.getPage(page)).getTextContent();
    text += items.map((item) => ("str" in item ? item.str : "")).join("");
  }
  return text.replace(/\s/g, "");
}
