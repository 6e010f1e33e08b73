// Names of recording files and folders. The library reads back from a name what it was built from.
import { existsSync } from "node:fs";
import { join, parse } from "node:path";

const months = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"];
const two = (value: number) => String(value).padStart(2, "0");

export const dayFolderName = (date: Date) =>
  `Vimo ${two(date.getDate())}_${months[date.getMonth()]}_${date.getFullYear()}`;

export function cleanFileName(name: string) {
  const cleaned = name

    .replace(/[<>:"/\\|?*\u0000-\u001f\u007f-\u009f]/g, " ")
    .replace(/\s+/g, " ")
    .trim();
  const characters = [...cleaned].slice(0, 90);
  // File systems count bytes, and some scripts take three for a letter.
  while (Buffer.byteLength(characters.join("")) > 200) characters.pop();
  return characters.join("") || "Vimo meeting";
}

export const cleanExtension = (extension: string) => extension.replace(/[^a-z0-9]/gi, "") || "webm";

/** "13 Oct 2026, 01.15 PM", the computer's local time. */
export function startStamp(time: number) {
  const date = new Date(time);
  const hour = date.getHours() % 12 || 12;
  const half = date.getHours() < 12 ? "AM" : "PM";
  const day = `${two(date.getDate())} ${months[date.getMonth()]} ${date.getFullYear()}`;
  return `${day}, ${two(hour)}.${two(date.getMinutes())} ${half}`;
}

/** "1h 02m", "1m 05s" or "9s". */
export function durationLabel(milliseconds: number) {
  const total = Math.max(0, Math.round(milliseconds / 1000));
  const [hours, minutes, seconds] = [Math.floor(total / 3600), Math.floor((total % 3600) / 60), total % 60];
  if (hours) return `${hours}h ${two(minutes)}m`;
  return minutes ? `${minutes}m ${two(seconds)}s` : `${seconds}s`;
}

export function recordingFileName(title: string, startedAt: number, durationMs: number) {
  const name = `${cleanFileName(title)} - ${startStamp(startedAt)}`;
  return durationMs > 0 ? `${name} (${durationLabel(durationMs)})` : name;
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

const shape =
  /^(.+) - (\d\d) ([A-Z][a-z]{2}) (\d{4}), (\d\d)\.(\d\d) (AM|PM)(?: \((?:(\d+)h )?(?:(\d+)m)?(?: ?(\d+)s)?\))?(?: \(\d+\))?$/;

/** What a file's name tells of its recording; null for a name of another shape. */
export function readFileName(fileName: string) {
  const [, title, day, month, year, hour, minute, half, hours, minutes, seconds] =
    shape.exec(parse(fileName).name) ?? [];
  const monthIndex = months.indexOf(month ?? "");
  if (!title || monthIndex < 0) return null;
  const hour24 = (Number(hour) % 12) + (half === "PM" ? 12 : 0);
  const startedAt = new Date(Number(year), monthIndex, Number(day), hour24, Number(minute)).getTime();
  const durationMs = (Number(hours ?? 0) * 3600 + Number(minutes ?? 0) * 60 + Number(seconds ?? 0)) * 1000;
  return { title, startedAt, durationMs };
}
