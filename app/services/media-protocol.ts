// What "vimo-media://recording/ID" and "vimo-media://thumbnail/ID" lead to. Files are found by id only.
import { constants, createReadStream } from "node:fs";
import { access, stat } from "node:fs/promises";
import { extname } from "node:path";
import { Readable } from "node:stream";
import type { RecordingsStore } from "./recordings-store.ts";

const types: Record<string, string> = {
  ".webm": "video/webm",
  ".mp4": "video/mp4",
  ".mkv": "video/x-matroska",
  ".jpg": "image/jpeg",
};

/**
 * Both ends of a read are inclusive: 0 and 99 mean 100 bytes.
 */
interface Media {
  type: string;
  size: number;
  read(first: number, last: number): ReadableStream | Uint8Array<ArrayBuffer>;
}

export async function serveMedia(store: RecordingsStore, path: string, range: string | null): Promise<Response> {
  const always = { "Accept-Ranges": "bytes", "Cache-Control": "no-store" };
  const media = await findMedia(store, path);
  if (!media) return new Response("Not found", { status: 404, headers: always });
  const { type, size } = media;
  const headers = { ...always, "Content-Type": type };
  const part = readRange(range, size);
  if (part === "unusable")
    return new Response(null, { status: 416, headers: { ...headers, "Content-Range": `bytes */${size}` } });
  // An empty file without a range gives 0 and -1, thus a length of 0, and nothing is read below.
  const [first, last] = part ?? [0, size - 1];
  const length = { "Content-Length": String(last - first + 1) };
  // Null for a whole file, and spreading null adds no header.
  const place = part && { "Content-Range": `bytes ${first}-${last}/${size}` };
  return new Response(size ? media.read(first, last) : null, {
    status: part ? 206 : 200,
    headers: { ...headers, ...length, ...place },
  });
}

async function findMedia(store: RecordingsStore, path: string): Promise<Media | null> {
  // An id has only letters, digits, "_" and "-", so no path can be smuggled in; a query after it
  // is dropped.
  const [, kind, id = ""] = /^(recording|thumbnail)\/([\w-]+)(?:\?.*)?$/.exec(path) ?? [];
  const entry = store.get(id);
  if (!entry || entry.status === "removed") return null;
  if (kind === "thumbnail") {
    if (!entry.hasThumbnail) return null;
    // Decrypted as a whole, so size counts the plain picture's bytes, not those on disk.
    const jpeg = new Uint8Array(await store.thumbnail(id));
    return { type: "image/jpeg", size: jpeg.length, read: (first, last) => jpeg.subarray(first, last + 1) };
  }
  // A video that was moved or deleted becomes a 404, but one that exists and can't be read
  // rejects.
  const stats = await stat(entry.filePath).catch(() => null);
  if (!stats) return null;
  await access(entry.filePath, constants.R_OK);
  return {
    type: types[extname(entry.filePath).toLowerCase()] ?? "application/octet-stream",
    size: stats.size,
    read: (start, end) => Readable.toWeb(createReadStream(entry.filePath, { start, end })) as ReadableStream,
  };
}

/** First and last byte, or null for the whole file. Of several ranges the first counts. */
export function readRange(header: string | null, size: number): [number, number] | "unusable" | null {
  if (header === null) return null;
  // The pattern has no end anchor, so whatever follows the first range is ignored.
  const [, start = "", end = ""] = /^bytes=\s*(\d*)-(\d*)/.exec(header) ?? [];
  if (!start && !end) return "unusable";
  // Without a start, the end counts bytes from the back: "-100" of 1000 begins at 900, and "-5000"
  // is held at 0.
  const first = start ? Number(start) : Math.max(0, size - Number(end));
  const last = start && end ? Math.min(Number(end), size - 1) : size - 1;
  // Also catches a start past the end: "1000-" gives 1000 > 999, as does "-0".
  return first > last ? "unusable" : [first, last];
}
