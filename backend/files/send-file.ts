import type { Stats } from "node:fs";
import { open } from "node:fs/promises";
import { Readable } from "node:stream";
import type { Context } from "hono";
import { desktopOrigin } from "../../protocol/page-policy.ts";
import { Refusal } from "../refusal.ts";
import { kindOf, startLength } from "./file-kinds.ts";

/** Headers that keep browsers from running what people sent as a page of ours. */
const contentHeaders = (type: string) => ({
  "Content-Type": type,
  "X-Content-Type-Options": "nosniff",
  "Content-Security-Policy": "default-src 'none'; sandbox",
  // The desktop app's page has an origin of its own, and may read later what it only showed before.
  "Cross-Origin-Resource-Policy": "cross-origin",
  "Access-Control-Allow-Origin": desktopOrigin,
});

/** The version by which browsers ask whether a file is still the one that they have. */
export const versionOf = ({ size, mtimeMs }: Pick<Stats, "size" | "mtimeMs">) =>
  `W/"${size.toString(36)}-${Math.round(mtimeMs).toString(36)}"`;

interface Sending {
  /** Makes the browser save the file under this name instead of showing it. */
  downloadAs?: string;
  caching?: string;
}

/** Answers with a file, or the part that a player asks for. Only pictures, sound, films and PDFs are shown. */
export async function sendFile(
  context: Context,
  path: string | null,
  { downloadAs, caching = "no-cache" }: Sending = {},
) {
  const file = path === null ? null : await open(path).catch(() => null);
  if (!file) throw new Refusal("This file was deleted", 404);
  const { size, mtimeMs } = await file.stat();
  const version = versionOf({ size, mtimeMs });
  if (context.req.header("if-none-match") === version) {
    await file.close();
    return context.body(null, 304, { ETag: version, "Cache-Control": caching });
  }
  const { buffer } = await file.read(Buffer.alloc(startLength), 0, startLength, 0);
  const type = kindOf(buffer)?.type;
  const part = rangeOf(context.req.header("range"), size);
  const isDownload = downloadAs !== undefined || !type;
  const headers = {
    ...contentHeaders(type ?? "application/octet-stream"),
    "Cache-Control": caching,
    ETag: version,
    "Accept-Ranges": "bytes",
    ...(isDownload && {
      "Content-Disposition": `attachment${downloadAs ? `; filename*=UTF-8''${encoded(downloadAs)}` : ""}`,
    }),
  };
  if (!part || context.req.method === "HEAD") {
    await file.close();
    if (part) return context.body(null, 200, { ...headers, "Content-Length": String(size) });
    return context.body(null, 416, { "Content-Range": `bytes */${String(size)}` });
  }
  const { start, end } = part;
  return context.body(
    Readable.toWeb(file.createReadStream({ start, end })) as ReadableStream,
    part.isWhole ? 200 : 206,
    {
      ...headers,
      "Content-Length": String(end - start + 1),
      ...(!part.isWhole && { "Content-Range": `bytes ${String(start)}-${String(end)}/${String(size)}` }),
    },
  );
}

/** The part that a request asks for, the first one of several, or null if the file has nothing there. */
function rangeOf(header: string | undefined, size: number) {
  const [, from = "", to = ""] = /^bytes=\s*(\d*)-(\d*)/.exec(header ?? "") ?? [];
  if (!from && !to) return { start: 0, end: size - 1, isWhole: true };
  const start = from ? Number(from) : Math.max(0, size - Number(to));
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1;
  return start <= end ? { start, end, isWhole: false } : null;
}

const encoded = (name: string) =>
  encodeURIComponent(name.toWellFormed()).replace(/['()*]/g, (sign) => `%${sign.charCodeAt(0).toString(16)}`);
