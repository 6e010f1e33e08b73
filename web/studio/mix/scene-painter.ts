/*
 * Paints the items of a scene on a canvas, in the order of their list, so that later ones cover
 * earlier ones. For each item that its schedule shows at the given time, it sets up scale and
 * opacity, then turns and clips, and lays down the ground, the picture and the line. The pictures
 * come from a callback, so the same code serves any canvas and any store of pictures. Each item's
 * canvas settings are undone before the next one.
 */
import { pageTime, scheduleAnimationFrame } from "./schedule.ts";
import type { Scene, SceneBox, SceneItem } from "./scene.ts";

export interface Picture {
  image: CanvasImageSource;
  /**
   * In the image's own pixels, as "cover" cuts its source area by them.
   */
  width: number;
  height: number;
}
/** A source's picture for an item's place. `elapsed`: how long it has moved, in milliseconds. */
export type PictureOf = (source: string, item: SceneItem, elapsed: number) => Picture | undefined;

type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/** Items that couldn't be painted, each logged once. */
const unpainted = new WeakSet<SceneItem>();

/** Paints a scene over the whole canvas, whatever its size. An item that fails is left out. */
export function paintScene(context: Context, scene: Scene, pictureOf: PictureOf, now = pageTime()) {
  const { width, height } = context.canvas;
  for (const item of scene.items) {
    const { active, elapsedMs } = item.schedule
      ? scheduleAnimationFrame(item.schedule, now)
      : { active: true, elapsedMs: 0 };
    if (!active) continue;
    context.save();
    context.scale(width / scene.width, height / scene.height);
    // A canvas ignores an alpha above 1, hence the limit.
    context.globalAlpha = Math.min(1, item.opacity ?? 1);
    try {
      paintItem(context, item, (source) => pictureOf(source, item, elapsedMs));
    } catch (error) {
      // Items are known by identity, so an equal item in a new object is logged again.
      if (!unpainted.has(item)) console.error("[mixer] left out:", item.source, error);
      unpainted.add(item);
    }
    context.restore();
  }
}

function paintItem(context: Context, item: SceneItem, pictureOf: (source: string) => Picture | undefined) {
  const { box, fit, ground, radius = 0, line, rotation = 0 } = item;
  const picture = pictureOf(item.source);
  const standIn = picture ? undefined : item.standIn && pictureOf(item.standIn);
  if (rotation) {
    // Turns about the middle of the box: the origin moves there, and back after the turn. This
    // lasts until the caller restores, so the line turns too.
    const [x, y] = [box.x + box.w / 2, box.y + box.h / 2];
    context.translate(x, y);
    context.rotate((rotation * Math.PI) / 180);
    context.translate(-x, -y);
  }
  if (radius) {
    // Keeps the clip to the ground and picture; the line below is drawn without it.
    context.save();
    roundBox(context, box, radius);
    context.clip();
  }
  if (ground && (!picture || fit === "contain")) {
    context.fillStyle = ground;
    context.fillRect(box.x, box.y, box.w, box.h);
  }
  try {
    if (picture) paintPicture(context, picture, box, fit);
    else if (standIn) paintPicture(context, standIn, box, "fill");
  } finally {
    // Must also run after a failure. Otherwise the caller's restore would only undo this inner
    // save, and the item's scale would stay for the next one.
    if (radius) context.restore();
  }
  if (!line) return;
  // A stroke lies half on each side of its path. With a width of 4, the path runs 2 inside the
  // edge, and a radius of 10 becomes 8, so the line's outer edge follows the box.
  const inset = line.width / 2;
  const inside = { x: box.x + inset, y: box.y + inset, w: box.w - line.width, h: box.h - line.width };
  roundBox(context, inside, Math.max(0, radius - inset));
  context.strokeStyle = line.colour;
  context.lineWidth = line.width;
  context.stroke();
}

function paintPicture(context: Context, { image, width, height }: Picture, box: SceneBox, fit: SceneItem["fit"]) {
  // A picture without a size would lead to divisions by zero below.
  if (!width || !height) return;
  if (fit === "cover") {
    // The larger ratio fills the box both ways. For 1920x1080 in a box of 400x400 it is 0.37, so a
    // middle part of 1080x1080 is taken, starting at x = 420.
    const scale = Math.max(box.w / width, box.h / height);
    const [w, h] = [box.w / scale, box.h / scale];
    context.drawImage(image, (width - w) / 2, (height - h) / 2, w, h, box.x, box.y, box.w, box.h);
    return;
  }
  const { x, y, w, h } = fit === "contain" ? wholeIn(box, width / height) : box;
  context.drawImage(image, x, y, w, h);
}

/** The area of a picture of this shape when all of it is shown in the middle of a box. */
export function wholeIn(box: SceneBox, shape: number): SceneBox {
  // A 16:9 picture in a box of 400x400 becomes 400x225, and starts 88 below the top.
  const w = Math.round(Math.min(box.w, box.h * shape));
  const h = Math.round(Math.min(box.h, box.w / shape));
  return { x: box.x + Math.round((box.w - w) / 2), y: box.y + Math.round((box.h - h) / 2), w, h };
}

function roundBox(context: Context, { x, y, w, h }: SceneBox, radius: number) {
  context.beginPath();
  // Limited to half the shorter side, so a large radius gives round ends.
  context.roundRect(x, y, w, h, Math.min(radius, w / 2, h / 2));
}
