import { Readable } from "node:stream";
import { promisify } from "node:util";
import { createGunzip, gzip } from "node:zlib";

export const pack = promisify(gzip) as (content: Uint8Array | string) => Promise<Uint8Array<ArrayBuffer>>;

/** Unpacks an answer for the few programs that can't do it themselves. */
export const unpacked = (bytes: Uint8Array) =>
  Readable.toWeb(Readable.from([bytes]).pipe(createGunzip())) as ReadableStream<Uint8Array>;
