import { clamp } from "../../core/clamp.ts";
import { isBadgeCut, widthOfBadge } from "./badge-painting.ts";
import { designFrame, type StreamElement } from "./stream-element.ts";
import { heightOfText, isTextCut } from "./text-painting.ts";

/** Whether an element is too small for its text. */
export function isCut(element: StreamElement) {
  const [width, height] = [element.w * designFrame.width, element.h * designFrame.height];
  if (element.type === "text") return isTextCut(element.data, width, height);
  return element.type === "badge" && isBadgeCut(element.data, width, height);
}

/** The change of an element's box that shows all its text. The box stays in the frame. */
export function fittingBox(element: StreamElement): Partial<Pick<StreamElement, "x" | "y" | "w" | "h">> {
  const { x, y, w, h } = element;
  if (element.type === "text") {
    const higher = Math.min(1, heightOfText(element.data, w * designFrame.width) / designFrame.height);
    const above = { top: 0, middle: 0.5, bottom: 1 }[element.data.verticalAlign];
    return higher > h ? { y: clamp(y - above * (higher - h), 0, 1 - higher), h: higher } : {};
  }
  if (element.type !== "badge") return {};
  const wider = Math.min(1, widthOfBadge(element.data, h * designFrame.height) / designFrame.width);
  return wider > w ? { x: clamp(x, 0, 1 - wider), w: wider } : {};
}
