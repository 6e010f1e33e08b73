/// <reference lib="dom" />
/// <reference lib="dom.iterable" />
// Where things stand in the window, and who cuts or covers them. Runs in the browser.

export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export const widthOf = ({ left, right }: Box) => right - left;
export const heightOf = ({ top, bottom }: Box) => bottom - top;
export const areaOf = (box: Box) => Math.max(0, widthOf(box)) * Math.max(0, heightOf(box));
export const windowBox = (): Box => ({ left: 0, top: 0, right: innerWidth, bottom: innerHeight });
export const common = (a: Box, b: Box): Box => ({
  left: Math.max(a.left, b.left),
  top: Math.max(a.top, b.top),
  right: Math.min(a.right, b.right),
  bottom: Math.min(a.bottom, b.bottom),
});

const styles = new Map<Element, CSSStyleDeclaration>();
export function styleOf(element: Element) {
  const known = styles.get(element);
  if (known) return known;
  const style = getComputedStyle(element);
  styles.set(element, style);
  return style;
}

export const isSeen = (element: Element) =>
  element.checkVisibility({ opacityProperty: true, visibilityProperty: true, contentVisibilityAuto: true });

const isRoot = (element: Element) => element === document.body || element === document.documentElement;

/** The box by whose size and scrolling this one goes: an absolutely placed one escapes its parents. */
function containerOf(element: Element) {
  const { position } = styleOf(element);
  let parent = element.parentElement;
  if (position !== "absolute" && position !== "fixed") return parent;
  for (; parent && !isRoot(parent); parent = parent.parentElement) {
    const style = styleOf(parent);
    const holdsAll = [style.transform, style.translate, style.scale, style.rotate, style.filter, style.perspective];
    if (holdsAll.some((value) => value !== "none") || /paint|layout|strict|content/.test(style.contain)) return parent;
    if (position === "absolute" && style.position !== "static") return parent;
  }
  return null;
}

export interface Cut {
  by: Element;
  /** Nothing but this side of it is missing. */
  box: Box;
}

export interface Sight {
  /** What of a box can be seen, unless something covers it. */
  box: Box;
  /** Who takes away what no scrolling brings back. */
  cut: Cut | undefined;
  /** Those that can be scrolled up and down with it in them. */
  scrollers: Element[];
}

const scrolls = (overflow: string) => overflow === "auto" || overflow === "scroll";

/** Follows a box, such as a line of text in `element`, through all that hold it. */
export function sightOf(element: Element, whole: Box, from: Element | null = containerOf(element)): Sight {
  let box = whole;
  let cut: Cut | undefined;
  const scrollers: Element[] = [];
  const isFree = { x: false, y: false };
  for (let holder = from; holder && !isRoot(holder); holder = containerOf(holder)) {
    const { overflowX, overflowY, display } = styleOf(holder);
    if ((overflowX === "visible" && overflowY === "visible") || display === "inline" || display === "contents")
      continue;
    const frame = holder.getBoundingClientRect();
    if (scrolls(overflowX) && holder.scrollWidth > holder.clientWidth) isFree.x = true;
    if (scrolls(overflowY) && holder.scrollHeight > holder.clientHeight) {
      isFree.y = true;
      scrollers.push(holder);
    }
    const left = common(box, {
      ...box,
      ...(overflowX !== "visible" && { left: frame.left, right: frame.right }),
      ...(overflowY !== "visible" && { top: frame.top, bottom: frame.bottom }),
    });
    const isCut = (!isFree.x && widthOf(left) < widthOf(box) - 1) || (!isFree.y && heightOf(left) < heightOf(box) - 1);
    if (isCut) cut ??= { by: holder, box: frame };
    box = left;
  }
  return { box: common(box, windowBox()), cut, scrollers };
}

/** As an engineer finds it in the sources: the components around it, then the element. */
export function pathOf(element: Element) {
  const own = (part: Element) => {
    const ours = [...part.classList].filter((name) => !/^(ng-|mat-|mdc-|cdk-|_)/.test(name));
    const names = ours.length ? ours.slice(0, 2) : [...part.classList].slice(0, 1);
    return part.localName + (part.id ? `#${part.id}` : "") + names.map((name) => `.${name}`).join("");
  };
  const path = [own(element)];
  for (let parent = element.parentElement; parent && path.length < 4; parent = parent.parentElement)
    if (/^(?!mat-|cdk-).+-/.test(parent.localName) || (path.length === 1 && parent.classList.length))
      path.unshift(own(parent));
  return path.join(" ");
}

export function wordsOf(element: Element) {
  const text = element.getAttribute("aria-label") ?? (element instanceof HTMLElement ? element.innerText : "");
  return quoted(text || (element.getAttribute("title") ?? element.getAttribute("placeholder") ?? ""));
}

export function quoted(text: string) {
  const words = text.replace(/\s+/g, " ").trim();
  return words ? `"${words.length > 50 ? `${words.slice(0, 49)}…` : words}"` : "";
}

export const called = (element: Element) => [wordsOf(element), `(${pathOf(element)})`].filter(Boolean).join(" ");
