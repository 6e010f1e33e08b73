import {
  type AfterViewChecked,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  NgZone,
  ViewChild,
} from "@angular/core";
import type { Box, Point } from "../../core/boxes.ts";
import { between, contains, moved, type Sight, resized, shownBy, sightOf, zoomed } from "./sight.ts";

const flight = 500;
const zoomStep = { factor: 2, duration: 100 };
const wheelFactor = 0.0005;
const pinchFactor = 0.01; // two fingers on a touchpad arrive as a wheel with small steps
const patience = 200;
const leastDrag = 4;
/** Pixels by which the position of content that fits may differ from the middle. */
const rounding = 0.01;
/** Pixels beyond the edge within which people are drawn, so that they are there when they come into sight. */
const margin = 150;
const redrawPause = 100;
/** Elements on which a drag does something else. */
const held = ".my-draggable-peer, button, input, a";
/** Elements on which a double click does something else. */
const people = "app-peer, app-me";

/**
 * An area that can be moved and zoomed. While it moves, only its transform changes, outside Angular. Then its content
 * is drawn at the new `scale`, so that texts and lines keep their size and videos come as they are seen.
 */
@Component({
  selector: "pan-zoom",
  changeDetection: ChangeDetectionStrategy.Eager,
  template: `<div #ground class="ground"><ng-content /></div>`,
  styles: `
    :host {
      position: relative;
      display: block;
      min-width: 0;
      min-height: 0;
      overflow: clip; /* the browser must not scroll it to what gets the focus */
      overflow-clip-margin: 8px; /* names stand on the outlines of groups */
      cursor: grab;
      touch-action: none;
      user-select: none;
    }
    :host(.isMoving) {
      cursor: grabbing;
    }
    .ground {
      position: absolute;
      inset: 0 auto auto 0;
      transform-origin: 0 0;
    }
  `,
})
export class PanZoom implements AfterViewChecked {
  @ViewChild("ground", { static: true }) ground!: ElementRef<HTMLElement>;
  /** Whether the user has moved or zoomed it since it last showed a box. */
  isTaken = false;
  /** The factor for the content's measures. */
  scale = 1;
  width = 0;
  height = 0;

  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #zone = inject(NgZone);
  #sight: Sight = { x: 0, y: 0, scale: 1 };
  #drawnScale = 1;
  /** What `look` last returned. Once more is in sight, the content has to be redrawn. */
  #known: { box: Box; scale: number } | null = null;
  #isFlying = false;
  #redraw?: ReturnType<typeof setTimeout> | undefined;
  #frame = 0;
  #rest?: ReturnType<typeof setTimeout>;
  readonly #pointers = new Map<number, Point>();

