import { mostPictureBytes } from "../../protocol/brand-record.ts";
import { dataUrlOf } from "../core/data-url.ts";
import { smallerPicture } from "../core/smaller-picture.ts";

/** A chosen picture as a data URL, no wider than `most`. Anything else is refused with words for the user. */
export async function pictureOfFile(file: File, most: number) {
  if (!file.type.startsWith("image/")) throw new Error("Pick an image file (PNG, JPG, SVG, GIF or WebP).");
  if (file.size > mostPictureBytes) throw new Error("That image is larger than 3 MB - please use a smaller one.");
  try {
    const picture = await smallerPicture(file, most, "image/webp");
    return { src: await dataUrlOf(picture.file), shape: picture.width / picture.height };
  } catch (cause) {
    throw new Error("That image could not be loaded.", { cause });
  }
}
