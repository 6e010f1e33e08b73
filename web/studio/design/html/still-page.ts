import type { Track } from "../../mix/moving-picture.ts";
import type { SceneBox } from "../../mix/scene.ts";

/** A document without its animations, to be measured. Each element with a track is a layer. */
export class StillPage {
  readonly root: HTMLElement;
  readonly body: HTMLElement;
  readonly elements: readonly HTMLElement[];
  readonly tracks: ReadonlyMap<Element, Track>;
  readonly #numbers: ReadonlyMap<Element, number>;
  readonly #styles: ReadonlyMap<Element, CSSStyleDeclaration>;
  readonly #frame: DOMRect;

  constructor(page: Document, tracks: ReadonlyMap<Element, Track>) {
    this.root = page.documentElement;
    this.body = page.body;
    this.tracks = tracks;
    this.elements = [...page.querySelectorAll<HTMLElement>("*")];
    this.#numbers = new Map(this.elements.map((element, at) => [element, at]));
    freeze(this.elements, tracks);
    this.#styles = new Map(this.elements.map((element) => [element, getComputedStyle(element)]));
    this.#frame = this.root.getBoundingClientRect();
  }

  /** An element's index in the document. */
  numberOf = (element: Element) => this.#numbers.get(element) ?? 0;

  styleOf = (element: Element) => this.#styles.get(element) as CSSStyleDeclaration;

  /** A rectangle of the window as an area of the page. */
  boxOf = ({ left, top, width, height }: DOMRect): SceneBox => ({
    x: left - this.#frame.left,
    y: top - this.#frame.top,
    w: width,
    h: height,
  });

  /** The layer with which an element moves: itself or the nearest around it; null if nothing moves. */
  layerOf(element: Element | null) {
    for (let at = element; at; at = at.parentElement) if (this.tracks.has(at)) return at;
    return null;
  }
}

/** Stops all animations where elements are without them. */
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
