import { documentRules } from "../../../protocol/rest/webinar-documents.ts";
import { extensionOf } from "../../../protocol/texts.ts";

export interface WebinarDocument {
  /** Given by the platform, and below 0 until the document is shared. */
  id: number;
  name: string;
  /** The file itself, only in the page where it was added. */
  file?: File;
  ispublic: boolean;
}

const { most, megabytes, extensions } = documentRules;

export const texts = {
  type: "Please select appropriate file types (txt, pdf, doc, docx, xls, xlsx, rtf, csv, sml, ppt, pptx, .png, .jpg, .jpeg, .bmp, .jif, .jfif, .webp, .svg, .tif, .tiff)",
  full: `You have reached the limit of ${String(most)} documents.`,
};

/** Splits the chosen files into those that fit and a text about what is wrong with the others. */
export function sortFiles(chosen: readonly File[], taken: number) {
  const places = Math.max(0, most - taken);
  const files = chosen.slice(0, places);
  const isOfType = ({ name }: File) => extensions.includes(extensionOf(name));
  const isTooLarge = ({ size }: File) => size > megabytes * 1024 * 1024;
  const named = (wrong: File[]) => wrong.map(({ name }) => name).join(", ");
  const large = files.filter(isTooLarge);
  const empty = files.filter(({ size }) => size === 0);
  return {
    accepted: files.filter((file) => isOfType(file) && !isTooLarge(file) && file.size > 0),
    mutiDocsTypeError: [
      files.every(isOfType) ? "" : texts.type,
      large.length ? `Larger than ${String(megabytes)} MB: ${named(large)}` : "",
      empty.length ? `Empty: ${named(empty)}` : "",
    ]
      .filter(Boolean)
      .join(" "),
    mutiDocsMaxCountError: !places
      ? texts.full
      : chosen.length > places
        ? `Only ${String(places)} more can be added.`
        : "",
  };
}
