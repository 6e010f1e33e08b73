import type { WbData, WbObject } from "../../../protocol/room/whiteboard.ts";
import type { Point } from "../../core/boxes.ts";

/** The tools and kinds of objects, as the palettes name them. */
export const CanvasModel = {
  selection: "selection",
  pencil: "pencil",
  eraser: "eraser",
  drawEllipse: "drawEllipse",
  ellipse: "ellipse",
  drawRectangle: "drawRectangle",
  rectangle: "rectangle",
  drawTriangle: "drawTriangle",
  triangle: "triangle",
  drawLine: "drawLine",
  line: "line",
  textRectangle: "textRectangle",
  text: "text",
  drawSticky: "drawSticky",
  sticky: "sticky",
  image: "image",
  shapeClick: "shapeClick",
  colorFill: "colorFill",
} as const;
export type CanvasModel = (typeof CanvasModel)[keyof typeof CanvasModel];

/** What the next object looks like. A closed board puts the start values back. */
export class ToolSettings {
  _pencilColor = "#1A1A1A";
  _pencilThickness: number | string = 4;
  _shapeBorderColor = "#1A1A1A";
  _shapeFillColor = "transparent";
}

/** What a tool works with. */
export interface Hand extends ToolSettings {
  readonly objects: ReadonlyMap<string, WbObject>;
  newId(kind: WbObject["type"]): string;
  /** Draws it here at once, and tells the room. */
  change(record: WbData): void;
  /** What shows its handles, or nothing. */
  select(id: string | null): void;
  /** A tool that makes one thing is done: what is pressed next is selected. */
  finish(kind: CanvasModel): void;
}

/** From a press to the release. */
export interface Gesture {
  /** All points since the last call, the newest last. */
  move(points: readonly Point[], event: PointerEvent): void;
  /** Let go; or taken away, because a second finger came to magnify the page. */
  end(isCancelled: boolean): void;
}

/** A shorter way is a click. */
export const leastTravel = 4;
export const travelled = (from: Point, to: Point) => Math.hypot(to.x - from.x, to.y - from.y) >= leastTravel;
