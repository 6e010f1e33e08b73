// Whether the window is used as it should be. Runs in the browser.
import { areaOf, called, common, heightOf, isSeen, scrollsPage, sightOf, styleOf, widthOf } from "./scene.ts";

const content = "img, video, canvas, iframe, svg, button, input, select, textarea, a, mat-icon";

export function* faultsOfWindow() {
  yield* blankPage();
  yield* sidewaysPage();
  for (const element of document.querySelectorAll<HTMLElement>("*")) {
    const { overflowX, overflowY } = styleOf(element);
    // Both values are joined so that one test covers both axes. Text fields scroll what is typed
    // into them, so they don't count.
    if (!/auto|scroll/.test(overflowX + overflowY) || !isSeen(element) || element.matches("textarea, input")) continue;
    yield* sidewaysBox(element);
    yield* smallBox(element);
  }
}

function* blankPage() {
  if (location.href === "about:blank" || document.body.innerText.trim()) return;
  if (![...document.querySelectorAll(content)].some(isSeen)) yield "the page is blank";
}

function* sidewaysPage() {
  const page = document.scrollingElement;
  if (!page || page.scrollWidth <= innerWidth + 1 || !scrollsPage("overflowX")) return;
  yield `the page scrolls ${String(page.scrollWidth - innerWidth)} px sideways${widest(document.body, innerWidth)}`;
}

/** Finds boxes that scroll sideways, unless their parts are laid out in a row. */
function* sidewaysBox(element: HTMLElement) {
  const extra = element.scrollWidth - element.clientWidth;
  const { overflowX, overflowY, display, flexDirection, gridAutoFlow } = styleOf(element);
  // Setting only `overflow-x: auto` turns a visible `overflow-y` into `auto` too, so such a box is
  // still looked at. One with `overflow-y: hidden` is left out.
  if (extra < 2 || !/auto|scroll/.test(overflowX) || !/auto|scroll/.test(overflowY)) return;
  // Flex boxes run in a row by default, so they are reported only when they form a column; other
  // boxes are, unless their grid flows by columns.
  if (/flex/.test(display) ? /row/.test(flexDirection) : /column/.test(gridAutoFlow)) return;
  const right = element.getBoundingClientRect().right;
  yield `${called(element)} scrolls ${String(extra)} px sideways${widest(element, right)}`;
}

function widest(root: Element, edge: number) {
  let most: Element | undefined;
  // Each box that reaches further raises the bar, and on a tie the first in the document stays.
  // With an edge at 400 and boxes ending at 420, 460 and 460, the second is named with 60 px.
  let right = edge + 1;
  for (const element of root.querySelectorAll("*")) {
    const box = element.getBoundingClientRect();
    if (box.width && box.right > right) [most, right] = [element, box.right];
  }
  return most ? `: ${called(most)} ends ${String(Math.round(right - edge))} px beyond its edge` : "";
}

/** Finds strips that scroll above a large empty place. */
function* smallBox(element: HTMLElement) {
  const hidden = element.scrollHeight - element.clientHeight;
  const { box } = sightOf(element, element.getBoundingClientRect());
  if (hidden < 40 || heightOf(box) > innerHeight / 4 || widthOf(box) < innerWidth / 2) return;
  // If nothing stands below the strip, the gap runs to the bottom of the window.
  let next = innerHeight;
  for (const other of document.querySelectorAll(content)) {
    if (element.contains(other) || !isSeen(other)) continue;
    const { box: seen } = sightOf(other, other.getBoundingClientRect());
    // Stretching the other box up to the top of the strip makes the two overlap only if they share
    // some width, so things below but beside the strip don't count.
    if (areaOf(seen) && seen.top >= box.bottom - 1 && areaOf(common({ ...seen, top: box.top }, box)))
      next = Math.min(next, seen.top);
  }
  // In a window 800 px high, a strip that ends at 150 with the next thing at 600 leaves 450 px and
  // is reported; with the next thing at 500 it isn't.
  if (next - box.bottom < innerHeight / 2) return;
  yield `${called(element)} shows ${String(Math.round(heightOf(box)))} px of ${String(element.scrollHeight)}, and the window is empty below it`;
}
