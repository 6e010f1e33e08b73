/*
 * Turns a laid-out document, whose animated elements have tracks, into a tree of moving layers
 * that hold still pictures. The tree comes first, without images; then the painting order deals
 * the elements out into pictures, and each gets an area and a resolution. Images are drawn only
 * once their number and size are known to be within the limits. They are put into place objects
 * that the tree already holds, so it is complete only when the promise resolves.
 */
import { markupOf } from "../../../core/markup/markup-of.ts";
import { type MovingLayer, type MovingPicture, type Track, valuesPerSample } from "../../mix/moving-picture.ts";
import type { SceneBox } from "../../mix/scene.ts";
import { paintingOrder } from "./painting-order.ts";
import { StillPage } from "./still-page.ts";
import { svgPicture } from "./svg-picture.ts";

const mostPictures = 48;
/**
 * Counted with 4 bytes for each pixel. A picture of 1920 by 1080 takes about 8.3 million, so 20 of
 * them fit and 21 don't.
 */
const mostBytes = 160 * 1024 * 1024;
/** Space around what is drawn, for shadows and the like. */
const margin = 40;
const largestSide = 4096;

export interface Layout {
  /** In pixels. */
  width: number;
  height: number;
  /** Pixels for one of the design's. */
  scale: number;
}

/** Takes a document apart into moving layers, each with still pictures in it; null when there are too many. */
export async function layeredPicture(
  document: Document,
  tracks: ReadonlyMap<Element, Track>,
  { width, height, scale }: Layout,
): Promise<Omit<MovingPicture, "name"> | null> {
  const layout = { width: width / scale, height: height / scale };
  const page = new StillPage(document, tracks);
  const layers = layersOf(page);
  const pictures = fill(layers, page);
  if (pictures.length > mostPictures) return null;

  // A group counts as one more picture of the full size, on top of the pictures in it.
  let bytes = 4 * width * height * [...layers.values()].filter(({ isGroup }) => isGroup).length;
  const drawn = pictures.flatMap(({ layer, elements, place }) => {
    const view = viewOf(elements.flatMap(rectsOf).map(page.boxOf), layout, layer !== null);
    // Without an area nothing is drawn, and the place stays in its layer with no image.
    if (!view) return [];
    const zoom = Math.min(2, zoomOf(page, layer));
    // A layer that grows is drawn larger so that it stays sharp, but at most twice as large. A
    // view 5000 wide at scale 1 is drawn at about 0.82, to keep within the largest side.
    const resolution = Math.min(scale * zoom, largestSide / view.w, largestSide / view.h);
    const size = { width: Math.ceil(view.w * resolution), height: Math.ceil(view.h * resolution) };
    // Whole pixels rarely fit the view, so the box grows with them: 101 wide at 0.5 gives 51
    // pixels, which cover 102. With the old box the picture would be squeezed a little.
    place.box = { ...view, w: size.width / resolution, h: size.height / resolution };
    bytes += 4 * size.width * size.height;
    const markup = markupWith(page.root, new Set(elements.map(page.numberOf)), layer);
    return [{ place, picture: { markup, layout, view: place.box, ...size } }];
  });
  if (bytes > mostBytes) return null;

  await Promise.all(
    drawn.map(async ({ place, picture }) => {
      place.image = await svgPicture(picture);
    }),
  );
  // The last sample lies one step before the count: 11 samples at 100 ms end at 1000. One track
  // that repeats is enough to make it endless.
  const end = Math.max(
    ...[...tracks.values()].map(({ samples, step, loop }) =>
      loop ? Infinity : (samples.length / valuesPerSample - 1) * step,
    ),
  );
  return { width, height, scale, end, root: layers.get(null) as MovingLayer };
}

/** The layers of a page, without pictures. The one for null doesn't move, and holds all others. */
function layersOf(page: StillPage) {
  const layers = new Map<Element | null, MovingLayer>([
    [null, { track: null, origin: { x: 0, y: 0 }, clips: [], isGroup: false, items: [] }],
  ]);
  for (const [element, track] of page.tracks) {
    const box = page.boxOf(element.getBoundingClientRect());
    // The computed origin is in pixels from the corner of the element's box. For a box at x = 100,
    // an origin of 50px is 150 on the page.
    const [x = 0, y = 0] = page.styleOf(element).transformOrigin.split(" ").map(parseFloat);
    layers.set(element, {
      track,
      origin: { x: box.x + x, y: box.y + y },
      items: [],
      clips: clipsOf(page, element),
      isGroup: false,
    });
  }
  return layers;
}

/** The boxes around an element that hide whatever leaves them. */
function clipsOf(page: StillPage, element: Element) {
  const { root, body } = page;
  const clips: MovingLayer["clips"][number][] = [];
  // Ends after the nearest moving ancestor, whose own clip still counts. Those further out belong
  // to that ancestor's layer, which has its own list. The outermost clip comes first.
  for (let outer = element.parentElement; outer && outer !== body && outer !== root; outer = outer.parentElement) {
    const style = page.styleOf(outer);
    if (/hidden|clip|scroll|auto/.test(style.overflow)) {
      const [left, top, right, bottom] = (["Left", "Top", "Right", "Bottom"] as const).map((side) =>
        parseFloat(style[`border${side}Width`]),
      ) as [number, number, number, number];
      const { x, y, w, h } = page.boxOf(outer.getBoundingClientRect());
      // Content is cut off inside the border, where the corner is tighter: a radius of 12 with a
      // border of 2 leaves 10.
      const radius = Math.max(0, parseFloat(style.borderTopLeftRadius) - Math.max(left, top));
      clips.unshift({ x: x + left, y: y + top, w: w - left - right, h: h - top - bottom, radius });
    }
    if (page.tracks.has(outer)) break;
  }
  return clips;
}

