/*
 * Turns records into SVG elements. drawObject makes or reuses the element, sets the attributes
 * that attributesOf derives from the record in board pixels, and then adds what only boxes of text
 * or pictures need. Calling it again with the same element updates that element in place.
 */
import type { WbObject } from "../../../protocol/room/whiteboard.ts";
import type { BoardPictures } from "./board-pictures.ts";
import { drawBox } from "./box-view.ts";
import { boxOf, endsOf, pointsOf } from "./boxes.ts";
import { strokePath } from "./stroke-path.ts";

/**
 * Texts and notes are HTML inside a foreignObject, which lets them wrap, scroll and be edited.
 */
const tags = {
  pencil: "path",
  ellipse: "ellipse",
  rectangle: "rect",
  triangle: "path",
  line: "line",
  text: "foreignObject",
  sticky: "foreignObject",
  image: "image",
} as const;

export const svgElement = (tag: string) => document.createElementNS("http://www.w3.org/2000/svg", tag);

export function setAll(element: Element, attributes: Record<string, string | number>) {
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
}

/** Draws an object as its record tells, whoever made it, into the element that it has already. */
export function drawObject(object: WbObject, pictures: BoardPictures, drawn?: SVGElement) {
  // An element's tag cannot change, so the one passed in must have been made for the same type.
  const element = drawn ?? svgElement(tags[object.type]);
  element.id = object.id;
  setAll(element, attributesOf(object));
  if (object.type === "text" || object.type === "sticky") drawBox(object, element);
  // Without "none" a picture would keep its own proportions inside the box instead of filling it.
  if (object.type === "image") setAll(element, { href: pictures.addressOf(object.src), preserveAspectRatio: "none" });
  return element;
}

function attributesOf(object: WbObject): Record<string, string | number> {
  switch (object.type) {
    case "pencil":
      return {
        d: strokePath(pointsOf(object.points)),
        stroke: object.pencilColor,
        "stroke-width": object.pencilThickness,
      };
    case "line": {
      const [from, to] = endsOf(object);
      return { x1: from.x, y1: from.y, x2: to.x, y2: to.y, stroke: object.shapeBorderColor, "stroke-width": 4 };
    }
    case "ellipse": {
      const { x, y, width, height } = boxOf(object);
      return { cx: x + width / 2, cy: y + height / 2, rx: width / 2, ry: height / 2, ...coloursOf(object) };
    }
    case "triangle": {
      const { x, y, width, height } = boxOf(object);
      // The record's path is in fractions, so a new one is built in pixels. The apex lies above
      // the middle of the base.
      const [middle, right, bottom] = [x + width / 2, x + width, y + height].map(String) as [string, string, string];
      return { d: `M${middle} ${String(y)}L${right} ${bottom}H${String(x)}Z`, ...coloursOf(object) };
    }
    case "rectangle":
      return { ...boxOf(object), ...coloursOf(object) };
    case "image":
    case "text":
    case "sticky":
      // The names of a box's sides are also the names of the SVG attributes, so it can be spread
      // as it is.
      return { ...boxOf(object) };
  }
}

const coloursOf = ({ shapeBorderColor, shapeFillColor }: { shapeBorderColor: string; shapeFillColor: string }) => ({
  stroke: shapeBorderColor,
  fill: shapeFillColor,
  "stroke-width": 4,
});
