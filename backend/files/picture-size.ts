import { open } from "node:fs/promises";
import { Refusal } from "../refusal.ts";
import { kindOf, startLength } from "./file-kinds.ts";

/**
 * The largest picture, in pixels: more than screens have, and as much as most phones take ("50 megapixels" are a few
 * more). A few bytes can hold a hundred times as many, and fill the memory of all who see it.
 */
const mostPixels = 65_000_000;

/** Most parts that are read of a file, as comments and the like may come before its size. */
const mostParts = 20_000;

/** Reads bytes from a place in a file. Behind its end they are zeros. */
type Read = (place: number, length: number) => Promise<Buffer>;

/** Refuses a picture that is too large for people's browsers. Other files pass. */
export async function expectDrawable(path: string) {
  const file = await open(path).catch(() => null);
  if (!file) return; // deleted while it came
  try {
    const { size } = await file.stat();
    let [window, from, parts] = [Buffer.alloc(0), 0, 0];
    const read: Read = async (place, length) => {
      if (++parts > mostParts) throw new Refusal("This picture is damaged. Save it again");
      if (place < from || place + length > from + window.length) {
        [window, from] = [Buffer.alloc(65_536), place];
        await file.read(window, 0, window.length, place);
      }
      return window.subarray(place - from, place - from + length);
    };
    const sizeIn = sizes[kindOf(await read(0, startLength))?.extension ?? ""];
    const [width, height] = (await sizeIn?.(read, size)) ?? [0, 0];
    if (width * height > mostPixels)
      throw new Refusal(`Use a picture of at most ${String(mostPixels / 1_000_000)} megapixels`, 413);
  } finally {
    await file.close();
  }
}

/** Reads width and height, by kind of picture. */
const sizes: Partial<Record<string, (read: Read, size: number) => Promise<[number, number] | null>>> = {
  png: async (read) => {
    const head = await read(16, 8);
    return [head.readUInt32BE(0), head.readUInt32BE(4)];
  },
  bmp: async (read) => {
    const head = await read(14, 12);
    const isOld = head[0] === 12;
    return isOld
      ? [head.readUInt16LE(4), head.readUInt16LE(6)]
      : [Math.abs(head.readInt32LE(4)), Math.abs(head.readInt32LE(8))];
  },
  webp: async (read) => {
    const head = await read(12, 18);
    const kind = head.toString("latin1", 0, 4);
    if (kind === "VP8X") return [head.readUIntLE(12, 3), head.readUIntLE(15, 3)];
    const [place, bits] = kind === "VP8L" ? [9, 14] : [14, 16];
    const both = head.readUInt32LE(place);
    return [both & 0x3fff, (both >>> bits) & 0x3fff];
  },
  /** Its first frame may be larger than it says. */
  gif: async (read, size) => {
    const head = await read(6, 5);
    const [width, height, flags = 0] = [head.readUInt16LE(0), head.readUInt16LE(2), head[4]];
    for (let place = 13 + tableLength(flags); place < size; place++) {
      const [mark] = await read(place, 1);
      if (mark === 0x2c) {
        const frame = await read(place + 1, 8);
        const right = frame.readUInt16LE(0) + frame.readUInt16LE(4);
        return [Math.max(width, right), Math.max(height, frame.readUInt16LE(2) + frame.readUInt16LE(6))];
      }
      if (mark !== 0x21) break;
      place += 2;
      for (let length; (length = (await read(place, 1))[0]); place += length + 1);
    }
    return [width, height];
  },
  jpg: async (read, size) => {
    for (let place = 2; place < size;) {
      const head = await read(place, 9);
      const [start, mark = 0] = head;
      if (start !== 0xff || mark === 0 || mark === 0xff) place++;
      else if (mark >= 0xc0 && mark <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(mark))
        return [head.readUInt16BE(7), head.readUInt16BE(5)];
      else place += mark === 1 || (mark >= 0xd0 && mark <= 0xd8) ? 2 : 2 + head.readUInt16BE(2);
    }
    return null;
  },
};

/** The length of a GIF's colour table. */
const tableLength = (flags: number) => (flags & 0x80 ? 3 << ((flags & 7) + 1) : 0);
