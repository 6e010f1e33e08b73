/*
 * Puts a painting's bitmap on a canvas of the same size.
 */
import { Directive, ElementRef, inject, Input } from "@angular/core";
import { bitmapOf, type Painting } from "../mix/painting.ts";

/** Shows what would be painted into the stream. */
@Directive({ selector: "canvas[painting]" })
export class PaintedCanvas {
  readonly #canvas = inject<ElementRef<HTMLCanvasElement>>(ElementRef).nativeElement;
  #name = "";

  @Input({ required: true }) set painting(painting: Painting) {
    // The name stands for the content: a painting that looks different needs another name, or the
    // canvas keeps the old picture.
    if (painting.name === this.#name) return;
    this.#name = painting.name;
    const { width, height } = painting;
    Object.assign(this.#canvas, { width, height });
    this.#canvas.getContext("bitmaprenderer")?.transferFromImageBitmap(bitmapOf(painting));
  }
}
