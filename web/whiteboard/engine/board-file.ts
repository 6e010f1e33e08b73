import * as v from "valibot";
import { wbObject, type WbObject } from "../../../protocol/room/whiteboard.ts";

export type Picture = Extract<WbObject, { type: "image" }>;
/** A picture of a file with its bytes. */
export interface FilePicture {
  object: Picture;
  file: Blob;
}

const form = v.object({ data: v.array(wbObject), img: v.array(v.looseObject({ src: v.string() })) });

/** A board as text: the objects, and beside them the pictures with their bytes in base64. */
export async function writeBoardFile(objects: readonly WbObject[], fileOf: (src: string) => Promise<Blob>) {
  const pictures = objects.filter((object) => object.type === "image");
  const img = await Promise.all(
    pictures.map(async (picture) => {
      const bytes = new Uint8Array(await (await fileOf(picture.src)).arrayBuffer());
      return { ...picture, src: toBase64(bytes) };
    }),
  );
  const data = objects.filter((object) => object.type !== "image");
  return new Blob([JSON.stringify({ data, img })], { type: "application/json" });
}

/** Reads a board's file. Throws if it isn't one. */
export function readBoardFile(text: string) {
  const { data, img } = v.parse(form, JSON.parse(text));
  const pictures = img.map(({ src, ...rest }): FilePicture => {
    const object = v.parse(wbObject, { ...rest, src: "picture" }) as Picture;
    return { object, file: new Blob([fromBase64(src)]) };
  });
  return { data, pictures };
}

const toBase64 = (bytes: Uint8Array) => {
  let text = "";
  for (let start = 0; start < bytes.length; start += 0x8000)
    text += String.fromCharCode(...bytes.subarray(start, start + 0x8000));
  return btoa(text);
};
const fromBase64 = (text: string) => Uint8Array.from(atob(text), (sign) => sign.charCodeAt(0));
