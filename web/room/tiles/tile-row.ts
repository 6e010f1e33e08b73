/*
 * Keeps track of which tile the Tab key reaches, and moves the focus between tiles with the arrow
 * keys. A focused tile reports itself through the bubbling focusin event, so `enter` is the one
 * place that records a move, whether by key, click or script. Left and right follow document
 * order, while up and down go by the measured positions on screen.
 */
import { Directive, ElementRef, inject } from "@angular/core";

const tiles = "app-peer, app-me";

/** Makes the tiles inside one stop of the Tab key. Arrow keys go from one to the next. */
@Directive({ selector: "[tileRow]", host: { "(keydown)": "move($event)", "(focusin)": "enter($event)" } })
export class TileRow {
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  #current: Element | null = null;

  isStop(tile: Element) {
    // Before any focus, or once the remembered tile has left the document, the first tile takes
    // over, so Tab can still get in.
    if (!this.#current?.isConnected) this.#current = this.#host.querySelector(tiles);
    return tile === this.#current;
  }

  enter(event: FocusEvent) {
    this.#current = (event.target as Element).closest(tiles) ?? this.#current;
  }

  move(event: KeyboardEvent) {
    const target = event.target as HTMLElement;
    // Keys pressed on a control inside a tile keep their own meaning.
    if (!target.classList.contains("tile")) return;
    const all = [...this.#host.querySelectorAll(tiles)];
    const index = all.findIndex((tile) => tile.contains(target));
    const neighbour = (key: string) => {
      switch (key) {
        case "ArrowLeft":
          return all[index - 1];
        case "ArrowRight":
          return all[index + 1];
        case "ArrowUp":
          return nearest(target, all, -1);
        case "ArrowDown":
          return nearest(target, all, 1);
        default:
          return undefined;
      }
    };
    const next = neighbour(event.key);
    // At either end the index finds undefined, and the key keeps its default action, such as
    // scrolling.
    if (!next) return;
    event.preventDefault();
    next.querySelector<HTMLElement>(".tile")?.focus();
  }
}

/** The nearest tile in a row above or below. */
function nearest(from: Element, all: Element[], direction: 1 | -1) {
  const start = middle(from);
  const distance = (tile: Element) => Math.hypot(middle(tile).x - start.x, middle(tile).y - start.y);
  return all
    .filter((tile) => (middle(tile).y - start.y) * direction > 10)
    .sort((a, b) => distance(a) - distance(b))
    .at(0);
}

function middle(tile: Element) {
  const { x, y, width, height } = tile.getBoundingClientRect();
  return { x: x + width / 2, y: y + height / 2 };
}
