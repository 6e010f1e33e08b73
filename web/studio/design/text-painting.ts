/*
 * Paints a design's text onto a canvas, with its background, outline, underline and shadow, and
 * measures it for boxes. Painting and both measuring functions go through `placeText`, so they
 * agree on line breaks and on where the ink is. It sets the font on the context before it
 * measures, and letters must then be drawn with the same settings. `paintText` doesn't restore the
 * context, so font, colours and shadow stay set afterwards.
 */
import { designFrame, type TextData, weightOf } from "./stream-element.ts";

type Context = OffscreenCanvasRenderingContext2D;

/**
 * Bold text of size 56 without a weight of its own, at a scale of 0.5, gives `700 28px "Figtree
 * Variable", sans-serif`.
 */
export const textFont = (data: TextData, scale: number) =>
  `${data.italic ? "italic " : ""}${String(weightOf(data))} ${String(Math.max(1, data.fontSize * scale))}px "${data.fontFamily}", sans-serif`;

/** A line, and where its ink is, from the line's beginning and middle. */
interface Line {
  text: string;
  width: number;
  /**
   * Negative if the ink begins before the line does, as a slanted letter's may.
   */
  left: number;
  right: number;
  up: number;
  down: number;
}

/** `scale`: pixels of the picture for one of the design's. */
export function paintText(context: Context, data: TextData, width: number, height: number, scale: number) {
  // Comes before any shadow is set here, so that only the letters cast one.
  paintGround(context, data, width, height, scale);
  const { lines, ink, size, descent } = placeText(context, data, width, height, scale);
  const stroke = data.strokeWidth * scale;

  // Something painted in several steps gets its shadow as a whole.
  const isLayered = data.shadow && (stroke > 0 || data.underline);
  const layer = isLayered ? new OffscreenCanvas(width, height).getContext("2d") : null;
  const letters = layer ?? context;
  // A new canvas has default settings, and without this the letters wouldn't match their measured
  // places.
  if (layer) setFont(layer, data, scale);
  else if (data.shadow) castShadow(context, data, scale);

  if (stroke) {
    setColour(letters, "strokeStyle", data.strokeColor, "#000000");
    // A stroke is centred on the outline, and the fill painted later covers its inner half. A
    // width of 4 is therefore drawn with 8 to leave 4 outside.
    letters.lineWidth = 2 * stroke;
    letters.lineJoin = "round";
    for (const { text, x, y } of lines) letters.strokeText(text, x, y);
  }
  setColour(letters, "fillStyle", data.color, "#ffffff");
  if (data.fillMode === "gradient") letters.fillStyle = gradient(letters, data, ink);
  for (const { text, x, y } of lines) letters.fillText(text, x, y);
  if (data.underline) {
    // `y` is the middle of a line, so this starts from the measured depth of an M. At size 40, the
    // gap is 4 pixels and the underline 2 thick.
    const below = descent + 0.1 * size;
    for (const { x, y, width } of lines) letters.fillRect(x, y + below, width, Math.max(1, 0.05 * size));
  }
  if (!layer) return;
  castShadow(context, data, scale);
  context.drawImage(layer.canvas, 0, 0);
}

/** Whether some letters lie outside their box, where nobody sees them. */
export function isTextCut(data: TextData, width: number, height: number) {
  const context = new OffscreenCanvas(1, 1).getContext("2d");
  if (!context) return false;
  const { begin, end, top, bottom } = placeText(context, data, width, height, 1).ink;
  return begin < -1 || top < -1 || end > width + 1 || bottom > height + 1;
}

/** The height of a box that shows all of a text, in lines of this width. */
export function heightOfText(data: TextData, width: number) {
  const context = new OffscreenCanvas(1, 1).getContext("2d");
  if (!context) return 0;
  const { top, bottom } = placeText(context, data, width, designFrame.height, 1).ink;
  // The ink's height doesn't depend on the height passed above. Size 56 with padding 16 adds 32,
  // and without padding 2 × 8.4 = 16.8.
  return bottom - top + 2 * Math.max(data.padding, 0.15 * data.fontSize);
}

