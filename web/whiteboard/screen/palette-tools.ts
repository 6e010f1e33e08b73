import type { CanvasModel } from "../engine/hand.ts";

/** One swatch is marked while a setting equals it letter by letter. */
export const colours = [
  ["#1A1A1A", "white", "#E6E6E6", "#808080"],
  ["yellow", "gold", "red", "#CEE741"],
  ["#8FD14F", "#DA0063", "#12CDD4", "#0CA789"],
  ["#9510AC", "#2D9BF0", "#414BB2", "#652CB3"],
  ["#2020A6", "#AA184E"],
].flat();
export const fillColours = ["transparent", ...colours.slice(1), "#1A1A1A"];

export interface PaletteTool {
  tool: CanvasModel;
  icon: string;
  caption: string;
  /** Chosen with it, and shown in a panel beside it. */
  hasPanel?: boolean;
}

export const shapes: PaletteTool[] = [
  { tool: "drawLine", icon: "pen_size_2", caption: "Line" },
  { tool: "drawEllipse", icon: "circle", caption: "Ellipse" },
  { tool: "drawRectangle", icon: "square", caption: "Rectangle" },
  { tool: "drawTriangle", icon: "change_history", caption: "Triangle" },
];

export const tools: PaletteTool[] = [
  { tool: "selection", icon: "arrow_selector_tool", caption: "Select" },
  { tool: "pencil", icon: "stylus_note", caption: "Draw", hasPanel: true },
  { tool: "shapeClick", icon: "category", caption: "Lines and shapes", hasPanel: true },
  { tool: "colorFill", icon: "format_color_fill", caption: "Color Fill", hasPanel: true },
  { tool: "eraser", icon: "ink_eraser", caption: "Eraser" },
];
