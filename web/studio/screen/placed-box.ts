/*
 * Turns pointer and key presses on a box into new boxes in the units of `studioFrame`, and hands
 * them to `placing.move`. The component keeps no position of its own: it reads the box from
 * `placing` when a press begins. Dragging and keys share `resizedInShape` for the size, and
 * `#move` for the limits of the stage.
 */
import { ChangeDetectionStrategy, Component, ElementRef, inject, Input, type OnDestroy } from "@angular/core";
import { type Box, type Handle, handles, type Point, resized } from "../../core/boxes.ts";
import { clamp } from "../../core/clamp.ts";
import { followPointer } from "../../core/follow-pointer.ts";
import { arrows } from "../../core/keys.ts";
import { type Placing, studioFrame } from "../programme/studio-frame.ts";

const least = 40;
const step = 8;
const farStep = 40;

/** Something on the stage that can be moved and resized, by pointer and keys. Its content shows what it looks like. */
@Component({
  selector: "placed-box",
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `
    <ng-content />
    @if (!placing.isFixed) {
      @for (handle of handles; track handle) {
        <i [class]="'handle ' + handle" [attr.data-handle]="handle"></i>
      }
    }
  `,
  styleUrls: ["../handles.css", "./placed-box.css"],
  host: {
    tabindex: "0",
    role: "group",
    "aria-roledescription": "movable",
    "[attr.aria-label]":
      "placing.name + (placing.isFixed ? ': arrows move it' : ': arrows move it, plus and minus resize it')",
    "(pointerdown)": "hold($event)",
    "(keydown)": "press($event)",
  },
})
export class PlacedBox implements OnDestroy {
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly handles = handles;
  @Input({ required: true }) placing!: Placing;
  /**
   * Kept so that a drag still going on ends with the component.
   */
  #following: AbortController | null = null;

  ngOnDestroy() {
    this.#following?.abort();
  }

  hold(event: PointerEvent) {
    if (event.button !== 0 || !event.isPrimary) return;
    // Only the handles carry this attribute. A press anywhere else gives undefined and moves the
    // box.
    const handle = (event.target as HTMLElement).dataset["handle"] as Handle | undefined;
    // The box at the time of the press. Every step of the drag is reckoned from it, not from the
    // step before.
    const { box } = this.placing;
    // Stage units per pixel on the screen: with a parent half as wide as the frame, one pixel
    // counts as two units.
    const scale = studioFrame.width / (this.#host.parentElement?.clientWidth ?? studioFrame.width);
    this.#host.setPointerCapture(event.pointerId);
    this.#following = followPointer(event, ({ x, y }) => {
      const by = { x: x * scale, y: y * scale };
      this.#move(
        handle ? resizedInShape(box, handle, by, this.placing.shape) : { ...box, x: box.x + by.x, y: box.y + by.y },
      );
    });
  }

  press(event: KeyboardEvent) {
    const { box, shape, isFixed } = this.placing;
    const arrow = arrows[event.key];
    const far = event.shiftKey ? farStep : step;
    // Where a plus is typed with Shift, it takes the far step.
    const growth = { "+": far, "-": -far }[event.key];
    if (arrow) this.#move({ ...box, x: box.x + arrow[0] * far, y: box.y + arrow[1] * far });
    else if (growth && !isFixed) this.#move(resizedInShape(box, "se", { x: growth, y: growth }, shape));
    else return;
    event.preventDefault();
  }

  /** Moves the box. A part of it always stays on the stage. */
  #move(box: Box) {
    // A box 200 wide can go left to x = -160, which leaves 40 units of it in sight. The right side
    // and the height follow the same rule.
    this.placing.move({
      ...box,
      x: clamp(box.x, least - box.width, studioFrame.width - least),
      y: clamp(box.y, least - box.height, studioFrame.height - least),
    });
  }
}

/** A resized box. Corners keep its shape. With a `shape` of its own, sides do, too, and the opposite one stays. */
export function resizedInShape(start: Box, handle: Handle, by: Point, shape?: number) {
  const box = resized(start, handle, by, { least: { width: least, height: least }, keepsShape: true });
  // Corners have names of two letters, such as "se".
  if (shape === undefined || handle.length === 2) return box;
  const isUpright = handle === "n" || handle === "s";
  // With a shape of 2, pulling "s" to a height of 100 makes the width 200, and pulling "e" to a
  // width of 200 makes the height 100. The new length grows to the right or downwards, as x and y
  // stay.
  return isUpright ? { ...box, width: box.height * shape } : { ...box, height: box.width / shape };
}
