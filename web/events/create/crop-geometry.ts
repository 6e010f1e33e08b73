import type { Point } from "../../core/boxes.ts";

/** The geometry of a picture behind a frame, in pixels of the screen. A zoom is how many show one of the picture's. */
export interface Size {
  width: number;
  height: number;
}
export type CropMode = "fill" | "fit";

/** Where the picture lies: its size on the screen, and its upper left corner as seen from the frame's. */
export interface Placement extends Size, Point {}

/** The zoom at which the picture just covers the frame. */
export const coverZoomOf = (picture: Size, frame: Size) =>
  Math.max(frame.width / picture.width, frame.height / picture.height);

/** The zoom at which the whole picture just fits. */
export const fitZoomOf = (picture: Size, frame: Size) =>
  Math.min(frame.width / picture.width, frame.height / picture.height);

/** A placement in whole pixels. A picture larger than the frame covers it; a smaller one stands in its middle. */
export function clamped(placement: Placement, frame: Size): Placement {
  const along = (offset: number, size: number, room: number) =>
    size <= room ? Math.round((room - size) / 2) : Math.min(0, Math.max(offset, room - size));
  return {
    ...placement,
    x: along(placement.x, placement.width, frame.width),
    y: along(placement.y, placement.height, frame.height),
  };
}

/** The placement at another zoom, with the frame's middle kept in place. Without one before, the picture is centred. */
export function zoomed(picture: Size, zoom: number, frame: Size, before: Placement | null): Placement {
  const width = Math.round(picture.width * zoom);
  const height = Math.round(picture.height * zoom);
  const along = (room: number, size: number, offset = 0, sizeBefore = 0) =>
    Math.round(sizeBefore ? room / 2 - ((room / 2 - offset) / sizeBefore) * size : (room - size) / 2);
  return clamped(
    {
      width,
      height,
      x: along(frame.width, width, before?.x, before?.width),
      y: along(frame.height, height, before?.y, before?.height),
    },
    frame,
  );
}

const widestBanner = 1920;

/** The part of the picture in the frame, in its own pixels, and the size of the banner that is made of it. */
export function cropOf(picture: Size, frame: Size, placement: Placement) {
  const across = picture.width / placement.width;
  const down = picture.height / placement.height;
  const source = {
    x: -placement.x * across,
    y: -placement.y * down,
    width: frame.width * across,
    height: frame.height * down,
  };
  const width = getCropOutputWidth(source.width, frame.width);
  return { source, width, height: Math.round((width * frame.height) / frame.width) };
}

export const getCropOutputWidth = (sourceWidth: number, frameWidth: number) =>
  Math.max(frameWidth, Math.min(widestBanner, Math.max(1, Math.round(sourceWidth))));
