import { setAll } from "./object-view.ts";

const shrinking = 0.95;
const smallest = 0.02;

/**
 * A copy of a box on the page for a picture, in which nobody can scroll: text that the box cuts off is drawn smaller
 * until all of it fits.
 */
export function shrunkBox(drawn: SVGElement) {
  const copy = drawn.cloneNode(true) as SVGElement;
  const box = copy.firstElementChild as HTMLElement;
  const [x = 0, y = 0, width = 0, height = 0] = ["x", "y", "width", "height"].map((side) =>
    Number(drawn.getAttribute(side)),
  );
  box.style.overflow = "hidden";
  drawn.after(copy); // it has a size only on the page
  let scale = 1;
  while (box.scrollHeight > box.clientHeight && scale > smallest) {
    scale *= shrinking;
    setAll(copy, { width: width / scale, height: height / scale });
  }
  copy.remove();
  const transform = `translate(${String(x)} ${String(y)}) scale(${String(scale)})`;
  if (scale < 1) setAll(copy, { x: 0, y: 0, transform });
  return copy;
}
