/*
 * Paints the ordered text into the lower right corner of each frame, off the page's thread. An
 * order sets the shared `text`, and `stamp` reads it for each frame on its way from the first
 * incoming stream to `made`.
 */
import { makePictures, repainted } from "../../room/media/picture-worker.ts";
import type { Stamp } from "./text-stamp.ts";

/** Sizes for a picture of 720 lines. */
const size = { lines: 720, font: 24, right: 10, bottom: 20, shade: 2 };

const canvas = new OffscreenCanvas(1, 1);
const context = canvas.getContext("2d", { desynchronized: true }) as OffscreenCanvasRenderingContext2D;
let text = "";

/** Writes into a picture of any size, as that changes with the line. */
function stamp(picture: VideoFrame) {
  const { displayWidth: width, displayHeight: height, timestamp } = picture;
  // Setting a canvas's size clears it and resets its context, so that happens just when the size
  // changes.
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
  context.drawImage(picture, 0, 0, width, height);
  // At 1080 lines a unit is 1.5, which makes the font 36px and the shade 3.
  const unit = height / size.lines;
  context.font = `${String(size.font * unit)}px sans-serif`;
  const x = width - context.measureText(text).width - size.right * unit;
  const y = height - size.bottom * unit;
  context.fillStyle = "rgb(0 0 0 / 0.5)";
  context.fillText(text, x + size.shade * unit, y + size.shade * unit);
  context.fillStyle = "rgb(255 255 255 / 0.7)";
  context.fillText(text, x, y);
  // A frame made from a canvas has no time of its own, so it takes that of the received one.
  return new VideoFrame(canvas, { timestamp });
}

makePictures<Stamp>({
  order: (stamp) => (text = stamp.text),
  prepare: () =>
    Promise.resolve(async ({ pictures: [studio], made }) => {
      await studio?.pipeThrough(repainted(stamp)).pipeTo(made);
    }),
});
