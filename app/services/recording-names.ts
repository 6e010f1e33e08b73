// Names of recording files and folders.
import { existsSync } from "node:fs";
import { join } from "node:path";
import { formatDurationLabel, startStamp } from "../../protocol/recording-name.ts";

export const dayFolderName = (date: Date) => `Vimo ${startStamp(date.getTime()).slice(0, 11).replaceAll(" ", "_")}`;

/** Shortens a long name at its end, but keeps the time that stands there. */
export function cleanFileName(name: string) {
  const [stamp = ""] = / - \d\d [A-Z][a-z]{2} \d{4}, \d\d\.\d\d [AP]M$/.exec(name) ?? [];
  const cleaned = name
    .slice(0, name.length - stamp.length)
    .replace(/[<>:"/\\|?*\u0000-\u001f\u007f-\u009f]/g, " ")
    .replace(/\s+/g, " ")
    .replace(/^[\s.]+/, "") // file managers hide what begins with a full stop
    .trim();
  const characters = [...cleaned].slice(0, 90);
  // File systems count bytes, and some scripts take three for a letter.
  while (Buffer.byteLength(characters.join("")) > 200) characters.pop();
  return (characters.join("").trim() || "Vimo meeting") + stamp;
}

export const cleanExtension = (extension: string) => extension.replace(/[^a-z0-9]/gi, "") || "webm";

export function recordingFileName(title: string, startedAt: number, durationMs: number) {
  const name = `${cleanFileName(title)} - ${startStamp(startedAt)}`;
  return durationMs > 0 ? `${name} (${formatDurationLabel(durationMs)})` : name;
}

/** Puts a counter before the extension while the path is taken. `current` counts as free. */
export function freePath(folder: string, name: string, extension: string, { first = 1, current = "" } = {}) {
  const isFree = (path: string) => !existsSync(path) || isSamePath(path, current);
  let path = join(folder, `${name}.${extension}`);
  for (let counter = first; !isFree(path); counter++) path = join(folder, `${name} (${counter}).${extension}`);
  return path;
}

const isSamePath = (one: string, other: string) =>
  process.platform === "linux" ? one === other : one.toLowerCase() === other.toLowerCase();
