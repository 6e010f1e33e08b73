import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  EventEmitter,
  HostListener,
  inject,
  Injector,
  NgZone,
  Output,
} from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { canvas, type RegistrationBlock } from "../../../protocol/webinar/registration-page.ts";
import {
  angleTo,
  type Box,
  type Guide,
  type Handle,
  handles,
  middleOf,
  normalAngle,
  type Point,
  resized,
  snapped,
} from "../../core/boxes.ts";
import { EdgeScroll } from "../../core/edge-scroll.ts";
import { followPointer } from "../../core/follow-pointer.ts";
import { arrows, isTyping, stepOf } from "../../core/keys.ts";
import { Named } from "../../core/look/named.ts";
import { growingTypes, PageBlock } from "../page-blocks/page-block.ts";
import { canvasHeight, placeOf } from "../page-blocks/page-layout.ts";
import { inFrame } from "../page-blocks/picture-crop.ts";
import { isAtBack, isAtFront, onCanvas } from "./arrange.ts";
import { type AddedType, addedTypes, leastSizeOf } from "./new-block.ts";
import { PageEditor } from "./page-editor.ts";

const snapThreshold = 8;
/** Pixels between a resized block and the canvas's edges. */
const margin = 20;
/** Pixels on the screen from which a side has room for a handle. */
const shortSide = 48;
/** Pixels up to which a press is a click. */
const clickRange = 3;

/** Type under which drags from the palette carry the kind of block. */
export const blockDragType = "application/vimo-block-type";

/** The canvas on which a host moves, resizes and turns the blocks of a page. */
@Component({
  selector: "page-canvas",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatIconButton, Named, PageBlock],
  templateUrl: "./page-canvas.html",
  styleUrl: "./page-canvas.css",
})
export class PageCanvas {
  readonly editor = inject(PageEditor);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #injector = inject(Injector);
  readonly #zone = inject(NgZone);
  readonly placeOf = placeOf;
  readonly isAtFront = isAtFront;
  readonly isAtBack = isAtBack;
  /** Emits a block that was clicked, not moved. */
  @Output() readonly clicked = new EventEmitter<RegistrationBlock>();
  currentScale = 1;
  activeGuides: Guide[] = [];
  isDragging = false;
  #fitted = "";
  /** The heights of the blocks' contents. */
  readonly #filled = new Map<string, number>();
  #isFollowing = false;
  /** Scrolls the canvas while a new block is carried here from the panel. */
  #carried: EdgeScroll | null = null;

  constructor() {
    const observer = new ResizeObserver(([entry]) => {
      const scale = Math.min(
        1,
        Math.max(0.2, ((entry?.contentRect.width ?? canvas.width) - 2 * margin) / canvas.width),
      );
      if (scale !== this.currentScale) this.#zone.run(() => (this.currentScale = scale));
    });
    observer.observe(this.#element);
    inject(DestroyRef).onDestroy(() => {
      observer.disconnect();
      this.endCarrying();
    });
  }

  /** The element that scrolls. */
  get #area() {
    return this.#element.closest<HTMLElement>(".preview-area");
  }

  get height() {
    return canvasHeight(this.editor.contentBlocks);
  }

  /** A block's handles. A logo has none at its sides, as it keeps its shape, and a short side has no room for one. */
  handlesOf({ type, position }: RegistrationBlock): readonly Handle[] {
    const hasRoom = (handle: Handle) =>
      (handle === "n" || handle === "s" ? position.width : position.height) * this.currentScale >= shortSide;
    return handles.filter((handle) => handle.length === 2 || (type !== "logo" && hasRoom(handle)));
  }

  /** Whether the buttons below a block begin at its left, to stay on the canvas and beside the handle that turns it. */
  isAtStart = ({ position: { x, width } }: RegistrationBlock) => x + width / 2 < canvas.width / 2;
  isNarrow = ({ position: { width } }: RegistrationBlock) => width * this.currentScale < 340;

