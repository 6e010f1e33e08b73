import type { BlockOf } from "../../../protocol/webinar/registration-page.ts";

type ImageBlock = Pick<BlockOf<"image">, "data" | "position">;

/** Where the picture of a block lies behind its frame, in canvas pixels: the frame shows a part of it. */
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

/** The size at which a picture just covers a frame. */
export function coveringSize(picture: { width: number; height: number }, frame: { width: number; height: number }) {
  const ratio = picture.width / picture.height;
  return ratio > frame.width / frame.height
    ? { refWidth: frame.height * ratio, refHeight: frame.height }
    : { refWidth: frame.width, refHeight: frame.width / ratio };
}
