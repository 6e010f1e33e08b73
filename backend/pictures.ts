import { createHash } from "node:crypto";
import type { Context } from "hono";
import { kindOf } from "./files/file-kinds.ts";
import { contentHeaders } from "./files/send-file.ts";
import { Refusal } from "./refusal.ts";

export interface Picture {
  /** Changes with the content, so that an address may be kept for ever. */
  name: string;
  type: string;
  bytes: Uint8Array<ArrayBuffer>;
}

export function pictureOf(file: Uint8Array): Picture {
  const bytes = new Uint8Array(file);
  const kind = kindOf(bytes);
  if (!kind?.type.startsWith("image/")) throw new Refusal("Use a JPG, PNG, GIF, WebP or BMP picture");
  const name = `${createHash("sha256").update(bytes).digest("hex").slice(0, 16)}.${kind.extension}`;
  return { name, type: kind.type, bytes };
}

export function answerPicture(context: Context, { type, bytes }: Picture, caching = "no-cache") {
  return context.body(bytes, 200, { ...contentHeaders(type), "Cache-Control": caching });
}
