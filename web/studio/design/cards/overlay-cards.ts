import { findEditableFields, writeFieldText } from "../html/overlay-fields.ts";
import { parseOverlayHtml } from "../html/overlay-html.ts";
import { createStreamElement, type ElementOf } from "../stream-element.ts";
import { breaking } from "./breaking.ts";
import { like } from "./like.ts";
import type { OverlayCard } from "./overlay-card.ts";
import { social } from "./social.ts";
import { speaker } from "./speaker.ts";
import { starting } from "./starting.ts";
import { subscribe } from "./subscribe.ts";

export const overlayKindOptions: readonly OverlayCard[] = [subscribe, like, social, speaker, starting, breaking];

export const createOverlayCardElement = ({ name, box, html }: OverlayCard): ElementOf<"html"> => ({
  ...createStreamElement("html", name, box),
  data: { html },
});

/** A document without the text in its fields, and without differences that don't matter. */
function canonicalPresetForm(source: string) {
  const page = parseOverlayHtml(source);
  for (const { element } of findEditableFields(page)) writeFieldText(element, "");
  const nodes = page.createTreeWalker(page.documentElement, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_COMMENT);
  const idle: ChildNode[] = [];
  while (nodes.nextNode()) {
    const node = nodes.currentNode as CharacterData;
    if (node.nodeType === Node.COMMENT_NODE || !node.data.trim()) idle.push(node);
  }
  for (const node of idle) node.remove();
  return page.documentElement;
}

const shapes = new Map<OverlayCard, Element>();
const known = new WeakMap<ElementOf<"html">["data"], OverlayCard | null>();

/** The card that a source still is, whatever its fields say; null if it was changed otherwise. */
export function matchOverlayPreset(source: string): OverlayCard | null {
  const card = overlayKindOptions.find(({ id }) => source.includes(`class="${id}-card"`));
  if (!card) return null;
  const shape = shapes.get(card) ?? canonicalPresetForm(card.html);
  shapes.set(card, shape);
  return shape.isEqualNode(canonicalPresetForm(source)) ? card : null;
}

/** The card of an element, found only once for each change. */
export function cardOf(data: ElementOf<"html">["data"]) {
  const before = known.get(data);
  if (before !== undefined) return before;
  const card = matchOverlayPreset(data.html);
  known.set(data, card);
  return card;
}
