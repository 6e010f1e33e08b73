import type { WbObject } from "../../../protocol/room/whiteboard.ts";
import { cleanBoxMarkup } from "./box-markup.ts";

type TextBox = Extract<WbObject, { type: "text" | "sticky" }>;

/** Adds the house's own font and the emoji behind a family, as not every machine has them all. */
export const familyWithEmoji = (family: string) => `${family}, "Figtree Variable", "Noto Color Emoji", sans-serif`;

/** Style inside the drawing, so that it goes along when the board is saved as a picture. */
export const drawingStyle = `
  foreignObject { overflow: visible; }
  .wb-box {
    box-sizing: border-box; width: 100%; height: 100%; padding: 8px; overflow: auto; overflow-wrap: anywhere;
    scrollbar-width: thin; outline: 0; color: #1a1a1a; line-height: 1.32; cursor: inherit;
  }
  .wb-box, .wb-box div, .wb-box p { unicode-bidi: plaintext; text-align: start; margin: 0; }
  .wb-box.sticky { box-shadow: 0 15px 25px rgb(80 80 80 / 38%); }
  .wb-box[contenteditable="true"] { cursor: text; user-select: text; }
  .wb-moved { opacity: 0.5; }
`;

const drawnText = new WeakMap<Element, string>();

/** Draws a text box or note. Of the sender's style only background, family and size count. */
export function drawBox({ type, style, text }: TextBox, around: Element) {
  const box = (around.firstElementChild ?? around.appendChild(document.createElement("div"))) as HTMLElement;
  box.className = `wb-box ${type}`;
  const wished = document.createElement("div").style;
  wished.cssText = style;
  box.style.backgroundColor = wished.backgroundColor;
  box.style.fontFamily = familyWithEmoji(wished.fontFamily || "Arial");
  box.style.fontSize = wished.fontSize;
  if (box.isContentEditable || drawnText.get(box) === text) return;
  drawnText.set(box, text);
  box.innerHTML = cleanBoxMarkup(text);
}
