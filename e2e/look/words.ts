// Words that lie on others, end without a sign or can't be told from their ground. Runs in the browser.
import { comesOut, coversOnPurpose } from "./covers.ts";
import { colourOf, contrast, groundAt, paints } from "./colours.ts";
import {
  areaOf,
  type Box,
  called,
  common,
  heightOf,
  isSeen,
  pathOf,
  quoted,
  type Sight,
  sightOf,
  styleOf,
  widthOf,
} from "./scene.ts";

interface Line {
  text: Text;
  parent: Element;
  /** The middle of its height, as tight lines overlap each other. */
  box: Box;
  sight: Sight;
}

const controls = "a, button, label";
const leastContrast = 3;
const icons = "mat-icon, .material-icons, .emoji";

/**
 * Needs the style sheet that `faults` adopts first: `elementsFromPoint` passes over elements
 * without pointer events, and their words would then be skipped without a report.
 */
export function* faultsOfWords() {
  const lines: Line[] = [];
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    const parent = text.parentElement;
    if (!parent || !/[\p{L}\p{N}]/u.test(text.data) || parent.closest(icons) || !isSeen(parent)) continue;
    if (colourOf(styleOf(parent).color).alpha < 0.1) continue;
    const drawn = linesOf(text, parent);
    // Gets the lines before the filter below, which drops those that are cut away almost wholly.
    yield* cutWords(drawn);
    lines.push(...drawn.filter(({ sight }) => widthOf(sight.box) > 2 && heightOf(sight.box) > 2));
  }
  yield* wordsOnWords(lines);
  yield* hiddenWords(lines);
}

function linesOf(text: Text, parent: Element): Line[] {
  const range = document.createRange();
  range.selectNodeContents(text);
  return [...range.getClientRects()]
    .filter(({ width, height }) => width > 2 && height > 4)
    .map(({ left, right, top, height }) => {
      const box = { left, right, top: top + height * 0.2, bottom: top + height * 0.8 };
      // The walk starts at the parent itself and not at its container, because the parent may be
      // what cuts its own text.
      return { text, parent, box, sight: sightOf(parent, box, parent) };
    });
}

/**
 * Yields at most one fault for a text, for its first line that loses more than 5 % of its band
 * where no scrolling brings it back.
 */
function* cutWords(lines: Line[]) {
  const [first] = lines;
  if (!first || !lines.some(({ sight }) => areaOf(sight.box))) return; // a page of a slide show, a closed part
  const cut = lines.find(({ sight, box }) => sight.cut && areaOf(sight.box) < areaOf(box) * 0.95);
  const by = cut?.sight.cut;
  const control = first.parent.closest(controls);
  // Inside a link, button or label, only something within it can count as the cutter, since
  // `contains` is also true for the control itself.
  if (!by || isHonest(by, first.parent) || (control && by.contains(control))) return;
  yield `${quoted(first.text.data)} (${pathOf(first.parent)}) is cut without a sign by ${called(by)}`;
}

/** Whether dots or a fading edge show that there is more. */
function isHonest(by: Element, parent: Element) {
  let block = parent;
  // Dots are set on the block that holds the text, so inline parents are climbed first. They count
  // only if that same block does the cutting.
  while (styleOf(block).display === "inline" && block.parentElement) block = block.parentElement;
  if (block === by && styleOf(by).textOverflow === "ellipsis") return true;
  for (let part: Element | null = parent; part; part = part.parentElement) {
    const { webkitLineClamp, maskImage } = styleOf(part);
    if (webkitLineClamp !== "none" || maskImage !== "none") return true;
    if (part === by) return false;
  }
  return false;
}

function* wordsOnWords(lines: Line[]) {
  // The order by top edge lets the inner loop stop at the first line that begins below this one;
  // unsorted, the `break` would lose pairs.
  const sorted = lines.toSorted((a, b) => a.sight.box.top - b.sight.box.top);
  for (const [index, one] of sorted.entries())
    for (const other of sorted.slice(index + 1)) {
      if (other.sight.box.top >= one.sight.box.bottom) break;
      if (other.text === one.text) continue;
      const both = common(one.sight.box, other.sight.box);
      if (widthOf(both) < 4 || heightOf(both) < 2) continue;
      const stack = document.elementsFromPoint((both.left + both.right) / 2, (both.top + both.bottom) / 2);
      const depthOf = ({ parent }: Line) => stack.indexOf(parent);
      // The stack runs from the top down, so the smaller index lies above. A parent that isn't in
      // it has -1 and becomes `upper`, so one test below catches both cases.
      const [upper, lower] = depthOf(one) < depthOf(other) ? [one, other] : [other, one];
      // The slice includes the upper parent but not the lower one: with depths 0 and 3, a
      // background on 0, 1 or 2 hides the lower words, and nothing clashes.
      if (depthOf(upper) < 0 || stack.slice(depthOf(upper), depthOf(lower)).some(paints)) continue;
      if (coversOnPurpose(upper.parent, lower.parent)) continue;
      yield `${quoted(upper.text.data)} (${pathOf(upper.parent)}) stands on ${quoted(lower.text.data)} (${pathOf(lower.parent)})`;
    }
}

function* hiddenWords(lines: Line[]) {
  for (const { text, parent, sight } of lines) {
    const { box } = sight;
    const named = `${quoted(text.data)} (${pathOf(parent)})`;
    const covers: Element[] = [];
    let free = 0;
    // Stays infinite if no place has a known ground, so words on pictures or gradients are never
    // called unreadable.
    let worst = Infinity;
    let colours = "";
    for (const share of [0.06, 0.35, 0.65, 0.94]) {
      const stack = document.elementsFromPoint(box.left + widthOf(box) * share, (box.top + box.bottom) / 2);
      const index = stack.indexOf(parent);
      // The parent isn't hit here, so the place counts neither as free nor as covered.
      if (index < 0) continue;
      const cover = stack
        .slice(0, index)
        .find((part) => !parent.contains(part) && !part.contains(parent) && paints(part));
      if (cover) {
        covers.push(cover);
        continue;
      }
      free++;
      // Starts with the parent itself, whose own background is the first layer behind its words.
      const ground = groundAt(stack.slice(index));
      if (!ground) continue;
      const seen = contrast(parent, ground);
      if (seen.ratio < worst) [worst, colours] = [seen.ratio, seen.colours];
    }
    // Covered at three places and free at one, the words are reported with the first cover;
    // covered at all four, they aren't.
    const [cover] = free ? covers : []; // as a whole, words lie under what stands for them
    if (cover && !parent.closest(controls) && !coversOnPurpose(cover, parent) && !comesOut(box, sight, cover))
      yield `${named} lies under ${called(cover)}`;
    else if (worst < leastContrast && !parent.closest(":disabled, [aria-disabled=true], [inert]"))
      yield `${named} can't be read: ${colours}, contrast ${worst.toFixed(1)}`;
  }
}
