/*
 * Shows the design over a picture of the stream and turns presses on elements into moves, resizes
 * and turns. A press goes through `#pressed`, which settles what went before, and then `#follow`,
 * which only notes where the pointer is. Once per animation frame, `#catchUp` works out the
 * element's place from that and `#paint` draws it. The draft is written once, when the studio's
 * `endGesture` runs, so a whole drag is one step to undo. Places are parts of the frame, from 0 to
 * 1, while the pointer is measured in screen pixels.
 */
import {
  type AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  type DoCheck,
  type ElementRef,
  inject,
  Input,
  NgZone,
  viewChild,
} from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MatTooltip } from "@angular/material/tooltip";
import {
  angleTo,
  type Box,
  type Guide,
  type Handle,
  handles,
  middleOf,
  type Point,
  resized,
  snapped,
} from "../../../core/boxes.ts";
import { followPointer } from "../../../core/follow-pointer.ts";
import { Named } from "../../../core/look/named.ts";
import { clamp } from "../../../core/clamp.ts";
import { Composition } from "../../golive/composition.ts";
import { stacked } from "../design-draft.ts";
import { StreamElementsEngine } from "../elements-engine.ts";
import { reachOf, type StreamElement } from "../stream-element.ts";
import { StreamStudio } from "./stream-studio.ts";

type Place = Pick<StreamElement, "x" | "y" | "w" | "h" | "rotation">;

/** Pixels around the stage, for handles at its edge. */
const margin = 56;
/**
 * Applies before the zoom, so at a zoom of 0.5 the frame can still be 48 pixels wide.
 */
const leastWidth = 96;
/** Pixels on the screen within which a press isn't a drag. */
const clickRange = 3;
const snapRange = 6;
/**
 * In screen pixels, so zooming in allows smaller elements: 12 is about 0.019 of a frame that is
 * 640 wide, but half that at 1280.
 */
const leastSize = 12;
/** The part of the frame that an element must still cover. */
const inSight = 0.03;
const guideColour = "#e91e63";
const backdrop = "#0b1017";

/** The stream's frame as the audience will see it. Elements can be moved, resized and turned. */
@Component({
  selector: "design-stage",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon, MatIconButton, MatTooltip, Named],
  templateUrl: "./design-stage.html",
  styleUrls: ["../../handles.css", "./design-stage.css"],
})
export class DesignStage implements AfterViewInit, DoCheck {
  /** Says when changes get on air. */
  @Input({ required: true }) applies = "";
  readonly studio = inject(StreamStudio);
  readonly #composition = inject(Composition);
  readonly #zone = inject(NgZone);
  readonly viewport = viewChild.required<ElementRef<HTMLElement>>("viewport");
  readonly stage = viewChild.required<ElementRef<HTMLElement>>("stage");
  readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>("canvas");
  readonly #engine = new StreamElementsEngine(() => this.#requestFrame());
  readonly handles = handles;
  readonly zoomOptions = [0.5, 0.75, 1, 1.25, 1.5, 1.75, 2];
  readonly margin = margin;
  /** At 1, the frame fits into the window. */
  zoom = 1;
  /** The frame's width on the screen. */
  width = 640;
  showSafeArea = true;
  showGrid = false;
  snapEnabled = true;
  #snapshot: ImageBitmap | null = null;
  /**
   * The draft's list as last painted. `ngDoCheck` compares it by identity, which is enough because
   * each change of the draft makes a new list.
   */
  #drawn: readonly StreamElement[] = [];
  /**
   * The id of the frame that is asked for, or 0 if there is none.
   */
  #frame = 0;
  /** The element that the pointer is moving, at its current place. */
  #live: StreamElement | null = null;
  /**
   * Brings `#live` up to the last pointer position. It does nothing outside a gesture.
   */
  #catchUp: () => void = () => {};
  #guides: readonly Guide[] = [];

