import type { MovingLayer, MovingPicture, Track } from "../../mix/moving-picture.ts";
import type { Box } from "../../mix/scene.ts";
import { markupOf, svgPicture } from "./svg-picture.ts";

const mostPictures = 48;
const mostBytes = 160 * 1024 * 1024;
/** Around what is drawn, for shadows and the like. */
const margin = 40;
const largestSide = 4096;

export interface Layout {
  /** In pixels. */
  width: number;
  height: number;
  /** Pixels for one of the design. */
  scale: number;
}

/** Numbers that say in which order elements are painted. */
type Order = readonly [number, number, number, number];
const byOrder = (one: Order, other: Order) => {
  const place = one.findIndex((number, at) => number !== other[at]);
  return place < 0 ? 0 : (one[place] ?? 0) - (other[place] ?? 0);
};

interface Place {
  element: Element;
  order: Order;
  /** It moves by itself. */
  layer: MovingLayer | null;
}

/** Takes a document apart into layers that move, each with pictures of what stands still in it; nothing when they are too many. */
export async function layeredPicture(
  page: Document,
  tracks: ReadonlyMap<Element, Track>,
  { width, height, scale }: Layout,
): Promise<Omit<MovingPicture, "name"> | null> {
  const layout = { width: width / scale, height: height / scale };
  const all = [...page.querySelectorAll<HTMLElement>("*")];
  const numbers = new Map<Element, number>(all.map((element, at) => [element, at]));
  const numberOf = (element: Element) => numbers.get(element) ?? 0;
  const { documentElement: root, body } = page;
  freeze(all, tracks);
  const styles = new Map<Element, CSSStyleDeclaration>(all.map((element) => [element, getComputedStyle(element)]));
  const styleOf = (element: Element) => styles.get(element) as CSSStyleDeclaration;
  const frame = root.getBoundingClientRect();
  const boxOf = ({ left, top, width, height }: DOMRect): Box => ({
    x: left - frame.left,
    y: top - frame.top,
    w: width,
    h: height,
  });

  const layers = new Map<Element | null, MovingLayer>([
    [null, { track: null, origin: { x: 0, y: 0 }, clips: [], isGroup: false, items: [] }],
  ]);
  for (const [element, track] of tracks) {
    const box = boxOf(element.getBoundingClientRect());
    const [x = 0, y = 0] = styleOf(element).transformOrigin.split(" ").map(parseFloat);
    layers.set(element, {
      ...{ track, origin: { x: box.x + x, y: box.y + y }, items: [] },
      ...{ clips: clipsOf(element), isGroup: false },
    });
  }

  function clipsOf(element: Element) {
    const clips: MovingLayer["clips"][number][] = [];
    for (let outer = element.parentElement; outer && outer !== body && outer !== root; outer = outer.parentElement) {
      const style = styleOf(outer);
      if (/hidden|clip|scroll|auto/.test(style.overflow)) {
        const [left, top, right, bottom] = (["Left", "Top", "Right", "Bottom"] as const).map((side) =>
          parseFloat(style[`border${side}Width`]),
        ) as [number, number, number, number];
        const { x, y, w, h } = boxOf(outer.getBoundingClientRect());
        const radius = Math.max(0, parseFloat(style.borderTopLeftRadius) - Math.max(left, top));
        clips.unshift({ x: x + left, y: y + top, w: w - left - right, h: h - top - bottom, radius });
      }
      if (tracks.has(outer)) break;
    }
    return clips;
  }

  const layerOver = (element: Element | null): Element | null => {
    for (let at = element; at; at = at.parentElement) if (tracks.has(at)) return at;
    return null;
  };

  /** Elements that are painted as one, whatever lies around them. */
  const isStackingRoot = (element: Element) => {
    const { position, opacity, transform, filter, isolation, zIndex } = styleOf(element);
    const parent = element.parentElement && styleOf(element.parentElement).display;
    return (
      tracks.has(element) ||
      position !== "static" ||
      opacity !== "1" ||
      transform !== "none" ||
      filter !== "none" ||
      isolation === "isolate" ||
      (zIndex !== "auto" && /flex|grid/.test(parent ?? ""))
    );
  };

  const orderIn = (element: Element, layer: Element | null): Order => {
    const own = numberOf(element);
    if (element === root || element === body || element === layer) return [-1, 0, own, own];
    let outermost: Element | null = null;
    for (let at: Element | null = element; at && at !== (layer ?? body) && at !== root; at = at.parentElement)
      if (isStackingRoot(at)) outermost = at;
    if (!outermost) return [1, 0, own, own];
    const z = parseInt(styleOf(outermost).zIndex) || 0;
    return [z < 0 ? 0 : z > 0 ? 3 : 2, z, numberOf(outermost), own];
  };

  const places = new Map<Element | null, Place[]>([...layers.keys()].map((layer) => [layer, []]));
  for (const element of all) {
    const layer = layerOver(element);
    places.get(layer)?.push({ element, order: orderIn(element, layer), layer: null });
    const own = tracks.has(element) && layers.get(element);
    const outer = layerOver(element.parentElement);
    if (own) places.get(outer)?.push({ element, order: orderIn(element, outer), layer: own });
  }

  const pictures: { layer: Element | null; elements: Element[]; place: { image: ImageBitmap | null; box: Box } }[] = [];
  for (const [element, entries] of places) {
    const layer = layers.get(element) as MovingLayer;
    let elements: Element[] | null = null;
    for (const entry of entries.sort((one, other) => byOrder(one.order, other.order))) {
      if (entry.layer) {
        layer.items.push(entry.layer);
        elements = null;
      } else if (elements) elements.push(entry.element);
      else {
        const place = { image: null, box: { x: 0, y: 0, w: 0, h: 0 } };
        elements = [entry.element];
        pictures.push({ layer: element, elements, place });
        layer.items.push(place);
      }
    }
    layer.isGroup = layer.items.length > 1 && !!layer.track && leastOpacity(layer.track) < 1;
  }
  if (pictures.length > mostPictures) return null;

  let bytes = 4 * width * height * [...layers.values()].filter(({ isGroup }) => isGroup).length;
  const drawn = pictures.flatMap(({ layer, elements, place }) => {
    const view = viewOf(elements.flatMap(rectsOf).map(boxOf), layout, layer !== null);
    if (!view) return [];
    const zoom = Math.min(2, zoomOf(layer));
    const resolution = Math.min(scale * zoom, largestSide / view.w, largestSide / view.h);
    const size = { width: Math.ceil(view.w * resolution), height: Math.ceil(view.h * resolution) };
    place.box = { ...view, w: size.width / resolution, h: size.height / resolution };
    bytes += 4 * size.width * size.height;
    const markup = markupWith(root, new Set(elements.map(numberOf)), layer);
    return [{ place, picture: { markup, layout, view: place.box, ...size } }];
  });
  if (bytes > mostBytes) return null;

  /** A layer that grows is drawn as large as it gets. */
  function zoomOf(element: Element | null): number {
    if (!element) return 1;
    const track = tracks.get(element);
    return (track ? largestScale(track) : 1) * zoomOf(layerOver(element.parentElement));
  }

  await Promise.all(
    drawn.map(async ({ place, picture }) => {
      place.image = await svgPicture(picture);
    }),
  );
  const end = Math.max(
    ...[...tracks.values()].map(({ samples, step, loop }) => (loop ? Infinity : (samples.length / 7 - 1) * step)),
  );
  return { width, height, scale, end, root: layers.get(null) as MovingLayer };
}

