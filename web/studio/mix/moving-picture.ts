import type { SceneBox } from "./scene.ts";

/** How a layer moves, in equal steps of time. */
export interface Track {
  samples: Float32Array;
  /** Milliseconds between two steps. */
  step: number;
  /** The time from which it repeats. */
  prefix: number;
  /** 0 for a track that ends. */
  loop: number;
}

interface Clip extends SceneBox {
  radius: number;
}

/** Pictures and further layers that move as one, lowest first. */
export interface MovingLayer {
  track: Track | null;
  /** The point about which it turns and grows. */
  origin: { x: number; y: number };
  /** The areas to which it is cut, however it moves, the outermost first. */
  clips: readonly Clip[];
  /** Whether it fades as a whole, so that nothing in it shines through. */
  isGroup: boolean;
  items: (MovingLayer | { image: ImageBitmap | null; box: SceneBox })[];
}

/** A picture of layers that move by themselves. Lengths are those of its layout, and `scale` makes pixels of them. */
export interface MovingPicture {
  name: string;
  width: number;
  height: number;
  scale: number;
  /** When it stops. */
  end: number;
  root: MovingLayer;
}

/** Numbers for one step: a to f of the transform, and then the opacity. */
export const valuesPerSample = 7;
const still = [1, 0, 0, 1, 0, 0, 1];

type Canvas = OffscreenCanvas;
type Context = OffscreenCanvasRenderingContext2D;
const outputs = new WeakMap<MovingPicture, { canvas: Canvas; poses: string }>();
const groups = new WeakMap<MovingLayer, Canvas>();

/** The picture after so many milliseconds. It is only painted when something has moved. */
export function pictureAt(picture: MovingPicture, elapsed: number) {
  const poses = new Map<MovingLayer, readonly number[]>();
  pose(picture.root, Math.min(elapsed, picture.end), poses);
  const key = [...poses.values()].join();
  const output = outputs.get(picture) ?? { canvas: new OffscreenCanvas(picture.width, picture.height), poses: "" };
  outputs.set(picture, output);
  if (output.poses === key) return output.canvas;
  output.poses = key;
  const context = output.canvas.getContext("2d");
  if (!context) return output.canvas;
  clear(context);
  context.scale(picture.scale, picture.scale);
  paintItems(context, picture.root, poses, picture);
  return output.canvas;
}

/** Clears a canvas, with all its settings. */
function clear(context: Partial<Pick<Context, "reset">> & Pick<Context, "canvas">) {
  if (context.reset) context.reset();
  else Object.assign(context.canvas, { width: context.canvas.width });
}

function pose(layer: MovingLayer, elapsed: number, poses: Map<MovingLayer, readonly number[]>) {
  poses.set(layer, layer.track ? poseAt(layer.track, elapsed) : still);
  for (const item of layer.items) if ("items" in item) pose(item, elapsed, poses);
}

export function poseAt({ samples, step, prefix, loop }: Track, elapsed: number) {
  const time = loop && elapsed >= prefix ? prefix + ((elapsed - prefix) % loop) : elapsed;
  const last = samples.length / valuesPerSample - 1;
  const before = Math.min(last, Math.floor(time / step));
  const after = Math.min(last, before + 1);
  const part = after === before ? 0 : time / step - before;
  return Array.from({ length: valuesPerSample }, (_, index) => {
    const from = samples[valuesPerSample * before + index] ?? 0;
    const to = samples[valuesPerSample * after + index] ?? 0;
    return from + (to - from) * part;
  });
}

type Poses = ReadonlyMap<MovingLayer, readonly number[]>;

function paintItems(context: Context, { items }: MovingLayer, poses: Poses, picture: MovingPicture) {
  for (const item of items)
    if ("items" in item) paintLayer(context, item, poses, picture);
    else if (item.image) context.drawImage(item.image, item.box.x, item.box.y, item.box.w, item.box.h);
}

function paintLayer(context: Context, layer: MovingLayer, poses: Poses, picture: MovingPicture) {
  const [a, b, c, d, e, f, opacity] = (poses.get(layer) ?? still) as typeof still & { length: 7 };
  const { x, y } = layer.origin;
  const visible = Math.min(1, opacity ?? 1);
  if (visible <= 0) return;
  context.save();
  for (const clip of layer.clips) {
    context.beginPath();
    context.roundRect(clip.x, clip.y, clip.w, clip.h, Math.min(clip.radius, clip.w / 2, clip.h / 2));
    context.clip();
  }
  context.translate(x, y);
  context.transform(a ?? 1, b ?? 0, c ?? 0, d ?? 1, e ?? 0, f ?? 0);
  context.translate(-x, -y);
  context.globalAlpha *= visible;
  if (layer.isGroup && visible < 1) {
    const group = groups.get(layer) ?? new OffscreenCanvas(picture.width, picture.height);
    groups.set(layer, group);
    const inside = group.getContext("2d");
    if (inside) {
      clear(inside);
      inside.scale(picture.scale, picture.scale);
      paintItems(inside, layer, poses, picture);
    }
    context.drawImage(group, 0, 0, picture.width / picture.scale, picture.height / picture.scale);
  } else paintItems(context, layer, poses, picture);
  context.restore();
}