  constructor() {
    this.studio.replay = (id) => this.#engine.restartAnimations(id);
    inject(DestroyRef).onDestroy(() => {
      this.#engine.release();
      this.studio.endGesture(false);
      // Has to come after `endGesture`, which can ask for another frame.
      cancelAnimationFrame(this.#frame);
      this.#snapshot?.close();
    });
  }

  ngAfterViewInit() {
    // The observer also reports once at the start, which gives the frame its first real width.
    // `#fit` goes back into Angular's zone only if the width changes.
    this.#zone.runOutsideAngular(() => {
      const observer = new ResizeObserver(() => this.#fit());
      observer.observe(this.viewport().nativeElement);
    });
  }

  ngDoCheck() {
    if (this.#drawn !== this.studio.design.elements) this.#requestFrame();
  }

  /** The stream's picture below the design. */
  set snapshot(snapshot: ImageBitmap) {
    // The stage owns the bitmap it is given and frees the previous one, so each call needs a new
    // bitmap that nobody else closes.
    this.#snapshot?.close();
    this.#snapshot = snapshot;
    this.#requestFrame();
  }

  get elements() {
    return stacked(this.studio.design.elements);
  }

  focus() {
    this.stage().nativeElement.focus({ preventScroll: true });
  }

  setZoom(zoom: number) {
    this.zoom = clamp(zoom, 0.5, 2);
    this.#fit();
  }

  /** An element's place in words, for screen readers. */
  placeText({ x, y, w, h, rotation }: StreamElement) {
    const [left, top, width, height] = [x, y, w, h].map((part) => `${String(Math.round(100 * part))} %`);
    return `left ${left ?? ""}, top ${top ?? ""}, width ${width ?? ""}, height ${height ?? ""}, ${String(rotation)}°`;
  }

  /** Where an element's buttons are: above it, from the side that is nearer to the edge. */
  actionsPlace(element: StreamElement) {
    // `reach` counts from the element's middle to its sides. With the middle at x 0.8 and a reach
    // of 0.1, the buttons are placed about 10% from the right edge.
    const reach = reachOf(element);
    const [x, y] = [element.x + element.w / 2, element.y + element.h / 2];
    const percent = (part: number) => `${String(100 * part)}%`;
    const side = x > 0.5 ? { right: percent(1 - x - reach.width) } : { left: percent(x - reach.width) };
    return { ...side, bottom: percent(1 - y + reach.height) };
  }

  pressStage({ target, button }: PointerEvent) {
    this.focus();
    if (button === 0 && (target === this.stage().nativeElement || target === this.canvas().nativeElement))
      this.studio.select(null);
  }

  startMove(event: PointerEvent, { id }: StreamElement) {
    const element = this.#pressed(event, id);
    if (!element) return;
    const stage = this.#stageBox;
    const start = boxOn(stage, element);
    const others = this.studio.design.elements.filter((other) => other.visible && other.id !== id);
    // The frame itself is a target too. Its corner is set to 0, because the other boxes are
    // measured from the stage's corner and not from the window's.
    const targets = [{ ...stage, x: 0, y: 0 }, ...others.map((other) => boxOn(stage, other))];
    this.#follow(event, element, (by, { altKey }) => {
      // Counts from where the move began, not from the last place, so an element that has snapped
      // comes loose again once the pointer is far enough away.
      let place: Point = { x: start.x + by.x, y: start.y + by.y };
      if (this.snapEnabled && !altKey) {
        const { guides, ...drawn } = snapped({ ...start, ...place }, targets, snapRange);
        this.#guides = guides;
        place = drawn;
      } else this.#guides = [];
      return {
        x: clamp(place.x / stage.width, inSight - element.w, 1 - inSight),
        y: clamp(place.y / stage.height, inSight - element.h, 1 - inSight),
      };
    });
  }

  startResize(event: PointerEvent, { id }: StreamElement, handle: Handle) {
    const element = this.#pressed(event, id);
    if (!element) return;
    const stage = this.#stageBox;
    const start = boxOn(stage, element);
    const least = { width: leastSize, height: leastSize };
    this.#follow(event, element, (by, { shiftKey }) => {
      const box = resized(start, handle, by, { least, angle: element.rotation, keepsShape: !shiftKey });
      const [w, h] = [box.width / stage.width, box.height / stage.height];
      return { x: box.x / stage.width, y: box.y / stage.height, w, h };
    });
    // From here on the engine stretches the picture it has instead of painting one for each size.
    // `endGesture` ends this.
    this.#engine.beginInteractiveResize(id);
  }

  startRotate(event: PointerEvent, { id }: StreamElement) {
    const element = this.#pressed(event, id);
    if (!element) return;
    const stage = this.#stageBox;
    const middle = middleOf(boxOn(stage, element));
    this.#follow(event, element, (_, { clientX, clientY, shiftKey }) => {
      const angle = angleTo(middle, { x: clientX - stage.x, y: clientY - stage.y }) + 90; // 0 is straight up
      const even = 45 * Math.round(angle / 45);
      // With Shift the angle goes in steps of 15. Otherwise it is drawn to multiples of 45 from
      // less than 4 degrees away: 43 becomes 45, while 50 stays.
      const wished = shiftKey ? 15 * Math.round(angle / 15) : Math.abs(angle - even) < 4 ? even : angle;
      return { rotation: (Math.round(wished) + 360) % 360 };
    });
  }

  /** Takes back what the pointer is moving. Returns whether there was anything. */
  cancelGesture() {
    // Must be read first, as ending the gesture clears `#live`.
    const isMoving = this.#live !== null;
    this.studio.endGesture(false);
    return isMoving;
  }

  /** A copy, as a `DOMRect` has no fields of its own to spread. */
  get #stageBox(): Box {
    const { x, y, width, height } = this.stage().nativeElement.getBoundingClientRect();
    return { x, y, width, height };
  }

  /** The element that was pressed, with what was just typed or moved; null for a press that moves nothing. */
  #pressed(event: PointerEvent, id: string) {
    event.stopPropagation();
    event.preventDefault();
    if (event.button !== 0 || !event.isPrimary || !this.studio.canEdit) return null;
    // An earlier gesture is kept and written to the draft before the element is read below, or the
    // new gesture would start from an old place.
    this.studio.endGesture(true);
    this.focus(); // a field that is left tells its value
    this.studio.select(id);
    const element = this.studio.selected;
    return element?.locked ? null : element;
  }

  /** Lets the pointer change an element. Only the end changes the draft. */
  #follow(event: PointerEvent, element: StreamElement, change: (by: Point, pointer: PointerEvent) => Partial<Place>) {
    const { classList } = this.stage().nativeElement;
    let latest: { by: Point; pointer: PointerEvent } | null = null;
    const following = this.#zone.runOutsideAngular(() =>
      followPointer(
        event,
        (by, pointer) => {
          // Pointer events can come more often than frames, so only the last one is kept.
          latest = { by, pointer };
          this.#requestFrame();
        },
        (isLetGo) => this.studio.endGesture(isLetGo),
      ),
    );
    this.#catchUp = () => {
      if (!latest) return;
      const { by, pointer } = latest;
      // Counts only until the element has begun to move; later it can be brought back to its
      // start. A press that strays by 2 and 2 pixels, about 2.8 in all, is still a click.
      if (!this.#live && Math.hypot(by.x, by.y) < clickRange) return;
      this.#live = { ...element, ...change(by, pointer) };
      this.#place(this.#live);
      classList.add("is-moving");
      latest = null;
    };
    this.studio.endGesture = (isKept) => {
      // The last position may not have had its frame yet, and would be lost without this.
      if (isKept) this.#catchUp();
      following.abort();
      classList.remove("is-moving");
      // Put back before the draft is changed, so a second call, such as from `blur`, finds nothing
      // to end.
      this.studio.endGesture = () => {};
      this.#catchUp = () => {};
      const live = this.#live;
      this.#live = null;
      this.#guides = [];
      if (isKept && live) {
        // Only the place is passed on, so `data` in the draft stays as it is.
        const { id, x, y, w, h, rotation } = live;
        this.#zone.run(() => this.studio.design.update(id, { x, y, w, h, rotation }));
      } else this.#place(element);
      this.#engine.endInteractiveResize();
      this.#requestFrame();
    };
    this.#zone.runOutsideAngular(() => {
      addEventListener("blur", () => this.studio.endGesture(true), { signal: following.signal });
    });
  }

  /** Moves the box and its handles without redrawing the page. */
  #place(element: StreamElement) {
    const parts = this.stage().nativeElement.querySelectorAll<HTMLElement>(`[data-element="${element.id}"]`);
    for (const { style } of parts) {
      for (const side of ["x", "y", "w", "h"] as const) style.setProperty(`--${side}`, String(element[side]));
      style.setProperty("--angle", `${String(element.rotation)}deg`);
    }
  }

  #fit() {
    const { width, height } = this.viewport().nativeElement.getBoundingClientRect();
    if (!width || !height) return;
    // A window of 1000 by 600 leaves 888 by 488 inside the margins. The height allows a width of
    // about 868, which is the smaller one and counts.
    const fitting = Math.min(width - 2 * margin, (16 * (height - 2 * margin)) / 9);
    const wished = Math.max(leastWidth, fitting) * this.zoom;
    if (Math.abs(wished - this.width) > 0.1) {
      // A gesture measures the stage when it begins, so it can't go on once the size changes.
      this.studio.endGesture(true);
      this.#zone.run(() => (this.width = wished));
    }
    this.#requestFrame();
  }

  #requestFrame() {
    this.#frame ||= requestAnimationFrame(() => {
      // Cleared first, so that requests made during this frame get a next one.
      this.#frame = 0;
      this.#catchUp();
      this.#paint();
      if (this.#engine.hasAnimations) this.#requestFrame();
    });
  }

  #paint() {
    const canvas = this.canvas().nativeElement;
    const context = canvas.getContext("2d", { alpha: false });
    if (!context) return;
    const size = this.#snapshot ?? this.#composition.options;
    // Follows the screen's pixel density, but isn't finer than the stream: 640 at a density of 2
    // gives 1280 pixels, if the stream has that many.
    const width = Math.min(size.width, Math.round(this.width * Math.max(1, devicePixelRatio)));
    const height = Math.round((width * size.height) / size.width);
    // Setting a canvas's size clears it and resets its context, even if the size is the same.
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
    context.fillStyle = backdrop;
    context.fillRect(0, 0, width, height);
    if (this.#snapshot) context.drawImage(this.#snapshot, 0, 0, width, height);

    const live = this.#live;
    // Keeps the draft's own list, not the one with the moving element, or `ngDoCheck` would see a
    // difference each time.
    this.#drawn = this.studio.design.elements;
    this.#engine.setElements(live ? this.#drawn.map((one) => (one.id === live.id ? live : one)) : this.#drawn);
    this.#engine.draw(context, size);
    // Guides are in screen pixels, so they are scaled to the canvas's.
    this.#paintGuides(context, width / this.width);
  }

  #paintGuides(context: CanvasRenderingContext2D, scale: number) {
    const { width, height } = context.canvas;
    context.strokeStyle = guideColour;
    context.lineWidth = scale;
    context.setLineDash([4 * scale, 3 * scale]);
    context.beginPath();
    for (const { type, position } of this.#guides) {
      const at = position * scale;
      if (type === "vertical") context.moveTo(at, 0);
      else context.moveTo(0, at);
      if (type === "vertical") context.lineTo(at, height);
      else context.lineTo(width, at);
    }
    context.stroke();
    // The context is used again for the next frame, whose lines would otherwise be dashed.
    context.setLineDash([]);
  }
}

/**
 * Measures from the stage's corner and leaves the rotation out: x 0.5 on a stage 640 wide is 320.
 */
const boxOn = ({ width, height }: Box, { x, y, w, h }: Place): Box => ({
  x: x * width,
  y: y * height,
  width: w * width,
  height: h * height,
});