  /** Selects the pressed block, and moves it until the release. */
  press(event: PointerEvent, block: RegistrationBlock) {
    if (event.button !== 0 || block.locked) return;
    event.stopPropagation();
    if (event.ctrlKey || event.metaKey) {
      this.editor.selectBlock(block.id, true);
      return;
    }
    const click = () => {
      this.editor.selectBlock(block.id);
      this.clicked.emit(block);
    };
    if (!this.editor.selectedElements.has(block.id)) {
      // A finger scrolls the canvas until it has chosen a block.
      if (event.pointerType !== "mouse") {
        this.#follow(event, () => {}, click);
        return;
      }
      this.editor.selectBlock(block.id);
    }
    const { position: start } = block;
    const others = this.editor.contentBlocks.filter(({ id }) => id !== block.id).map(({ position }) => position);
    const move = (moved: Point) => {
      const wished = { ...start, x: start.x + moved.x, y: start.y + moved.y };
      const { x, y, guides } = snapped(wished, others, snapThreshold);
      this.activeGuides = guides;
      this.isDragging = true;
      this.#place(block.id, { ...start, ...onCanvas(start, x, y) });
    };
    this.#follow(event, move, click);
  }

  startResize(event: PointerEvent, block: RegistrationBlock, handle: Handle) {
    event.stopPropagation();
    if (block.locked) return;
    const { position: start, transform, type } = block;
    const keepsShape = type === "image" || type === "logo";
    const { width, height } = leastSizeOf(block);
    const least = { width, height: Math.max(Math.min(height, start.height), this.#filled.get(block.id) ?? 0) };
    this.#follow(event, (moved) => {
      const by = transform.rotation ? moved : within(start, handle, moved);
      const box = resized(start, handle, by, { least, angle: transform.rotation, keepsShape });
      this.#place(block.id, box, type === "image" && inFrame(block, handle, box));
    });
  }

