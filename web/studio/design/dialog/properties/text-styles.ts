/*
 * Defines the ready-made looks for texts as partial text data. Each is laid over one common base,
 * so applying a look also resets what an earlier one had set: going from Neon to Clean turns the
 * shadow off again.
 */
import type { TextData } from "../../stream-element.ts";

const dark = "#151521";

/** What each style sets. Text, font, size and place stay. */
const plainLook = {
  bold: true,
  italic: false,
  underline: false,
  fontWeight: 700,
  color: "#ffffff",
  fillMode: "solid",
  gradientColor: "#38bdf8",
  gradientAngle: 90,
  letterSpacing: 0,
  lineHeight: 1.25,
  textTransform: "none",
  strokeWidth: 0,
  strokeColor: dark,
  shadow: false,
  shadowColor: "#000000",
  shadowBlur: 8,
  shadowOffsetX: 0,
  shadowOffsetY: 2,
  background: "",
  backgroundOpacity: 1,
  padding: 16,
  radius: 12,
} satisfies Partial<TextData>;

interface TextStylePreset {
  id: string;
  name: string;
  data: Partial<TextData>;
}

/**
 * The preset's own data is spread last and wins over the base. A property that presets are to vary
 * belongs in plainLook too, or it would linger from the look applied before.
 */
const look = (id: string, name: string, data: Partial<TextData>): TextStylePreset => ({
  id,
  name,
  data: { ...plainLook, ...data },
});

/**
 * These values don't pass through weighing, so a weight below 600 would need bold: false beside
 * it.
 */
export const TEXT_STYLE_PRESETS: readonly TextStylePreset[] = [
  look("plain", "Clean", { fontWeight: 600 }),
  look("gradient", "Gradient", { fontWeight: 800, fillMode: "gradient", color: "#c4b5fd" }),
  look("neon", "Neon", {
    color: "#67e8f9",
    letterSpacing: 1,
    shadow: true,
    shadowColor: "#06b6d4",
    shadowBlur: 24,
    shadowOffsetY: 0,
  }),
  look("outline", "Outline", {
    fontWeight: 800,
    letterSpacing: 1,
    strokeWidth: 3,
    strokeColor: "#7c3aed",
    shadow: true,
    shadowOffsetY: 3,
  }),
  look("boxed", "Label", {
    textTransform: "uppercase",
    letterSpacing: 2,
    background: dark,
    backgroundOpacity: 0.92,
    padding: 22,
  }),
];
