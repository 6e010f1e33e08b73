/*
 * Checks the limit on a picture's pixels with files that hold only the start of each format. Each
 * head is built for a given side, written to a temporary folder and measured there by
 * `expectDrawable`.
 */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { expectDrawable } from "./picture-size.ts";

const numbers = (write: "writeUInt32BE" | "writeUInt16BE" | "writeUInt16LE" | "writeInt32LE", ...values: number[]) =>
  Buffer.concat(
    values.map((value) => {
      const bytes = Buffer.alloc(write.includes("32") ? 4 : 2);
      bytes[write](value);
      return bytes;
    }),
  );
/**
 * latin1 keeps each character up to \xff as one byte; UTF-8 would make two of \x89.
 */
const bytes = (...parts: (string | Buffer)[]) =>
  Buffer.concat(parts.map((part) => (typeof part === "string" ? Buffer.from(part, "latin1") : part)));

/**
 * The filler in the JPEG's comment looks like frame markers, so a bare search for one would read a
 * wrong size.
 */
const heads: Record<string, (side: number) => Buffer> = {
  PNG: (side) => bytes("\x89PNG\r\n\x1a\n", "\0\0\0\x0dIHDR", numbers("writeUInt32BE", side, side)),
  // A negative height means rows stored from the top down; its sign mustn't let a large picture
  // pass.
  BMP: (side) => bytes("BM", Buffer.alloc(12), "\x28\0\0\0", numbers("writeInt32LE", side, -side)),
  "JPEG after a long comment": (side) =>
    bytes(
      "\xff\xd8\xff\xfe\xea\x60",
      Buffer.alloc(59_998, "\xff\xc0"),
      "\xff\xc2\0\x11\x08",
      numbers("writeUInt16BE", side, side),
    ),
  "GIF whose first frame is larger than it says": (side) =>
    bytes(
      "GIF89a\x01\0\x01\0\x80\0\0",
      "colour",
      "\x21\xfe\x02,,\0",
      "\x2c\0\0\0\0",
      numbers("writeUInt16LE", side, side),
    ),
  // VP8X stores each side less one, so 8000 here means 8001 pixels, still under the limit.
  WebP: (side) =>
    bytes(
      "RIFF\0\0\0\0WEBPVP8X",
      "\x0a\0\0\0\0\0\0\0",
      numbers("writeUInt16LE", side),
      "\0",
      numbers("writeUInt16LE", side),
      "\0",
    ),
};

it.each(Object.entries(heads))("takes a %s that can be drawn, and none that fills people's memory", async (_, head) => {
  const folder = mkdtempSync(join(tmpdir(), "vimo-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const path = join(folder, "picture");
  const drawn = (side: number) => {
    writeFileSync(path, head(side));
    return expectDrawable(path);
  };
  // 8000 squared is 64 megapixels, 16,000 squared is 256.
  await expect(drawn(8000)).resolves.toBeUndefined();
  await expect(drawn(16_000)).rejects.toThrow("at most 65 megapixels");
});
