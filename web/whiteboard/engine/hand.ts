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

/** How the next object looks. Closing the board restores the defaults. */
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
  /** Draws a change here at once and tells the room. */
  change(record: WbData): void;
  /** Shows an object's handles, or none. */
  select(id: string | null): void;
  /** Ends a tool that makes one thing, so that the next press selects. */
  finish(kind: CanvasModel): void;
}

/** What the pointer does from a press to the release. */
export interface Gesture {
  /** All points since the last call, the newest last. */
  move(points: readonly Point[], event: PointerEvent): void;
  /** Called at the release, or if a second finger came to magnify the page. */
  end(isCancelled: boolean): void;
}

/** Pixels up to which a press is a click. */
const leastTravel = 4;
export const travelled = (from: Point, to: Point) => Math.hypot(to.x - from.x, to.y - from.y) >= leastTravel;