  startRotate(event: PointerEvent, block: RegistrationBlock) {
    event.stopPropagation();
    const bounds = this.#element.querySelector(`#block-${CSS.escape(block.id)}`)?.getBoundingClientRect();
    if (!bounds) return;
    const middle = middleOf(bounds);
    const begun = angleTo(middle, { x: event.clientX, y: event.clientY });
    this.#follow(event, (_, pointer) => {
      const angle = block.transform.rotation + angleTo(middle, { x: pointer.clientX, y: pointer.clientY }) - begun;
      const rotation = normalAngle(pointer.shiftKey ? 15 * Math.round(angle / 15) : angle);
      this.editor.changeBlock(
        block.id,
        (now) => ({ ...now, transform: { ...now.transform, rotation } }),
        `turn ${block.id}`,
      );
    });
  }

  onCanvasDragOver(event: DragEvent) {
    if (!event.dataTransfer?.types.includes(blockDragType)) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = "copy";
    this.#carried ??= new EdgeScroll(this.#area);
    this.#carried.holdAt(event.clientY);
  }

  endCarrying() {
    this.#carried?.end();
    this.#carried = null;
  }

  onCanvasDrop(event: DragEvent) {
    this.endCarrying();
    const type = addedTypes.find((one) => one === event.dataTransfer?.getData(blockDragType));
    const bounds = this.#element.querySelector(".canvas-container")?.getBoundingClientRect();
    if (!type || !bounds) return;
    event.preventDefault();
    const at = { x: event.clientX - bounds.left, y: event.clientY - bounds.top };
    this.add(type, { x: at.x / this.currentScale, y: at.y / this.currentScale });
  }

  add(type: AddedType, at?: Point) {
    const id = this.editor.addBlock(type, at);
    this.reveal(id);
    this.fit(id, true);
  }

  reveal(id: string) {
    afterNextRender(
      () =>
        this.#element
          .querySelector(`#block-${CSS.escape(id)}`)
          ?.scrollIntoView({ block: "nearest", behavior: "smooth" }),
      { injector: this.#injector },
    );
  }

  /** Makes a changed block as high as its content once that is drawn. A new one moves no others. */
  fit(id: string, isNew = false) {
    const block = this.editor.contentBlocks.find((one) => one.id === id);
    if (!block || !growingTypes.includes(block.type)) return;
    afterNextRender(
      {
        read: () => {
          const content = this.#element.querySelector<HTMLElement>(`#block-${CSS.escape(id)} page-block > *`);
          if (!content) return;
          const { height } = block.position;
          const fitting = Math.round(Math.max(content.offsetHeight, Math.min(leastSizeOf(block).height, height)));
          if (Math.abs(fitting - height) <= 1) return;
          // A change made while the page is drawn would only be seen with the next one.
          queueMicrotask(() => this.#zone.run(() => this.editor.fitHeight(id, fitting, isNew)));
        },
      },
      { injector: this.#injector },
    );
  }

  /** Moves what would be covered by content that has grown by itself or in a narrower block. */
  onFilled(id: string, height: number) {
    this.#filled.set(id, height);
    if (!this.#isFollowing) this.#makeRoom(id);
  }

  #makeRoom(id: string) {
    const block = this.editor.contentBlocks.find((one) => one.id === id);
    const height = this.#filled.get(id) ?? 0;
    if (block && height > block.position.height + 1) this.editor.fitHeight(id, height);
  }

  @HostListener("document:keydown", ["$event"]) handleKeyDownEvent(event: KeyboardEvent) {
    const { editor } = this;
    if (editor.parent.loading || isTyping(event) || event.defaultPrevented) return; // what has the focus took it
    const block = editor.selectedBlock;
    const step = stepOf(event);
    if (step) editor[step]();
    else if (event.key === "Escape" && editor.selectedElements.size) editor.clearSelection();
    else if (event.key === "Delete" && block && !block.locked) editor.deleteBlock(block);
    else if (event.key in arrows && editor.selectedElements.size) {
      if (!event.repeat) editor.history.endStep();
      const [x, y] = arrows[event.key] ?? [0, 0];
      const step = event.shiftKey ? 10 : 1;
      editor.nudge(step * x, step * y);
    } else return;
    event.preventDefault();
  }

  #place(id: string, position: Box, data: object | false = false) {
    this.editor.changeBlock(
      id,
      (block) => ({ ...block, position, ...(data && { data: { ...block.data, ...data } }) }) as RegistrationBlock,
      `place ${id} ${this.#fitted}`,
    );
  }

  /**
   * Tells how far the pointer has gone, in pixels of the canvas, until it is released. The canvas scrolls along. A
   * press that ends where it began is a click.
   */
  #follow(event: PointerEvent, move: (moved: Point, pointer: PointerEvent) => void, click = () => {}) {
    event.preventDefault();
    if (!event.isPrimary) return;
    (document.activeElement as HTMLElement | null)?.blur(); // or keys would still go to a field
    const area = this.#area;
    const scrolled = area?.scrollTop ?? 0;
    let last: PointerEvent | null = null;
    this.#isFollowing = true;
    this.#fitted = String(event.timeStamp); // each drag is one step
    const tell = () => {
      if (!last) return;
      const down = last.clientY - event.clientY + (area?.scrollTop ?? 0) - scrolled;
      move({ x: (last.clientX - event.clientX) / this.currentScale, y: down / this.currentScale }, last);
    };
    const edges = new EdgeScroll(area, tell);
    const follow = ({ x, y }: Point, pointer: PointerEvent) => {
      if (!last && Math.hypot(x, y) < clickRange) return;
      last = pointer;
      edges.holdAt(pointer.clientY);
      tell();
    };
    followPointer(event, follow, (isLetGo) => {
      edges.end();
      this.activeGuides = [];
      this.isDragging = this.#isFollowing = false;
      for (const id of this.editor.selectedElements) this.#makeRoom(id);
      this.editor.history.endStep();
      if (isLetGo && !last) click();
    });
  }
}

/** How far a handle may go, so that the block keeps its distance from the edges of the canvas. */
function within(box: Box, handle: Handle, { x, y }: Point): Point {
  return {
    x: handle.includes("e")
      ? Math.min(x, canvas.width - margin - box.x - box.width)
      : handle.includes("w")
        ? Math.max(x, margin - box.x)
        : x,
    y: handle.includes("n") ? Math.max(y, margin - box.y) : y,
  };
}
