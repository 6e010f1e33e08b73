import { ChangeDetectionStrategy, Component, DestroyRef, ElementRef, inject, Input, NgZone } from "@angular/core";
import { canvas, type RegistrationBlock } from "../../../protocol/webinar/registration-page.ts";
import { Logo } from "../../core/look/logo.ts";
import { withHeights } from "./block-heights.ts";
import { PageBlock } from "./page-block.ts";

/** The height of the canvas, which grows as forms do while they are filled in. */
export const canvasHeight = (blocks: readonly RegistrationBlock[]) =>
  Math.max(
    canvas.minHeight,
    ...blocks.map(({ type, position }) => position.y + position.height + (type === "form" ? 300 : 100)),
  );

const entrances = ["fade", "slide-up", "zoom"];

/** Where a block stands on the canvas. */
export const placeOf = ({ position, transform, zIndex }: RegistrationBlock) => ({
  left: `${String(position.x)}px`,
  top: `${String(position.y)}px`,
  width: `${String(position.width)}px`,
  height: `${String(position.height)}px`,
  transform: `rotate(${String(transform.rotation)}deg) scale(${String(transform.scale || 1)})`,
  "z-index": String(zIndex),
});

/** A registration page as visitors see it: on a canvas, or on narrow screens one block below the other. */
@Component({
  selector: "page-layout",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Logo, PageBlock],
  template: `
    @if (isNarrow) {
      <div class="mobile-page-card">
        @for (block of blocks; track block.id) {
          <div class="mobile-block" [id]="'mobile-block-' + block.id" [style.animation]="entranceOf(block)">
            <page-block [isStacked]="true" [block]="block" />
          </div>
        }
        <p class="powered-by-strip">Powered by <app-logo /></p>
      </div>
    } @else {
      <div class="registration-card" [style.min-height.px]="height" [style.zoom]="scale">
        @for (block of placed; track block.id) {
          <div
            class="canvas-element"
            [id]="'block-' + block.id"
            [style]="placeOf(block)"
            [style.animation]="entranceOf(block)"
          >
            <page-block [block]="block" (filled)="onFilled(block.id, $event)" />
          </div>
        }
        <p class="powered-by-strip">Powered by <app-logo /></p>
      </div>
    }
  `,
  styleUrl: "./page-layout.css",
})
export class PageLayout {
  readonly placeOf = placeOf;
  @Input() isNarrow = false;
  /** The size of the canvas on the screen compared with its own. */
  scale = 1;
  /** The blocks as they stand on the canvas. */
  placed: readonly RegistrationBlock[] = [];
  #blocks: readonly RegistrationBlock[] = [];
  readonly #needed = new Map<string, number>();

  constructor() {
    const zone = inject(NgZone);
    const observer = new ResizeObserver(([entry]) => {
      const scale = Math.min(1, Math.max(0.2, (entry?.contentRect.width ?? canvas.width) / canvas.width));
      if (scale !== this.scale) zone.run(() => (this.scale = scale));
    });
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }

  @Input({ required: true }) set blocks(blocks: readonly RegistrationBlock[]) {
    this.#blocks = blocks;
    this.#place();
  }
  get blocks() {
    return this.#blocks;
  }

  get height() {
    return canvasHeight(this.placed);
  }

  /** Makes room for content that has grown, such as a form with remarks about its answers. */
  onFilled(id: string, height: number) {
    this.#needed.set(id, height);
    this.#place();
  }

  #place() {
    const heights = this.#blocks.map(({ id, position }) => {
      return [id, Math.max(position.height, this.#needed.get(id) ?? 0)] as const;
    });
    this.placed = withHeights(this.#blocks, new Map(heights));
  }

  entranceOf({ animation }: RegistrationBlock) {
    const { type = "", duration = 0.6, delay = 0 } = animation ?? {};
    return entrances.includes(type) ? `${type} ${String(duration)}s ease-out ${String(delay)}s both` : "none";
  }
}
