// What lies over something else, and whether that is a fault. Runs in the browser.
import { colourOf } from "./colours.ts";
import { areaOf, type Box, common, type Sight, styleOf, windowBox } from "./scene.ts";

/** Things that people open, move or draw on, which cover what lies below on purpose. */
const opened =
  ".cdk-overlay-container, [popover], dialog, [role=dialog], [role=alertdialog], [role=menu], [role=listbox], [role=tooltip], [role=alert], [role=status], [floating], canvas";

const closes = "[mat-dialog-close], [aria-label^=Close i], [title^=Close i]";

/** Whether something lies over another because somebody opened it. */
export function coversOnPurpose(cover: Element, covered: Element) {
  for (let layer: Element | null = cover; layer && !layer.contains(covered); layer = layer.parentElement) {
    if (layer.matches(opened)) return true;
    const { position, touchAction, backgroundColor } = styleOf(layer);
    if (/none|pinch-zoom/.test(touchAction)) return true; // it is drawn on, or moved
    if (position !== "absolute" && position !== "fixed") continue;
    if (layer.querySelector(closes)) return true;
    const isSheet = areaOf(common(layer.getBoundingClientRect(), windowBox())) > innerWidth * innerHeight * 0.45;
    if (isSheet && colourOf(backgroundColor).alpha > 0.1) return true;
  }
  return false;
}

/** Whether scrolling brings a box out from under what covers it. */
export function comesOut(box: Box, { scrollers }: Sight, cover: Element) {
  const over = cover.getBoundingClientRect();
  const all = [...scrollers, ...(document.scrollingElement ? [document.scrollingElement] : [])];
  return all.some((scroller) => {
    const isPage = scroller === document.scrollingElement;
    const { overflowY } = styleOf(scroller);
    if (isPage && overflowY === "hidden") return false;
    if (scroller.contains(cover) && !staysInPlace(cover, scroller)) return false;
    const frame = isPage ? windowBox() : scroller.getBoundingClientRect();
    const below = scroller.scrollHeight - scroller.clientHeight - scroller.scrollTop;
    const up = box.bottom - over.top;
    const down = over.bottom - box.top;
    return (
      (up <= below && box.top - up >= frame.top) || (down <= scroller.scrollTop && box.bottom + down <= frame.bottom)
    );
  });
}

function staysInPlace(element: Element, scroller: Element) {
  for (let part: Element | null = element; part && part !== scroller; part = part.parentElement)
    if (["fixed", "sticky"].includes(styleOf(part).position)) return true;
  return false;
}