function setFont(context: Context, data: TextData, scale: number) {
  context.font = textFont(data, scale);
  context.letterSpacing = `${String(data.letterSpacing * scale)}px`;
  context.textBaseline = "middle";
}

/** Breaks a text into lines, and finds where each begins and where all ink is. */
function placeText(context: Context, data: TextData, width: number, height: number, scale: number) {
  const { align, verticalAlign } = data;
  const size = Math.max(1, data.fontSize * scale);
  // Leaves at least one pixel of the shorter side: a box of 100 × 20 with padding 16 gets an inset
  // of 9.5.
  const inset = Math.min(data.padding * scale, Math.max(0, (Math.min(width, height) - 1) / 2));
  const pitch = size * data.lineHeight;
  setFont(context, data, scale);
  const measure = measuring(context, data.letterSpacing * scale);
  // Comes before the wrapping, because changed letters have other widths.
  const words = transformed(data.text, data.textTransform);
  const lines = wrapTextLines(words, Math.max(1, width - 2 * inset), (text) => measure(text).width).map(measure);
  // Looks at all lines, as with a small line height a later one may reach above the first. There
  // is at least one line even for an empty text, so the result is finite.
  const top = Math.min(...lines.map(({ up }, index) => index * pitch - up));
  const bottom = Math.max(...lines.map(({ down }, index) => index * pitch + down));
  // Where the middle of the first line goes. Three lines with a pitch of 50 in a height of 200
  // start at 50 if centred; the other two cases align the ink itself with the inset.
  const first = {
    middle: height / 2 - ((lines.length - 1) * pitch) / 2,
    top: inset - top,
    bottom: height - inset - bottom,
  }[verticalAlign];
  const beginOf = (line: Line) =>
    align === "left" ? inset : align === "right" ? width - inset - line.width : (width - line.width) / 2;
  return {
    lines: lines.map((line, index) => ({ ...line, x: beginOf(line), y: first + index * pitch })),
    ink: {
      begin: Math.min(...lines.map((line) => beginOf(line) + line.left)),
      end: Math.max(...lines.map((line) => beginOf(line) + line.right)),
      top: first + top,
      bottom: first + bottom,
    },
    size,
    descent: measure("M").down,
  };
}

function paintGround(context: Context, data: TextData, width: number, height: number, scale: number) {
  if (!data.background) return;
  context.beginPath();
  // At most half of the shorter side: 400 in a box of 300 × 80 becomes 40.
  context.roundRect(0, 0, width, height, Math.min(data.radius * scale, width / 2, height / 2));
  setColour(context, "fillStyle", data.background, "transparent");
  context.globalAlpha = data.backgroundOpacity;
  context.fill();
  // The letters are painted on the same context and would otherwise be translucent too.
  context.globalAlpha = 1;
}

function measuring(context: Context, spacing: number) {
  // Wrapping asks for the same texts repeatedly. The key is the text alone, so the context's font
  // and spacing must not change while this is in use.
  const known = new Map<string, Line>();
  return (text: string) => {
    const before = known.get(text);
    if (before) return before;
    const ink = context.measureText(text);
    const line = {
      text,
      width: Math.max(0, ink.width - (text ? spacing : 0)), // without spacing after the last letter
      left: -ink.actualBoundingBoxLeft,
      right: ink.actualBoundingBoxRight,
      up: ink.actualBoundingBoxAscent,
      down: ink.actualBoundingBoxDescent,
    };
    known.set(text, line);
    return line;
  };
}

function castShadow(context: Context, data: TextData, scale: number) {
  setColour(context, "shadowColor", data.shadowColor ?? "", "rgb(0 0 0 / 0.55)");
  context.shadowBlur = data.shadowBlur * scale;
  context.shadowOffsetX = data.shadowOffsetX * scale;
  context.shadowOffsetY = data.shadowOffsetY * scale;
}

