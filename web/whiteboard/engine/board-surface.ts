import type { WbObject } from "../../../protocol/room/whiteboard.ts";
import type { BoardPictures } from "./board-pictures.ts";
import { drawingStyle } from "./box-view.ts";
import { drawObject, svgElement } from "./object-view.ts";
import { shrunkBox } from "./shrunk-box.ts";

/** How an object is held. What somebody else moves is half transparent, as nobody can take it. */
type Hold = "held" | "moved by another";

interface Drawn {
  element: SVGElement;
  place: number;
}

/**
 * Keeps the drawing in step with the objects. What is in somebody's hand lies on its own surface above the rest, so
 * that with thousands of strokes below only this one is painted anew.
 */
export class BoardSurface {
  readonly #objects: ReadonlyMap<string, WbObject>;
  readonly #pictures: BoardPictures;
  readonly #handOf: (id: string) => Hold | null;
  readonly #drawn = new Map<string, Drawn>();
  readonly #stale = new Set<string>();
  #layers: { all: SVGElement; inHand: SVGElement } | null = null;
  #frame = 0;
  /** Called after each drawing. */
  onDraw = () => {};

  constructor(objects: ReadonlyMap<string, WbObject>, pictures: BoardPictures, handOf: (id: string) => Hold | null) {
    this.#objects = objects;
    this.#pictures = pictures;
    this.#handOf = handOf;
  }

  attach(all: SVGElement, inHand: SVGElement) {
    const style = svgElement("style");
    style.textContent = drawingStyle;
    all.before(style);
    this.#layers = { all, inHand };
    this.refresh(this.#objects.keys());
  }

  detach() {
    cancelAnimationFrame(this.#frame);
    this.#frame = 0;
    this.#layers = null;
    this.#drawn.clear();
    this.#stale.clear();
  }

  /** The whole board in one drawing, including what is in a hand. */
  copy() {
    if (!this.#layers) return null;
    const { all, inHand } = this.#layers;
    const copy = all.ownerSVGElement?.cloneNode(true) as SVGSVGElement;
    copy.append(inHand.cloneNode(true));
    const boxes = [all, inHand].flatMap((layer) => [...layer.querySelectorAll<SVGElement>("foreignObject")]);
    for (const [index, box] of copy.querySelectorAll("foreignObject").entries())
      box.replaceWith(shrunkBox(boxes[index] ?? box));
    for (const element of copy.querySelectorAll(".wb-moved")) element.classList.remove("wb-moved");
    return copy;
  }

  elementOf(id: string) {
    return this.#drawn.get(id)?.element;
  }

  /** Draws these objects with the browser's next frame. */
  refresh(ids: Iterable<string>) {
    if (!this.#layers) return;
    for (const id of ids) this.#stale.add(id);
    this.#frame ||= requestAnimationFrame(() => this.draw());
  }

  draw() {
    cancelAnimationFrame(this.#frame);
    this.#frame = 0;
    const objects = [...this.#stale].flatMap((id) => this.#objects.get(id) ?? this.#remove(id));
    this.#stale.clear();
    for (const object of objects.sort((a, b) => placeOf(a) - placeOf(b))) this.#draw(object);
    this.onDraw();
  }

  #remove(id: string) {
    this.#drawn.get(id)?.element.remove();
    this.#drawn.delete(id);
    return [];
  }

  #draw(object: WbObject) {
    if (!this.#layers) return;
    const before = this.#drawn.get(object.id);
    const element = drawObject(object, this.#pictures, before?.element);
    const place = placeOf(object);
    this.#drawn.set(object.id, { element, place });
    const hand = this.#handOf(object.id);
    element.classList.toggle("wb-moved", hand === "moved by another");
    const layer = hand ? this.#layers.inHand : this.#layers.all;
    if (element.parentNode !== layer || place !== before?.place) this.#lay(element, place, layer);
  }

  /** Puts an element into its place in the order, which is nearly always on top. */
  #lay(element: SVGElement, place: number, layer: SVGElement) {
    let above: Element | null = null;
    for (let next = layer.lastElementChild; next; next = next.previousElementSibling) {
      if (next === element) continue;
      if ((this.#drawn.get(next.id)?.place ?? 0) <= place) break;
      above = next;
    }
    if (element.parentNode !== layer || element.nextElementSibling !== above) layer.insertBefore(element, above);
  }
}

/** The place in the order. What the room hasn't placed yet lies on top. */
const placeOf = ({ place = Infinity }: WbObject) => place;
