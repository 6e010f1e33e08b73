import type { Point } from "../../core/boxes.ts";

/** The share of the way by which the smoothed line follows the hand with each point. */
const follow = 0.65;

/** A number with one decimal. Whole numbers are written four times as fast, and a full board has a million. */
function text(value: number) {
  const tenths = Math.round(value * 10);
  const decimal = tenths % 10;
  return decimal > 0 ? `${String((tenths - decimal) / 10)}.${String(decimal)}` : String(Math.round(value));
}

const place = ({ x, y }: Point) => `${text(x)} ${text(y)}`;
const between = (a: Point, b: Point, part = 0.5) => ({ x: a.x + (b.x - a.x) * part, y: a.y + (b.y - a.y) * part });

/** A smooth line along a hand's way: curves through the middles of its parts. It ends where the hand is. */
export function strokePath(points: readonly Point[]) {
  const [first, ...others] = points;
  if (!first) return "";
  const last = others.pop();
  if (!last) return `M${place(first)}h0`; // round ends make a dot of it
  let path = `M${place(first)}`;
  let before = first;
  for (const point of others) {
    const smoothed = between(before, point, follow);
    path +=
      before === first
        ? `L${place(between(before, smoothed))}`
        : `Q${place(before)} ${place(between(before, smoothed))}`;
    before = smoothed;
  }
  return before === first ? `${path}L${place(last)}` : `${path}Q${place(before)} ${place(last)}`;
}

/** Whether the way from `a` to `b` comes as near to the stroke as `reach`. */
export function isCrossed(stroke: readonly Point[], a: Point, b: Point, reach: number) {
  return stroke.some((point, index) => distance(stroke[index - 1] ?? point, point, a, b) <= reach);
}

/** The distance between two parts of lines. */
function distance(a: Point, b: Point, c: Point, d: Point) {
  const side = (p: Point, q: Point, r: Point) => Math.sign((q.x - p.x) * (r.y - p.y) - (q.y - p.y) * (r.x - p.x));
  if (side(a, b, c) * side(a, b, d) < 0 && side(c, d, a) * side(c, d, b) < 0) return 0;
  return Math.min(toLine(a, c, d), toLine(b, c, d), toLine(c, a, b), toLine(d, a, b));
}

function toLine(point: Point, a: Point, b: Point) {
  const length = (b.x - a.x) ** 2 + (b.y - a.y) ** 2;
  const along = length && ((point.x - a.x) * (b.x - a.x) + (point.y - a.y) * (b.y - a.y)) / length;
  const nearest = between(a, b, Math.min(1, Math.max(0, along)));
  return Math.hypot(point.x - nearest.x, point.y - nearest.y);
}
