/** A box before it is turned about its middle. */
export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}
export interface Point {
  x: number;
  y: number;
}

/** The corners and sides at which a box can be resized. */
export const handles = ["nw", "n", "ne", "e", "se", "s", "sw", "w"] as const;
export type Handle = (typeof handles)[number];

export const middleOf = ({ x, y, width, height }: Box): Point => ({ x: x + width / 2, y: y + height / 2 });

const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** A distance as seen from a frame that is turned by so many degrees, clockwise. */
export function turned({ x, y }: Point, degrees: number): Point {
  const [sin, cos] = [Math.sin(radians(degrees)), Math.cos(radians(degrees))];
  return { x: x * cos - y * sin, y: x * sin + y * cos };
}

/** The same angle from 0 up to 360, rounded to hundredths. */
export const normalAngle = (degrees: number) =>
  Number.isFinite(degrees) ? (Math.round((((degrees % 360) + 360) % 360) * 100) / 100) % 360 : 0;

/** The direction of a point, in degrees clockwise from the right. */
export const angleTo = (from: Point, to: Point) => (Math.atan2(to.y - from.y, to.x - from.x) * 180) / Math.PI;

interface Resizing {
  least: { width: number; height: number };
  /** By how many degrees the box is turned. */
  angle?: number;
  /** Whether corners keep its proportions. */
  keepsShape?: boolean;
}

/** A box after its handle was moved. The opposite corner or side stays where it is. */
export function resized(
  start: Box,
  handle: Handle,
  by: Point,
  { least, angle = 0, keepsShape = false }: Resizing,
): Box {
  const across = handle.includes("e") ? 1 : handle.includes("w") ? -1 : 0;
  const down = handle.includes("s") ? 1 : handle.includes("n") ? -1 : 0;
  const own = turned(by, -angle);
  let width = Math.max(least.width, start.width + across * own.x);
  let height = Math.max(least.height, start.height + down * own.y);
  if (keepsShape && across && down) {
    const ratio = start.width / start.height;
    const wished = { width: start.width + across * own.x, height: start.height + down * own.y };
    // The size of this shape that is nearest to the pointer.
    const nearest = (wished.width * ratio * ratio + wished.height * ratio) / (ratio * ratio + 1);
    width = Math.max(least.width, least.height * ratio, nearest);
    height = width / ratio;
  }
  const grown = turned({ x: (across * (width - start.width)) / 2, y: (down * (height - start.height)) / 2 }, angle);
  const middle = middleOf(start);
  return { x: middle.x + grown.x - width / 2, y: middle.y + grown.y - height / 2, width, height };
}

/** A line that shows with what a moved box is aligned. */
export interface Guide {
  type: "vertical" | "horizontal";
  position: number;
  start: number;
  end: number;
}

const overhang = 20;
const inLine = 0.5;

const axes = {
  x: { size: "width", other: "y", otherSize: "height", type: "vertical" },
  y: { size: "height", other: "x", otherSize: "width", type: "horizontal" },
} as const;

/** The beginning, middle and end of a box on one axis. */
const pointsOf = (box: Box, axis: "x" | "y") => {
  const size = box[axes[axis].size];
  return [box[axis], box[axis] + size / 2, box[axis] + size];
};

/** A moved box, pulled to edges and middles of others nearby, with the lines that show it. */
export function snapped(box: Box, others: readonly Box[], threshold: number) {
  const place = { ...box };
  for (const axis of ["x", "y"] as const) {
    let nearest = threshold;
    let shift = 0;
    for (const other of others)
      for (const point of pointsOf(box, axis))
        for (const target of pointsOf(other, axis))
          if (Math.abs(target - point) < nearest) {
            nearest = Math.abs(target - point);
            shift = target - point;
          }
    place[axis] += shift;
  }
  return { x: place.x, y: place.y, guides: guidesFor(place, others) };
}

function guidesFor(box: Box, others: readonly Box[]) {
  const guides = new Map<string, Guide>();
  for (const axis of ["x", "y"] as const) {
    const { other: along, otherSize, type } = axes[axis];
    for (const other of others)
      for (const position of pointsOf(other, axis)) {
        if (!pointsOf(box, axis).some((point) => Math.abs(point - position) < inLine)) continue;
        const name = `${type} ${position.toFixed(1)}`;
        const known = guides.get(name);
        const start = Math.min(box[along], other[along]) - overhang;
        const end = Math.max(box[along] + box[otherSize], other[along] + other[otherSize]) + overhang;
        guides.set(name, {
          type,
          position,
          start: Math.min(start, known?.start ?? start),
          end: Math.max(end, known?.end ?? end),
        });
      }
  }
  return [...guides.values()];
}
