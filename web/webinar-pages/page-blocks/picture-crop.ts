import type { BlockOf } from "../../../protocol/webinar/registration-page.ts";
import type { Box, Handle } from "../../core/boxes.ts";

type ImageBlock = Pick<BlockOf<"image">, "data" | "position">;
type Size = Pick<Box, "width" | "height">;

/** The place of a block's picture behind its frame, which shows a part of it, in canvas pixels. */
export function pictureIn({ data, position }: ImageBlock) {
  const scale = data.imgScale || 1;
  const width = (data.refWidth || position.width) * scale;
  const height = (data.refHeight || position.height) * scale;
  return {
    width,
    height,
    left: ((position.width - width) * (data.imgPosX ?? 50)) / 100,
    top: ((position.height - height) * (data.imgPosY ?? 50)) / 100,
  };
}

/** Resizes a frame: by a corner its picture grows along, by a side it shows more or less of it. */
export function inFrame(block: ImageBlock, handle: Handle, { width, height }: Size) {
  const { data, position } = block;
  const refWidth = data.refWidth || position.width;
  const refHeight = data.refHeight || position.height;
  if (handle.length === 2)
    return { refWidth: (refWidth * width) / position.width, refHeight: (refHeight * height) / position.height };
  const picture = pictureIn(block);
  const left = picture.left + (handle === "w" ? width - position.width : 0);
  const top = picture.top + (handle === "n" ? height - position.height : 0);
  return {
    refWidth,
    refHeight,
    imgPosX: shareOf(width - picture.width, left) ?? data.imgPosX ?? 50,
    imgPosY: shareOf(height - picture.height, top) ?? data.imgPosY ?? 50,
  };
}

const shareOf = (room: number, offset: number) =>
  room ? Math.min(100, Math.max(0, (100 * offset) / room)) : undefined;

/** The size at which a picture just covers a frame. */
export function coveringSize(picture: Size, frame: Size) {
  const ratio = picture.width / picture.height;
  return ratio > frame.width / frame.height
    ? { refWidth: frame.height * ratio, refHeight: frame.height }
    : { refWidth: frame.width, refHeight: frame.width / ratio };
}
