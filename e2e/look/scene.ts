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

/** The element that cuts and scrolls this one, which for an absolutely placed one isn't always its parent. */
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

export interface Sight {
  /** The part of a box that can be seen, unless something covers it. */
  box: Box;
  /** The element that cuts off what no scrolling brings back. The page's root stands for the window. */
  cut: Element | undefined;
  /** Elements around it that can be scrolled up and down. */
  scrollers: Element[];
}

/** How far scrolling can bring something to each side. */
interface Way {
  left: number;
  right: number;
  up: number;
  down: number;
}

const scrolls = (overflow: string) => overflow === "auto" || overflow === "scroll";

function wayIn(scroller: Element, x: boolean, y: boolean): Way {
  const { scrollWidth, clientWidth, scrollHeight, clientHeight, scrollLeft, scrollTop } = scroller;
  const [width, height] = [scrollWidth - clientWidth, scrollHeight - clientHeight];
  const passed = styleOf(scroller).direction === "rtl" ? width + scrollLeft : scrollLeft;
  return {
    left: x ? width - passed : 0,
    right: x ? passed : 0,
    up: y ? height - scrollTop : 0,
    down: y ? scrollTop : 0,
  };
}

/** Whether everything in an element comes into sight otherwise: moved by hand, or as tabs between arrows. */
const isMoved = (holder: Element) =>
  /none|pinch-zoom/.test(styleOf(holder).touchAction) ||
  (!!holder.querySelector("[role=tablist]") &&
    [...(holder.parentElement?.children ?? [])].some((beside) => beside.matches("button") && isSeen(beside)));
const everywhere: Way = { left: Infinity, right: Infinity, up: Infinity, down: Infinity };

export const scrollsPage = (overflow: "overflowX" | "overflowY") =>
  ![document.documentElement, document.body].some((root) => /hidden|clip/.test(styleOf(root)[overflow]));

/** Follows a box, such as a line of text in `element`, through all that hold it, up to the window. */
export function sightOf(element: Element, whole: Box, from: Element | null = containerOf(element)): Sight {
  let box = whole;
  let cut: Element | undefined;
  let outermost = element;
  const scrollers: Element[] = [];
  const way: Way = { left: 0, right: 0, up: 0, down: 0 };
  const goOn = (more: Way) => {
    for (const side of ["left", "right", "up", "down"] as const) way[side] += more[side];
  };
  const pass = (frame: Box, by: Element) => {
    const isOut =
      whole.right - frame.right > way.left + 1 ||
      frame.left - whole.left > way.right + 1 ||
      whole.bottom - frame.bottom > way.up + 1 ||
      frame.top - whole.top > way.down + 1;
    if (isOut) cut ??= by;
    box = common(box, frame);
  };
  for (let holder = from; holder && !isRoot(holder); holder = containerOf(holder)) {
    outermost = holder;
    const { overflowX, overflowY, display } = styleOf(holder);
    const [isOpenX, isOpenY] = [overflowX === "visible", overflowY === "visible"];
    if ((isOpenX && isOpenY) || display === "inline" || display === "contents") continue;
    if (scrolls(overflowY) && holder.scrollHeight > holder.clientHeight) scrollers.push(holder);
    goOn(isMoved(holder) ? everywhere : wayIn(holder, scrolls(overflowX), scrolls(overflowY)));
    const { left, right, top, bottom } = holder.getBoundingClientRect();
    pass(
      {
        left: isOpenX ? -Infinity : left,
        right: isOpenX ? Infinity : right,
        top: isOpenY ? -Infinity : top,
        bottom: isOpenY ? Infinity : bottom,
      },
      holder,
    );
  }
  const page = document.scrollingElement;
  if (page && styleOf(outermost).position !== "fixed")
    goOn(wayIn(page, scrollsPage("overflowX"), scrollsPage("overflowY")));
  pass(windowBox(), document.documentElement);
  return { box, cut, scrollers };
}

/** The way to an element as in the sources: the components around it, then the element. */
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

export const called = (element: Element) =>
  element === document.documentElement
    ? "the window"
    : [wordsOf(element), `(${pathOf(element)})`].filter(Boolean).join(" ");