interface StillPicture {
  layer: Element | null;
  elements: Element[];
  /** Its picture once that is drawn, and where it lies in its layer. */
  place: { image: ImageBitmap | null; box: SceneBox };
}

/** Puts the pictures into their layers. Elements between two moving layers become one picture. */
function fill(layers: ReadonlyMap<Element | null, MovingLayer>, page: StillPage) {
  const pictures: StillPicture[] = [];
  for (const [element, painted] of paintingOrder(page)) {
    const layer = layers.get(element) as MovingLayer;
    let elements: Element[] | null = null;
    for (const part of painted) {
      // A moving layer ends the current picture, as what is painted later has to lie above it.
      // From A, B, a layer and C come a picture of A and B, the layer, and a picture of C.
      if (part.isLayer) {
        layer.items.push(layers.get(part.element) as MovingLayer);
        elements = null;
      } else if (elements) elements.push(part.element);
      else {
        // The same object goes into the list and into the layer, so an image set on it later
        // appears in the tree.
        const place = { image: null, box: { x: 0, y: 0, w: 0, h: 0 } };
        elements = [part.element];
        pictures.push({ layer: element, elements, place });
        layer.items.push(place);
      }
    }
    // Several pictures that overlap must fade as one, or the lower would show through the upper. A
    // single picture can simply be drawn with the layer's opacity.
    layer.isGroup = layer.items.length > 1 && !!layer.track && leastOpacity(layer.track) < 1;
  }
  return pictures;
}

/** The size in which a layer is drawn: the largest that it gets. */
function zoomOf(page: StillPage, layer: Element | null): number {
  if (!layer) return 1;
  const track = page.tracks.get(layer);
  // Scales of nested layers multiply: 1.5 within 2 makes 3.
  return (track ? largestScale(track) : 1) * zoomOf(page, page.layerOf(layer.parentElement));
}

/** The areas of an element's own box and text. */
function rectsOf(element: Element) {
  // Text can stick out of its element's box, so it is measured by itself. Child elements are left
  // out, as they may belong to another picture.
  const words = [...element.childNodes].filter((node) => node.nodeType === Node.TEXT_NODE && node.nodeValue?.trim());
  return [element, ...words].map((node) => {
    if (node === element) return element.getBoundingClientRect();
    const range = element.ownerDocument.createRange();
    range.selectNodeContents(node);
    return range.getBoundingClientRect();
  });
}

/** The area to draw. A layer may come in from outside. */
function viewOf(
  boxes: readonly SceneBox[],
  layout: { width: number; height: number },
  isLayer: boolean,
): SceneBox | null {
  // A box without any size, as of an element that isn't displayed, would stretch the area to
  // wherever it happens to lie.
  const filled = boxes.filter(({ w, h }) => w || h);
  if (!filled.length) return null;
  const [outerWidth, outerHeight] = isLayer ? [layout.width, layout.height] : [0, 0];
  // With a page 400 wide, a layer's picture may reach from -400 to 800, anything else only from 0
  // to 400. A box at 10.5 begins at -30 in a layer and at 0 otherwise.
  const x = Math.max(-outerWidth, Math.floor(Math.min(...filled.map((box) => box.x)) - margin));
  const y = Math.max(-outerHeight, Math.floor(Math.min(...filled.map((box) => box.y)) - margin));
  const right = Math.min(
    layout.width + outerWidth,
    Math.ceil(Math.max(...filled.map((box) => box.x + box.w)) + margin),
  );
  const bottom = Math.min(
    layout.height + outerHeight,
    Math.ceil(Math.max(...filled.map((box) => box.y + box.h)) + margin),
  );
  return right > x && bottom > y ? { x, y, w: right - x, h: bottom - y } : null;
}

/** The whole document, with only these elements visible. */
function markupWith(root: Element, seen: ReadonlySet<number>, layer: Element | null) {
  const copy = root.cloneNode(true) as HTMLElement;
  const originals = [root, ...root.querySelectorAll("*")];
  // The copy is walked in the same order as the original, so that a position stands for the same
  // element in both, and for its number in the set. Hidden elements keep their space, so the rest
  // stays where it was laid out.
  for (const [at, element] of [copy, ...copy.querySelectorAll<HTMLElement>("*")].entries()) {
    element.style.setProperty("visibility", seen.has(at) ? "visible" : "hidden", "important");
    const original = originals[at];
    if (layer && original !== layer && original?.contains(layer))
      element.style.setProperty("overflow", "visible", "important"); // the painter cuts it off where it is then
  }
  for (const meta of copy.querySelectorAll("meta")) meta.remove();
  return markupOf(copy);
}

const eachSample = ({ samples }: Track) =>
  Array.from({ length: samples.length / valuesPerSample }, (_, at) =>
    samples.subarray(valuesPerSample * at, valuesPerSample * at + valuesPerSample),
  );
const leastOpacity = (track: Track) => Math.min(...eachSample(track).map(([, , , , , , opacity = 1]) => opacity));
/**
 * The lengths of both axes count, so a turn alone gives 1 and a quarter turn at double size gives
 * 2. It is never below 1: a layer that only shrinks is still drawn in full size.
 */
const largestScale = (track: Track) =>
  Math.max(1, ...eachSample(track).map(([a = 1, b = 0, c = 0, d = 1]) => Math.max(Math.hypot(a, b), Math.hypot(c, d))));
