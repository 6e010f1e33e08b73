import { createHash } from "node:crypto";
import type { Context } from "hono";
import { Refusal } from "./refusal.ts";

export interface Picture {
  /** Changes with the content, so that an address may be kept for ever. */
  name: string;
  type: string;
  bytes: Uint8Array<ArrayBuffer>;
}

const kinds = [
  { type: "image/png", extension: "png", start: /^\x89PNG\r\n\x1a\n/ },
  { type: "image/jpeg", extension: "jpg", start: /^\xff\xd8\xff/ },
  { type: "image/gif", extension: "gif", start: /^GIF8[79]a/ },
  { type: "image/webp", extension: "webp", start: /^RIFF[^]{4}WEBP/ },
  { type: "image/bmp", extension: "bmp", start: /^BM[^]{12}[\x0c\x28\x34\x38\x40\x6c\x7c]/ },
];

/** Goes by the bytes: what a file calls itself says nothing about what it holds. */
export function pictureKindOf(bytes: Uint8Array) {
  const start = Buffer.from(bytes.subarray(0, 16)).toString("latin1");
  return kinds.find((candidate) => candidate.start.test(start));
}

export function pictureOf(file: Uint8Array): Picture {
  const bytes = new Uint8Array(file);
  const kind = pictureKindOf(bytes);
  if (!kind) throw new Refusal("Use a JPG, PNG, GIF, WebP or BMP picture");
  const name = `${createHash("sha256").update(bytes).digest("hex").slice(0, 16)}.${kind.extension}`;
  return { name, type: kind.type, bytes };
}

/** Answers with a picture as nothing but a picture: no page of ours can be made to run it. */
export function answerPicture(context: Context, { type, bytes }: Picture, caching = "no-cache") {
  return context.body(bytes, 200, {
    "Content-Type": type,
    "X-Content-Type-Options": "nosniff",
    "Content-Security-Policy": "default-src 'none'; sandbox",
    "Cross-Origin-Resource-Policy": "cross-origin", // the desktop app's page has an origin of its own
    "Cache-Control": caching,
  });
}
