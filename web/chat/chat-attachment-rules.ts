import { chatFileRules, isForStrangers } from "../../protocol/rest/chat-files.ts";
import { extensionOf } from "../../protocol/texts.ts";

export const mostFiles = 10;

const megabyte = 1024 * 1024;

/** Why a file can't be attached, as the dialog's name for it; null when it can. */
export function refusalOf(file: Pick<File, "name" | "size">, isRestricted: boolean) {
  if (file.size > chatFileRules.megabytes * megabyte) return "chat";
  if (file.size === 0) return "chatSize";
  if (isRestricted && !isForStrangers(file.name)) return "chatFileType";
  return null;
}

/** The type of a file: its extension, if it has one. Never "text", which is for what people write. */
export function fileTypeOf(name: string) {
  const extension = name.includes(".") ? extensionOf(name) : "";
  return extension === "text" ? "txt" : extension || "file";
}

export function sizeLabel(bytes: number) {
  if (bytes <= 1024) return `${String(bytes)} Bytes`;
  const kilobytes = bytes / 1024;
  return kilobytes < 1000 ? `${kilobytes.toFixed(2)} KB` : `${(kilobytes / 1024).toFixed(2)} MB`;
}
