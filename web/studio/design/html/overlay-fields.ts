// The texts of an HTML layer as fields, which a host can change without seeing the markup.
import { parseOverlayHtml } from "./overlay-html.ts";

/** The attribute by which authors name fields. All fields of cards have it. */
const fieldAttribute = "data-stream-field";
const labelAttribute = "data-stream-label";
const singleLine = '[data-stream-multiline="false"]';
/** The prefix for all other elements with text, which are fields, too, except in our own cards. */
const generic = "generic:";
const cardRoot = ".overlay-root";
/** Elements whose whole text is one field. Any other element may hold several, and needs text of its own. */
const phrases = "h1, h2, h3, h4, h5, h6, p, button, label, small, strong";
const unseen =
  'svg, math, style, script, noscript, template, head, iframe, object, canvas, video, audio, [class*="material-icons"], [class*="material-symbols"], [hidden], [aria-hidden="true"], [style*="display:none" i], [style*="display: none" i], [style*="visibility:hidden" i], [style*="visibility: hidden" i]';

export interface EditableField {
  id: string;
  label: string;
  multiline: boolean;
  element: Element;
}

const isVisible = (element: Element) => !element.closest(unseen);

const named = (page: Document) =>
  [...page.body.querySelectorAll(`[${fieldAttribute}]`)].filter(
    (element) => isVisible(element) && !element.parentElement?.closest(`[${fieldAttribute}]`),
  );

export function findEditableFields(page: Document): EditableField[] {
  const elements = named(page);
  const keyOf = (element: Element) => element.getAttribute(fieldAttribute) || pathOf(element);
  const others = page.querySelector(cardRoot) ? [] : wordyElements(page, elements);
  const all = [...elements, ...others].sort(bySource);
  const keys = all.map(keyOf);
  return all.map((element, index) => {
    const key = keys[index] ?? "";
    const earlier = keys.slice(0, index).filter((other) => other === key).length;
    return {
      id: earlier ? `${key}:copy:${String(earlier)}` : key,
      label: element.getAttribute(labelAttribute)?.trim() || labelOf(element),
      multiline: !element.matches(singleLine),
      element,
    };
  });
}

/** Keeps the field that is being written in at its place. */
const bySource = (one: Element, other: Element) =>
  one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1;

/** The outermost elements with text. */
function wordyElements(page: Document, taken: readonly Element[]) {
  const found: Element[] = [];
  for (const element of page.body.querySelectorAll("*")) {
    if (!isVisible(element) || [...taken, ...found].some((one) => one.contains(element) || element.contains(one)))
      continue;
    const words = element.matches(phrases) ? wordNodes(element) : [...element.childNodes];
    if (words.some(({ nodeType, nodeValue }) => nodeType === Node.TEXT_NODE && nodeValue?.trim())) found.push(element);
  }
  return found;
}

const labels: readonly (readonly [string, string])[] = [
  ["h1, h2, h3, h4, h5, h6, strong", "Heading"],
  ["p", "Message"],
  ["button", "Button label"],
  ["small, label", "Label"],
];
const labelOf = (element: Element) => labels.find(([tags]) => element.matches(tags))?.[1] ?? "Text";

function pathOf(element: Element) {
  const steps: string[] = [];
  for (let at: Element | null = element; at && at !== at.ownerDocument.body; at = at.parentElement) {
    const alike = [...(at.parentElement?.children ?? [])].filter(({ localName }) => localName === at?.localName);
    steps.unshift(`${at.localName}:${String(alike.indexOf(at) + 1)}`);
  }
  return generic + steps.join(">");
}

const isBreak = (node: Node): node is Element => node.nodeName === "BR";

/** An element's texts and line breaks, in order. */
function wordNodes(element: Element): (Text | Element)[] {
  return [...element.childNodes].flatMap((node) => {
    if (node.nodeType === Node.TEXT_NODE) return node as Text;
    if (node.nodeType !== Node.ELEMENT_NODE || !isVisible(node as Element)) return [];
    return isBreak(node) ? node : wordNodes(node as Element);
  });
}

const withBreaks = (text: string) => text.replace(/\r\n?/g, "\n");

export const readFieldText = (element: Element) =>
  withBreaks(
    wordNodes(element)
      .map((node) => (isBreak(node) ? "\n" : (node as Text).data))
      .join(""),
  );

/** Puts a text into an element. Parts with their own look get as much of it as they had before. */
export function writeFieldText(element: Element, text: string) {
  const nodes = wordNodes(element);
  const pieces = nodes.filter((node) => !isBreak(node) && (node as Text).data.trim()) as Text[];
  for (const node of nodes)
    if (isBreak(node)) node.remove();
    else if (!pieces.includes(node as Text)) (node as Text).data = "";
  if (!pieces.length) {
    const leaf = [...element.querySelectorAll("*")].find((inner) => !inner.firstElementChild && isVisible(inner));
    const piece = element.ownerDocument.createTextNode("");
    (leaf ?? element).prepend(piece);
    pieces.push(piece);
  }
  const letters = [...text];
  const before = pieces.map(({ data }) => [...data].length);
  const whole = before.reduce((sum, length) => sum + length, 0) || 1;
  let [start, passed] = [0, 0];
  for (const [index, piece] of pieces.entries()) {
    passed += before[index] ?? 0;
    const isLast = index === pieces.length - 1;
    const end = isLast ? letters.length : wordBreakNear(letters, Math.round((letters.length * passed) / whole), start);
    writeLines(piece, letters.slice(start, end).join(""));
    start = end;
  }
}

function wordBreakNear(letters: readonly string[], wished: number, start: number) {
  const breaks = letters.flatMap((_, at) => (at > 0 && at >= start && !letters[at - 1]?.trim() ? at : []));
  const distance = (at: number) => Math.abs(at - wished);
  return breaks.length
    ? breaks.reduce((best, at) => (distance(at) < distance(best) ? at : best))
    : Math.min(letters.length, Math.max(start, wished));
}

function writeLines(node: Text, text: string) {
  const [first = "", ...others] = text.split("\n");
  node.data = first;
  const page = node.ownerDocument;
  node.after(...others.flatMap((line) => [page.createElement("br"), page.createTextNode(line)]));
}

/** The source with another text in one of its fields. */
export function withFieldText(source: string, id: string, text: string) {
  const page = parseOverlayHtml(source);
  const field = findEditableFields(page).find((one) => one.id === id);
  const words = withBreaks(text);
  if (!field || readFieldText(field.element) === words) return source;
  if (id.startsWith(generic)) {
    // so that it stays this field even without text
    field.element.setAttribute(fieldAttribute, id);
    field.element.setAttribute(labelAttribute, field.label);
  }
  writeFieldText(field.element, words);
  return sourceOf(page, source);
}

/** The source of a changed page. A snippet stays a snippet. */
function sourceOf(page: Document, before: string) {
  if (!/<!doctype|<(html|head|body)[\s>]/i.test(before)) return page.head.innerHTML + page.body.innerHTML;
  return (page.doctype ? `<!doctype ${page.doctype.name}>\n` : "") + page.documentElement.outerHTML;
}