  constructor() {
    const observer = new ResizeObserver(([entry]) => {
      this.#zone.run(() => {
        const { width = 0, height = 0 } = entry?.contentRect ?? {};
        if (this.isTaken) this.#take(resized(this.#sight, this, { width, height }));
        this.width = width;
        this.height = height;
      });
    });
    observer.observe(this.#element);
    const end = new AbortController();
    this.#zone.runOutsideAngular(() => {
      this.#listen(end.signal);
    });
    inject(DestroyRef).onDestroy(() => {
      observer.disconnect();
      end.abort();
      cancelAnimationFrame(this.#frame);
      clearTimeout(this.#rest);
      clearTimeout(this.#redraw);
    });
  }

  /** Follows once the content has the size that `scale` says. */
  ngAfterViewChecked() {
    if (this.#drawnScale === this.scale) return;
    this.#drawnScale = this.scale;
    this.#draw();
  }

  /** What is in sight and how large, for content that draws only that. Called at each redraw. */
  look() {
    if (!this.#known || !this.#isFlying)
      this.#known = { box: shownBy(this.#sight, this, margin), scale: this.#sight.scale };
    return this.#known;
  }

  /** Shows a whole box of the content. */
  show(box: Box, content: Box, isFlight: boolean) {
    this.isTaken = false;
    const target = sightOf(box, this, content);
    if (isFlight && !matchMedia("(prefers-reduced-motion: reduce)").matches) this.#fly(target, flight);
    else {
      this.#land();
      this.#sight = target;
      this.scale = target.scale;
      this.#draw();
    }
  }

  #listen(signal: AbortSignal) {
    const on = <K extends keyof HTMLElementEventMap>(name: K, hear: (event: HTMLElementEventMap[K]) => void) => {
      this.#element.addEventListener(name, hear, { signal, passive: false });
    };
    on("wheel", (event) => {
      event.preventDefault();
      this.#take(
        zoomed(this.#sight, Math.exp(-event.deltaY * (event.ctrlKey ? pinchFactor : wheelFactor)), this.#at(event)),
      );
    });
    on("focusin", ({ target }) => {
      const focused = target as Element;
      if (focused.matches(":focus-visible")) this.#reveal(focused.getBoundingClientRect());
    });
    on("dblclick", (event) => {
      if ((event.target as Element).closest(`${held}, ${people}`)) return;
      this.isTaken = true;
      this.#fly(zoomed(this.#sight, zoomStep.factor, this.#at(event)), zoomStep.duration);
    });
    on("pointerdown", (event) => {
      if (event.button !== 0 || (event.target as Element).closest(held)) return;
      this.#pointers.set(event.pointerId, this.#at(event));
    });
    on("pointermove", (event) => {
      // A mouse button may have been released outside.
      if (event.pointerType === "mouse" && !event.buttons) this.#pointers.delete(event.pointerId);
      this.#drag(event);
    });
    for (const name of ["pointerup", "pointercancel"] as const)
      on(name, ({ pointerId }) => {
        this.#pointers.delete(pointerId);
        if (!this.#pointers.size) this.#element.classList.remove("isMoving");
      });
  }

  /** Moves the area with one pointer, and zooms it with two. */
  #drag(event: PointerEvent) {
    const before = this.#pointers.get(event.pointerId);
    if (!before) return;
    const at = this.#at(event);
    const isMoving = this.#element.classList.contains("isMoving");
    if (!isMoving && Math.hypot(at.x - before.x, at.y - before.y) < leastDrag) return;
    if (!isMoving) {
      this.#element.classList.add("isMoving");
      this.#element.setPointerCapture(event.pointerId);
    }
    const other = [...this.#pointers].find(([id]) => id !== event.pointerId)?.[1];
    this.#pointers.set(event.pointerId, at);
    if (other) {
      const distance = (point: Point) => Math.hypot(point.x - other.x, point.y - other.y) || 1;
      this.#take(zoomed(this.#sight, distance(at) / distance(before), other));
    } else this.#move({ x: at.x - before.x, y: at.y - before.y });
  }

  /** Scrolls to a tile that gets the focus by keyboard. */
  #reveal(focused: DOMRect) {
    const seen = this.#element.getBoundingClientRect();
    const x = Math.max(0, seen.left - focused.left) - Math.max(0, focused.right - seen.right);
    const y = Math.max(0, seen.top - focused.top) - Math.max(0, focused.bottom - seen.bottom);
    if (x || y) this.#move({ x, y });
  }

  #move(way: Point) {
    const { offsetWidth, offsetHeight } = this.ground.nativeElement;
    const content = { width: offsetWidth / this.#drawnScale, height: offsetHeight / this.#drawnScale };
    const sight = moved(this.#sight, way, this, content);
    if (Math.hypot(sight.x - this.#sight.x, sight.y - this.#sight.y) > rounding) this.#take(sight);
  }

  #take(sight: Sight) {
    this.#land();
    this.#sight = sight;
    this.isTaken = true;
    this.#draw();
    clearTimeout(this.#rest);
    this.#rest = setTimeout(() => {
      this.#settle();
    }, patience);
  }

  #land() {
    cancelAnimationFrame(this.#frame);
    this.#isFlying = false;
  }

  /** Moves to another view. On the way nothing is redrawn. */
  #fly(target: Sight, duration: number) {
    this.#land();
    this.#isFlying = true;
    clearTimeout(this.#rest);
    const [from, start] = [this.#sight, performance.now()];
    const step = (now: number) => {
      const way = Math.min(1, Math.max(0, (now - start) / duration));
      this.#sight = between(from, target, 1 - (1 - way) ** 3);
      this.#isFlying = way < 1;
      this.#draw();
      if (way < 1) this.#frame = requestAnimationFrame(step);
      else this.#settle();
    };
    this.#zone.runOutsideAngular(() => (this.#frame = requestAnimationFrame(step)));
  }

  #settle() {
    if (this.scale !== this.#sight.scale) this.#zone.run(() => (this.scale = this.#sight.scale));
  }

  #draw() {
    const { x, y, scale } = this.#sight;
    const zoom = scale / this.#drawnScale;
    this.ground.nativeElement.style.transform = `translate(${String(x)}px, ${String(y)}px) scale(${String(zoom)})`;
    if (this.#known && !this.#isFlying && !contains(this.#known.box, shownBy(this.#sight, this))) this.#redrawSoon();
  }

  #redrawSoon() {
    this.#redraw ??= this.#zone.runOutsideAngular(() =>
      setTimeout(() => {
        this.#redraw = undefined;
        this.#zone.run(() => {});
      }, redrawPause),
    );
  }

  #at({ clientX, clientY }: MouseEvent): Point {
    const { left, top } = this.#element.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  }
}