/** Sets a colour. A canvas ignores anything else. */
function setColour(context: Context, style: "fillStyle" | "strokeStyle" | "shadowColor", colour: string, or: string) {
  // Set first, so that it remains if the next assignment is ignored. Otherwise the colour of an
  // earlier step would remain.
  context[style] = or;
  context[style] = colour;
}

/** A gradient for all lines together. */
function gradient(
  context: Context,
  { color, gradientColor, gradientAngle }: TextData,
  { begin, end, top, bottom }: { begin: number; end: number; top: number; bottom: number },
) {
  const angle = (gradientAngle * Math.PI) / 180;
  const [x, y] = [Math.sin(angle), -Math.cos(angle)];
  // Half the ink's extent along the gradient's direction: ink of 400 × 100 gives 200 at 90 degrees
  // and 50 at 0. The minimum matters because a gradient without length paints nothing.
  const half = Math.max(0.5, (Math.abs((end - begin) * x) + Math.abs((bottom - top) * y)) / 2);
  const [middleX, middleY] = [(begin + end) / 2, (top + bottom) / 2];
  const fill = context.createLinearGradient(
    middleX - x * half,
    middleY - y * half,
    middleX + x * half,
    middleY + y * half,
  );
  // Unlike `fillStyle`, `addColorStop` throws on a colour it can't read.
  for (const [index, colour] of [color, gradientColor].entries())
    fill.addColorStop(index, CSS.supports("color", colour) ? colour : "#ffffff");
  return fill;
}

const letterChanges: Record<TextData["textTransform"], (text: string) => string> = {
  none: (text) => text,
  uppercase: (text) => text.toUpperCase(),
  lowercase: (text) => text.toLowerCase(),
  // Changes only what follows white space or the beginning: "big-city life" becomes "Big-city
  // Life".
  capitalize: (text) => text.replace(/(?<!\S)\S/gu, (letter) => letter.toUpperCase()),
};
const transformed = (text: string, change: TextData["textTransform"]) => letterChanges[change](text);

/** What people see as one letter. */
const letters = new Intl.Segmenter(undefined, { granularity: "grapheme" });

/** Breaks a text into lines at spaces. A word that is too long for a line is broken between letters. */
export function wrapTextLines(text: string, most: number, widthOf: (text: string) => number) {
  return text.split(/\r\n?|\n/).flatMap((paragraph) => {
    const lines: string[] = [];
    let line = "";
    for (const word of paragraph.split(" ")) {
      const longer = line ? `${line} ${word}` : word;
      if (line && widthOf(longer) > most) {
        lines.push(line);
        line = word;
      } else line = longer;
      while (widthOf(line) > most) {
        const parts = [...letters.segment(line)].map(({ segment }) => segment);
        // A single letter wider than the line stays whole, as it can't be divided and the loop
        // would never end.
        if (parts.length < 2) break;
        const fitting = longestFitting(parts, (part) => widthOf(part) <= most);
        lines.push(parts.slice(0, fitting).join(""));
        // The rest is still open, so the next word may join it: if three letters fit, "abcdefgh"
        // gives "abc" and "def", and goes on with "gh".
        line = parts.slice(fitting).join("");
      }
    }
    // The last line is added even if it is empty, which preserves blank lines.
    return [...lines, line];
  });
}

/** The most parts that fit, but at least one and not all. */
function longestFitting(parts: readonly string[], fits: (text: string) => boolean) {
  let [low, high] = [1, parts.length - 1];
  while (low < high) {
    // Rounded up, because with 1 and 2 left, rounding down would try 1 again and again.
    const middle = Math.ceil((low + high) / 2);
    if (fits(parts.slice(0, middle).join(""))) low = middle;
    else high = middle - 1;
  }
  return low;
}
