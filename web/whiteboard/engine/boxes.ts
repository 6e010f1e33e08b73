/*
 * Translates the geometry of an object's record into pixel boxes and back. boxOf reads the box
 * from whichever fields a kind uses, and fieldsOfBox or fieldsOfLine turn a box or two points into
 * such fields again, rounding only on the way out. movedBy runs an object through both directions,
 * while resized and placedPicture work on pixels alone and leave the conversion to their callers.
 */
import { boardSize } from "../../../protocol/room/board.ts";
import type { WbChange, WbObject } from "../../../protocol/room/whiteboard.ts";
import type { Box, Point } from "../../core/boxes.ts";

const { width: boardWidth, height: boardHeight } = boardSize;

// The engine works with boxes and points in the board's own pixels. Records carry fractions of the board.

const digits = (value: number) => Math.round(value * 10_000) / 10_000;
/**
 * Fractions are rounded to four decimals, a step of 0.16 pixels on a width of 1600, so a box that
 * is written and read again may differ by part of a pixel.
 */
export const toX = (x: number) => digits(x / boardWidth);
export const toY = (y: number) => digits(y / boardHeight);
const fromX = (x: number | string) => Number(x) * boardWidth;
const fromY = (y: number | string) => Number(y) * boardHeight;

export function boxBetween(a: Point, b: Point): Box {
  return { x: Math.min(a.x, b.x), y: Math.min(a.y, b.y), width: Math.abs(a.x - b.x), height: Math.abs(a.y - b.y) };
}

/**
 * The list is flat, x and y in turn, so four numbers give two points. An odd last number has no
 * partner and is dropped, as the length is cut to a whole number.
 */
export const pointsOf = (points: readonly number[]): Point[] =>
  Array.from({ length: points.length / 2 }, (_, index) => ({
    x: fromX(points[2 * index] ?? 0),
    y: fromY(points[2 * index + 1] ?? 0),
  }));

/** A line's two ends. */
export const endsOf = (line: Extract<WbObject, { type: "line" }>): [Point, Point] => [
  { x: fromX(line.x1), y: fromY(line.y1) },
  { x: fromX(line.x2), y: fromY(line.y2) },
];

export function boxOf(object: WbObject): Box {
  switch (object.type) {
    case "pencil": {
      const points = pointsOf(object.points);
      const xs = points.map(({ x }) => x);
      const ys = points.map(({ y }) => y);
      return boxBetween({ x: Math.min(...xs), y: Math.min(...ys) }, { x: Math.max(...xs), y: Math.max(...ys) });
    }
    case "line":
      return boxBetween(...endsOf(object));
    case "ellipse": {
      const [width, height] = [fromX(2 * object.rx), fromY(2 * object.ry)];
      return { x: fromX(object.x) - width / 2, y: fromY(object.y) - height / 2, width, height };
    }
    case "triangle": {
      // Relies on the exact order and spaces that fieldsOfBox writes. "M 0.2 0.1 L 0.3 0.3 H 0.1 L
      // 0.2 0.1" gives top 0.1, right 0.3, bottom 0.3 and left 0.1; the letters become NaN, but
      // their places are skipped.
      const [, , top = 0, , right = 0, bottom = 0, , left = 0] = object.points.split(" ").map(Number);
      return boxBetween({ x: fromX(left), y: fromY(top) }, { x: fromX(right), y: fromY(bottom) });
    }
    case "rectangle":
    case "image":
      return { x: fromX(object.x), y: fromY(object.y), width: fromX(object.width), height: fromY(object.height) };
    case "text":
    case "sticky":
      return {
        x: fromX(object.tleft),
        y: fromY(object.ttop),
        width: fromX(object.twidth),
        height: fromY(object.theight),
      };
  }
}

/** The fields that put an object of a kind into a box. */
export function fieldsOfBox<Kind extends WbObject["type"]>(type: Kind, box: Box) {
  const { x, y, width, height } = box;
  const [left, top, right, bottom] = [toX(x), toY(y), toX(x + width), toY(y + height)];
  const apex = `${String(toX(x + width / 2))} ${String(top)}`;
  // A line made from a box runs from its top left to its bottom right, and a stroke gets no
  // fields, so movedBy leaves strokes where they are.
  const fields = {
    ellipse: { x: toX(x + width / 2), y: toY(y + height / 2), rx: toX(width / 2), ry: toY(height / 2) },
    triangle: { points: `M ${apex} L ${String(right)} ${String(bottom)} H ${String(left)} L ${apex}` },
    rectangle: { x: left, y: top, width: String(toX(width)), height: String(toY(height)) },
    image: { x: left, y: top, width: String(toX(width)), height: String(toY(height)) },
    text: { tleft: left, ttop: top, twidth: toX(width), theight: toY(height) },
    sticky: { tleft: left, ttop: top, twidth: toX(width), theight: toY(height) },
    line: fieldsOfLine(box, { x: x + width, y: y + height }),
    pencil: {},
  };
  return fields[type];
}

/** The box of a new picture, smaller for large ones, in its own shape and wholly on the board. */
export function placedPicture(width: number, height: number): Box {
  const isWide = width > 1920;
  const isHigh = height > 1080;
  const part = isWide && isHigh ? 6 : isWide || isHigh ? 4 : 2;
  const [x, y] = [200, 150];
  // The chosen part applies unless the room to the right of x or below y asks for a still smaller
  // scale.
  const scale = Math.min(1 / part, (boardWidth - x) / width, (boardHeight - y) / height);
  return { x, y, width: width * scale, height: height * scale };
}

export const fieldsOfLine = (from: Point, to: Point) => ({
  x1: String(toX(from.x)),
  y1: String(toY(from.y)),
  x2: String(toX(to.x)),
  y2: String(toY(to.y)),
});

/** The fields that move an object. It keeps its size, and a line its direction. */
export function movedBy(object: WbObject, way: Point): Partial<WbChange> {
  const move = ({ x, y }: Point) => ({ x: x + way.x, y: y + way.y });
  // A box does not tell which way a line runs, so a line is moved by its ends. Through fieldsOfBox
  // a rising one would come out falling.
  if (object.type === "line") {
    const [from, to] = endsOf(object);
    return fieldsOfLine(move(from), move(to));
  }
  const box = boxOf(object);
  return fieldsOfBox(object.type, { ...box, ...move(box) });
}

export type Corner = "rs1" | "rs2" | "rs3" | "rs4";

export const cornersOf = ({ x, y, width, height }: Box): Record<Corner, Point> => ({
  rs1: { x, y },
  rs2: { x: x + width, y },
  rs3: { x: x + width, y: y + height },
  rs4: { x, y: y + height },
});

const opposite: Record<Corner, Corner> = { rs1: "rs3", rs2: "rs4", rs3: "rs1", rs4: "rs2" };

/** Moves a corner to the pointer while the opposite one stays. The box turns over where they meet. */
export function resized(box: Box, corner: Corner, pointer: Point, keepsShape = false): Box {
  const fixed = cornersOf(box)[opposite[corner]];
  const free = boxBetween(fixed, pointer);
  // Without a width or a height there is no shape to keep, and the factors below would divide by
  // zero.
  if (!keepsShape || !box.width || !box.height) return free;
  // The larger factor wins, so the box reaches the pointer along one axis and may pass it along
  // the other.
  const factor = Math.max(free.width / box.width, free.height / box.height);
  const [width, height] = [box.width * factor, box.height * factor];
  return {
    x: pointer.x < fixed.x ? fixed.x - width : fixed.x,
    y: pointer.y < fixed.y ? fixed.y - height : fixed.y,
    width,
    height,
  };
}
