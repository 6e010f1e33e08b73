/*
 * Turns the arranged tiles and the logos into one list of items, with a map of the paintings that
 * items refer to by name. The list starts with the background, goes on with each tile and, for
 * people, its label right after it, and ends with the logos. Camera and share pictures aren't in
 * the map: their items carry the name from `sourceName`.
 */
import { type PaintedItems, type Painting, paintingOfImage } from "../mix/painting.ts";
import type { SceneItem } from "../mix/scene.ts";
import { type ImageOverlay, placeOverlayBox } from "./image-overlays.ts";
import type { StageTile } from "./stage-layout.ts";
import { avatarPainting, backgroundPainting, labelPainting, letterbox } from "./tile-pictures.ts";

const speakingRing = { colour: "#4ade80", width: 3 };
const labelInset = 12;
/** The height of the frame for which names and rings have their size. In all others they look the same. */
const usualHeight = 720;

interface Size {
  width: number;
  height: number;
}

/** The stage without a stream design: its background, people, what they share, and logos. */
export function sceneOf(
  tiles: readonly StageTile[],
  overlays: readonly ImageOverlay[],
  images: ReadonlyMap<string, HTMLImageElement>,
  { width, height }: Size,
): PaintedItems {
  const paintings = new Map<string, Painting>();
  const items: SceneItem[] = [];
  // At a height of 1080 this is 1.5, so a ring is 4.5 wide and a label sits 18 from the edges.
  const scale = height / usualHeight;
  // Registers a painting and hands back its name, so that no item names a painting which the map
  // lacks.
  const painted = (painting: Painting) => {
    paintings.set(painting.name, painting);
    return painting.name;
  };
  const ground = painted(backgroundPainting(width, height));
  items.push({ source: ground, box: { x: 0, y: 0, w: width, h: height }, fit: "fill" });

  for (const { src, box, fit, radius } of tiles) {
    const standIn = src.isShare ? undefined : painted(avatarPainting(src.label, box.w, box.h));
    items.push({
      source: src.hasPicture ? sourceName(src.id) : "",
      box,
      fit,
      radius,
      ...(standIn ? { standIn } : { ground: letterbox }),
      ...(src.speaking && { line: { ...speakingRing, width: speakingRing.width * scale } }),
    });
    if (src.isShare) continue;
    const label = labelPainting(src, scale);
    const inset = labelInset * scale;
    // A long label shrinks to fit between both insets, but a short one never grows. At scale 1, a
    // label of 220 in a box of 200 gets 176 / 220 = 0.8.
    const shrink = Math.min(1, (box.w - 2 * inset) / label.width);
    const [w, h] = [label.width * shrink, label.height * shrink];
    items.push({ source: painted(label), box: { x: box.x + inset, y: box.y + box.h - inset - h, w, h }, fit: "fill" });
  }

  for (const overlay of overlays) {
    const image = images.get(overlay.id);
    // An image that hasn't loaded has a natural width of 0, and is left out until a later call
    // finds it loaded.
    if (!overlay.visible || !image?.naturalWidth) continue;
    const box = placeOverlayBox(overlay, { width: image.naturalWidth, height: image.naturalHeight }, width, height);
    const logo = paintingOfImage(`logo ${overlay.id}`, image, box.w, box.h);
    items.push({ source: painted(logo), box, fit: "fill", opacity: Math.max(0, overlay.opacity) });
  }
  return { items, paintings };
}

/** The name of a source's track in the mixer. */
export const sourceName = (id: string) => `track ${id}`;
