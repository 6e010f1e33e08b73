import type { WbObject } from "../../../protocol/room/whiteboard.ts";
import type { Box, Point } from "../../core/boxes.ts";
import { boxOf, type Corner, cornersOf, endsOf } from "./boxes.ts";
import { setAll, svgElement } from "./object-view.ts";

/** Style of the frame, whose lines and handles look equally large on a small board. */
const frameStyle = `
  .wb-outline { stroke: #2d9bf0; stroke-width: calc(1.5px / var(--k)); pointer-events: none; }
  .wb-handle { r: calc(5px / var(--k)); fill: white; stroke: #2d9bf0; stroke-width: calc(2px / var(--k)); cursor: nwse-resize; }
  #rs2, #rs4 { cursor: nesw-resize; }
  .wb-handle.end { cursor: move; }
  @media (pointer: coarse) { .wb-handle { r: calc(11px / var(--k)); } }
`;

const corners: Corner[] = ["rs1", "rs2", "rs3", "rs4"];

/** The outline around what is selected, with a handle at each corner, or at each end of a line. */
export class SelectionFrame {
  #layer: SVGElement | null = null;

  attach(layer: SVGElement | null) {
    this.#layer = layer;
    const style = svgElement("style");
    style.textContent = frameStyle;
    layer?.before(style);
  }

  /** Frames one object with handles, or several that can only be moved together. */
  show(objects: readonly WbObject[], hasHandles: boolean) {
    const parts = objects.flatMap((object) => [
      ...(object.type === "line" && hasHandles ? [] : [outline(boxOf(object))]),
      ...(hasHandles ? handlesOf(object) : []),
    ]);
    this.#layer?.replaceChildren(...parts);
  }

  /** Frames a text box that is being laid out. */
  showBand(box: Box) {
    const band = outline(box);
    band.id = "textRectangle";
    this.#layer?.replaceChildren(band);
  }
}

function outline(box: Box) {
  const rectangle = svgElement("rect");
  setAll(rectangle, { ...box, class: "wb-outline" });
  return rectangle;
}

function handlesOf(object: WbObject) {
  if (object.type === "pencil") return []; // strokes stay where they were drawn
  const places: Partial<Record<Corner, Point>> =
    object.type === "line" ? { rs1: endsOf(object)[0], rs2: endsOf(object)[1] } : cornersOf(boxOf(object));
  return corners.flatMap((corner) => {
    const place = places[corner];
    if (!place) return [];
    const handle = svgElement("circle");
    setAll(handle, {
      id: corner,
      cx: place.x,
      cy: place.y,
      class: object.type === "line" ? "wb-handle end" : "wb-handle",
    });
    return handle;
  });
}
