/*
 * Paints a badge, a filled shape with an optional dot and an upper-case label, and tells how much
 * room the label takes. Painting, the check for a cut label and the width all rest on one
 * measurement, so they agree on font, dot and gap.
 */
import type { BadgeData } from "./stream-element.ts";

/**
 * Corner radius as a share of the height: a pill 60 high gets 30, thus round ends.
 */
const corners = { pill: 0.5, rounded: 0.25, square: 0 };

/** A badge's font. All its sizes follow from its height. */
export const badgeFont = (height: number) =>
  `700 ${String(Math.round(0.48 * height))}px "Figtree Variable", Inter, Arial, sans-serif`;

export function paintBadge(
  context: OffscreenCanvasRenderingContext2D,
  { text, color, background, shape, dot, dotColor }: BadgeData,
  width: number,
  height: number,
) {
  context.beginPath();
  context.roundRect(0, 0, width, height, Math.min(width / 2, corners[shape] * height));
  context.fillStyle = background;
  context.fill();
  context.textBaseline = "middle";
  const label = text.toUpperCase();
  // Has to come before the label is drawn, because measuring also sets the context's font.
  const { radius, gap, length } = measureBadge(context, { text, dot }, height);
  // Centres dot and label together. A label too long gives a negative start, so it sticks out
  // equally on both sides: 130 in a width of 100 starts at -15.
  let x = (width - length) / 2;
  if (dot) {
    context.beginPath();
    context.arc(x + radius, height / 2, radius, 0, 2 * Math.PI);
    context.fillStyle = dotColor;
    context.fill();
    x += 2 * radius + gap;
  }
  context.fillStyle = color;
  context.fillText(label, x, height / 2 + 0.02 * height);
}

/** Whether the label is too long for the badge. */
export function isBadgeCut(data: BadgeData, width: number, height: number) {
  const context = new OffscreenCanvas(1, 1).getContext("2d");
  // Up to one pixel too much still counts as fitting.
  return context !== null && measureBadge(context, data, height).length > width + 1;
}

/** The width that a badge needs for its label. */
export function widthOfBadge(data: BadgeData, height: number) {
  const context = new OffscreenCanvas(1, 1).getContext("2d");
  // Adds 0.4 of the height as padding on either side; without a context the width is 0.
  return context ? measureBadge(context, data, height).length + 0.8 * height : 0;
}

/**
 * For a height of 100 the dot has radius 13 and gap 22, which adds 48 to the width of the text.
 */
function measureBadge(
  context: OffscreenCanvasRenderingContext2D,
  { text, dot }: Pick<BadgeData, "text" | "dot">,
  height: number,
) {
  context.font = badgeFont(height);
  const [radius, gap] = dot ? [0.13 * height, 0.22 * height] : [0, 0];
  return { radius, gap, length: context.measureText(text.toUpperCase()).width + 2 * radius + gap };
}
