/*
 * Turns a press on the tile into a drag, reports the group under the pointer as it changes, and at
 * the end the group where the tile was dropped. A press becomes a drag only after a few pixels;
 * the class `isDragged` holds that state for both the move and the finish step. Pointer events are
 * handled outside Angular's zone, which is entered just to emit.
 */
import { DestroyRef, Directive, ElementRef, EventEmitter, inject, Input, NgZone, Output } from "@angular/core";
import type { Point } from "../../core/boxes.ts";
import { followPointer } from "../../core/follow-pointer.ts";
import { GridPlace } from "./grid-place.ts";

const leastDrag = 5;

/** Lets my tile be dragged to another group. Elements of a group have its id in `data-group`. */
@Directive({ selector: "[walk]" })
export class Walk {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #place = inject(GridPlace);
  readonly #zone = inject(NgZone);
  @Input({ required: true, alias: "walk" }) canWalk = false;
  /** Emits the group under the pointer, or null; `arrived` emits the one where it was released. */
  @Output() readonly over = new EventEmitter<string | null>();
  @Output() readonly arrived = new EventEmitter<string>();

  constructor() {
    const end = new AbortController();
    inject(DestroyRef).onDestroy(() => {
      end.abort();
    });
    // Pointer moves come in quick succession; inside the zone, each of them would set off change
    // detection.
    this.#zone.runOutsideAngular(() => {
      this.#element.addEventListener("pointerdown", (event) => this.#down(event, end.signal), { signal: end.signal });
    });
  }

  #down(start: PointerEvent, ended: AbortSignal) {
    // Only the primary button starts a drag, and controls inside the tile keep their own presses.
    if (!this.canWalk || start.button !== 0 || (start.target as Element).closest("button, input, a")) return;
    const { style, classList } = this.#element;
    let group: string | null = null;
    let lifted = { x: 0, y: 0 };
    // The pointer's way alone, without the offset in `lifted`, kept for the moment when the tile
    // is no longer lifted.
    let way = "";
    const isDragged = () => classList.contains("isDragged");

    const move = ({ x, y }: Point, event: PointerEvent) => {
      if (!isDragged() && Math.hypot(x, y) < leastDrag) return;
      if (!isDragged()) {
        classList.add("isDragged");
        lifted = this.#lift();
        this.#element.setPointerCapture(event.pointerId);
      }
      style.translate = `${String(lifted.x + x)}px ${String(lifted.y + y)}px`;
      way = `${String(x)}px ${String(y)}px`;
      const below = document.elementsFromPoint(event.clientX, event.clientY);
      // Goes through all elements at this point from the top down and takes the first id found on
      // one of them or its ancestors.
      const over = below.map((element) => element.closest<HTMLElement>("[data-group]")?.dataset["group"]).find(Boolean);
      // An unchanged group ends the step here, so listeners hear of changes only. Null and
      // undefined both mean no group and have to be made equal first.
      if (over === (group ?? undefined)) return;
      group = over ?? null;
      this.#zone.run(() => {
        this.over.emit(group);
      });
    };
    const finish = (isDrop: boolean) => {
      following.abort();
      // A press that stayed under the least distance has lifted nothing and emitted nothing, so
      // there is nothing to undo.
      if (!isDragged()) return;
      classList.remove("isDragged");
      this.#element.popover = null;
      // Without the popover the tile is laid out in its usual place again, so the offset from
      // lifting must go or the tile would jump.
      style.translate = way;
      this.#place.release();
      this.#zone.run(() => {
        this.over.emit(null);
        if (isDrop && group) this.arrived.emit(group);
      });
    };
    const following = followPointer(start, move, finish);
    const { signal } = following;
    // Bound to the drag's own signal, so that this listener goes with the drag; otherwise every
    // press would leave one behind until the directive is destroyed.
    ended.addEventListener("abort", () => following.abort(), { signal });
    document.addEventListener(
      "keydown",
      ({ key }) => {
        if (key === "Escape") finish(false);
      },
      { signal },
    );
  }

  /** Lifts the tile above everything else, as the area would cut it off. Returns what puts it back. */
  #lift() {
    // Becoming a popover changes how the tile is positioned, so it is measured before and after.
    // If it jumps from x 200 to 500, the result is -300, which `move` adds to the pointer's way.
    const before = this.#element.getBoundingClientRect();
    this.#element.popover = "manual";
    this.#element.showPopover?.();
    const { x, y } = this.#element.getBoundingClientRect();
    return { x: before.x - x, y: before.y - y };
  }
}
