/*
 * Reads and draws pictures on canvases that are never attached to the page. One function finds a
 * background colour, the other paints that colour and the cropped picture into a file.
 */
import { cropOf, type Placement, type Size } from "./crop-geometry.ts";

/** The average colour of a picture's corners, for the space around it; white if one of them is transparent. */
export function cornerColourOf(image: HTMLImageElement) {
  const { naturalWidth: width, naturalHeight: height } = image;
  const context = new OffscreenCanvas(4, 1).getContext("2d");
  if (!context) return "#ffffff";
  const corners = [
    [0, 0],
    [width - 1, 0],
    [0, height - 1],
    [width - 1, height - 1],
  ] as const;
  // Copies each corner pixel into its own pixel of a 4 × 1 canvas, so that one small read fetches
  // all four.
  corners.forEach(([x, y], index) => context.drawImage(image, x, y, 1, 1, index, 0, 1, 1));
  const { data } = context.getImageData(0, 0, 4, 1);
  // The data holds red, green, blue and alpha for each pixel in turn, so green, channel 1, is at
  // 1, 5, 9 and 13.
  const channels = [0, 1, 2, 3].map((channel) => [0, 4, 8, 12].map((at) => data[at + channel] ?? 0));
  if (channels[3]?.some((alpha) => alpha < 255)) return "#ffffff";
  const [red, green, blue] = channels.map((values) => Math.round(values.reduce((sum, value) => sum + value, 0) / 4));
  return `rgb(${String(red)}, ${String(green)}, ${String(blue)})`;
}

/** The part of a picture in the frame, as a file. */
export function encodedCrop(
  image: HTMLImageElement,
  frame: Size,
  placement: Placement,
  background: string,
  type: string,
) {
  const picture = { width: image.naturalWidth, height: image.naturalHeight };
  const { source, width, height } = cropOf(picture, frame, placement);
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext("2d");
  if (!context) throw new Error("No canvas");
  context.imageSmoothingQuality = "high";
  // Painted before the picture, so that it shows wherever the picture doesn't cover the frame or
  // is transparent.
  context.fillStyle = background;
  context.fillRect(0, 0, width, height);
  context.drawImage(image, source.x, source.y, source.width, source.height, 0, 0, width, height);
  return canvas.convertToBlob({ type, quality: 0.98 });
}
