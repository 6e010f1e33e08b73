import type { StillPage } from "./still-page.ts";

/** Numbers by which elements are sorted for painting. */
type Order = readonly [number, number, number, number];

interface Painted {
  element: Element;
  order: Order;
  /** Whether this stands for the element's whole layer, and not just for the element. */
  isLayer: boolean;
}

/** What each layer paints, from back to front. The one for null doesn't move. */
export function paintingOrder(page: StillPage) {
  const painted = new Map<Element | null, Painted[]>([null, ...page.tracks.keys()].map((layer) => [layer, []]));
  const add = (element: Element, layer: Element | null, isLayer: boolean) =>
    painted.get(layer)?.push({ element, order: orderIn(page, element, layer), isLayer });
  for (const element of page.elements) {
    add(element, page.layerOf(element), false);
    if (page.tracks.has(element)) add(element, page.layerOf(element.parentElement), true);
  }
  for (const parts of painted.values()) parts.sort((one, other) => byOrder(one.order, other.order));
  return painted;
}

const byOrder = (one: Order, other: Order) => {
  const index = one.findIndex((number, at) => number !== other[at]);
  return index < 0 ? 0 : (one[index] ?? 0) - (other[index] ?? 0);
};

function orderIn(page: StillPage, element: Element, layer: Element | null): Order {
  const { root, body } = page;
  const own = page.numberOf(element);
  if (element === root || element === body || element === layer) return [-1, 0, own, own];
  let outermost: Element | null = null;
  for (let at: Element | null = element; at && at !== (layer ?? body) && at !== root; at = at.parentElement)
    if (isStackingRoot(page, at)) outermost = at;
  if (!outermost) return [1, 0, own, own];
  const z = parseInt(page.styleOf(outermost).zIndex) || 0;
  return [z < 0 ? 0 : z > 0 ? 3 : 2, z, page.numberOf(outermost), own];
}

/** Whether an element is painted as one with everything in it. */
function isStackingRoot(page: StillPage, element: Element) {
  const { position, opacity, transform, filter, isolation, zIndex } = page.styleOf(element);
  const parent = element.parentElement && page.styleOf(element.parentElement).display;
  return (
    page.tracks.has(element) ||
    position !== "static" ||
    opacity !== "1" ||
    transform !== "none" ||
    filter !== "none" ||
    isolation === "isolate" ||
    (zIndex !== "auto" && /flex|grid/.test(parent ?? ""))
  );
}
