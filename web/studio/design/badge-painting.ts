import type { BadgeData } from "./stream-element.ts";

const corners = { pill: 0.5, rounded: 0.25, square: 0 };

/** Everything on a badge is as large as its height says. */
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
  context.font = badgeFont(height);
  context.textBaseline = "middle";
  const label = text.toUpperCase();
  const [radius, gap] = dot ? [0.13 * height, 0.22 * height] : [0, 0];
  let x = (width - (context.measureText(label).width + 2 * radius + gap)) / 2;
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