/** Everything stands as it does without its animations. */
function freeze(all: readonly HTMLElement[], tracks: ReadonlyMap<Element, Track>) {
  const set = (element: HTMLElement, values: Readonly<Record<string, string>>) => {
    for (const [name, value] of Object.entries(values)) element.style.setProperty(name, value, "important");
  };
  const upright = { transform: "none", translate: "none", scale: "none", rotate: "none", opacity: "1" };
  for (const element of all) {
    set(element, { animation: "none", transition: "none" });
    if (tracks.has(element)) set(element, upright);
  }
}

/** An element's own box, and its own words. */
function rectsOf(element: Element) {
  const words = [...element.childNodes].filter((node) => node.nodeType === Node.TEXT_NODE && node.nodeValue?.trim());
  return [element, ...words].map((node) => {
    if (node === element) return element.getBoundingClientRect();
    const range = element.ownerDocument.createRange();
    range.selectNodeContents(node);
    return range.getBoundingClientRect();
  });
}

/** What has to be drawn; a layer may come into the picture from outside. */
function viewOf(boxes: readonly Box[], layout: { width: number; height: number }, isLayer: boolean): Box | null {
  const filled = boxes.filter(({ w, h }) => w || h);
  if (!filled.length) return null;
  const [outerWidth, outerHeight] = isLayer ? [layout.width, layout.height] : [0, 0];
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

/** The whole document, in which only these elements are seen. */
function markupWith(root: Element, seen: ReadonlySet<number>, layer: Element | null) {
  const copy = root.cloneNode(true) as HTMLElement;
  const originals = [root, ...root.querySelectorAll("*")];
  for (const [at, element] of [copy, ...copy.querySelectorAll<HTMLElement>("*")].entries()) {
    element.style.setProperty("visibility", seen.has(at) ? "visible" : "hidden", "important");
    const original = originals[at];
    if (layer && original !== layer && original?.contains(layer))
      element.style.setProperty("overflow", "visible", "important"); // the painter cuts it off where it stands then
  }
  for (const meta of copy.querySelectorAll("meta")) meta.remove();
  return markupOf(copy);
}

const eachSample = ({ samples }: Track) =>
  Array.from({ length: samples.length / 7 }, (_, at) => samples.subarray(7 * at, 7 * at + 7));
const leastOpacity = (track: Track) => Math.min(...eachSample(track).map(([, , , , , , opacity = 1]) => opacity));
const largestScale = (track: Track) =>
  Math.max(1, ...eachSample(track).map(([a = 1, b = 0, c = 0, d = 1]) => Math.max(Math.hypot(a, b), Math.hypot(c, d))));
