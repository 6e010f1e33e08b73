const pictures = ["jpg", "jpeg", "png", "bmp", "jfif", "webp", "tif", "tiff", "gif"];
const documents = ["eps", "txt", "pdf", "doc", "docx", "xls", "xlsx", "rtf", "csv", "xml", "ppt", "pptx"];
const recordings = ["mp4", "wmv", "avi", "mpg", "mpeg", "webm", "mp3", "m4a", "flv"];

export const chatAttachmentRules = { size: 25, extensions: [...pictures, ...documents, ...recordings] };
export const mostFiles = 10;

const megabyte = 1024 * 1024;
const extensionOf = (name: string) => name.slice(name.lastIndexOf(".") + 1).toLowerCase();

/** Why a file can't be attached, as the dialog names it; null when it can. */
export function refusalOf(file: Pick<File, "name" | "size">, isRestricted: boolean) {
  // The platform takes no more than this either, so a larger one would only fail later.
  if (file.size > chatAttachmentRules.size * megabyte) return "chat";
  if (file.size === 0) return "chatSize";
  if (isRestricted && !chatAttachmentRules.extensions.includes(extensionOf(file.name))) return "chatFileType";
  return null;
}

/** "file" when the name has no extension. */
export const fileTypeOf = (name: string) => (name.includes(".") ? extensionOf(name) : "file") || "file";

export function sizeLabel(bytes: number) {
  if (bytes <= 1024) return `${String(bytes)} Bytes`;
  const kilobytes = bytes / 1024;
  return kilobytes < 1000 ? `${kilobytes.toFixed(2)} KB` : `${(kilobytes / 1024).toFixed(2)} MB`;
}
