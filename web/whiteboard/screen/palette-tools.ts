/*
 * Holds the colours and tools that the palette and the text toolbar offer, as plain data. The
 * order in each list is the order on the screen. An entry's `tool` is the name that the engine
 * gets when it is pressed.
 */
import type { CanvasModel } from "../engine/hand.ts";

/** Written exactly as the settings have them, as the marked swatch is found by its text. */
export const colours = [
  ["#1A1A1A", "white", "#E6E6E6", "#808080"],
  ["yellow", "gold", "red", "#CEE741"],
  ["#8FD14F", "#DA0063", "#12CDD4", "#0CA789"],
  ["#9510AC", "#2D9BF0", "#414BB2", "#652CB3"],
  ["#2020A6", "#AA184E"],
].flat();
/**
 * Moves the first colour to the end and puts "transparent" in its place: 18 colours become 1 + 17
 * + 1 = 19 swatches.
 */
export const fillColours = ["transparent", ...colours.slice(1), "#1A1A1A"];

export const noteColours = [
  ["#fff1aa", "#eae15f", "#b8decd", "#58c2bf"],
  ["#f7c5da", "#ef5f9e", "#d5d2e2", "#c094c1"],
  ["#f8ad96", "#f16d6d", "#aacde9", "#31bddf"],
  ["#c3eca7", "#6dca75", "#e8e2d4", "#646464"],
].flat();

export interface PaletteTool {
  tool: CanvasModel;
  icon: string;
  caption: string;
  /** Whether choosing the tool opens a panel beside it. */
  hasPanel?: boolean;
}

/**
 * These stand behind the one entry "shapeClick" below, which is lit while one of them is chosen.
 */
export const shapes: PaletteTool[] = [
  { tool: "drawLine", icon: "pen_size_2", caption: "Line" },
  { tool: "drawEllipse", icon: "circle", caption: "Ellipse" },
  { tool: "drawRectangle", icon: "square", caption: "Rectangle" },
  { tool: "drawTriangle", icon: "change_history", caption: "Triangle" },
];

/**
 * An entry without `hasPanel` closes whichever panel is open when it is chosen, as "eraser" does.
 */
export const tools: PaletteTool[] = [
  { tool: "selection", icon: "arrow_selector_tool", caption: "Select" },
  { tool: "pencil", icon: "stylus_note", caption: "Draw", hasPanel: true },
  { tool: "textRectangle", icon: "title", caption: "Text", hasPanel: true },
  { tool: "drawSticky", icon: "sticky_note_2", caption: "Sticky note", hasPanel: true },
  { tool: "shapeClick", icon: "category", caption: "Lines and shapes", hasPanel: true },
  { tool: "image", icon: "image", caption: "Upload Image" },
  { tool: "colorFill", icon: "format_color_fill", caption: "Color Fill", hasPanel: true },
  { tool: "eraser", icon: "ink_eraser", caption: "Eraser" },
];
