/*
 * Turns the editor's HTML into content for pdfmake. The block elements are taken in document
 * order, and each becomes an entry with its layout, followed by its pictures. Inside a block,
 * nested inline elements are flattened into runs of text that gather the looks of the elements
 * around them. List numbers are carried from block to block in one array, so the blocks have to be
 * handled in order.
 */
import type { Content, ContentText } from "pdfmake/interfaces";

type Look = Omit<ContentText, "text">;
type Run = ContentText & { text: string };

const point = 11;
const headings: Record<string, number> = { H1: 22, H2: 18, H3: 15, H4: 13, H5: 12, H6: 11 };
const looks: Record<string, Look> = {
  STRONG: { bold: true },
  EM: { italics: true },
  U: { decoration: "underline" },
  S: { decoration: "lineThrough" },
  SUB: { sub: true },
  SUP: { sup: true },
  CODE: { background: "#eeeeee" },
};
/**
 * Used in turn by level, so level 3 starts again with decimal.
 */
const numberings = ["decimal", "lower-alpha", "lower-roman"] as const;
/**
 * Factors of the base size: huge gives 2.5 * 11 = 27.5.
 */
const sizes: Record<string, number> = { small: 0.75, large: 1.5, huge: 2.5 };

/** Lays out notes as text on as many pages as it takes. `html` is what the editor writes. */
export function notesContent(html: string): Content[] {
  const { body } = new DOMParser().parseFromString(html, "text/html");
  const numbers: number[] = [];
  return [...body.querySelectorAll("p, h1, h2, h3, h4, h5, h6, blockquote, li, .ql-code-block, tr")].flatMap(
    (block) => {
      // Takes only PNG and JPEG data addresses and leaves other images out. Pictures come after
      // the whole text of their block, not at their place within it.
      const pictures = [...block.querySelectorAll("img")].flatMap(({ src }) =>
        /^data:image\/(png|jpeg)/.test(src) ? { image: src, fit: [480, 600] as [number, number] } : [],
      );
      // numberOf has to see paragraphs and headings too, because they reset the counts.
      const shown = block.tagName === "TR" ? cellsOf(block) : listed(block, numberOf(block, numbers));
      return [{ ...blockLook(block), ...shown } as Content, ...pictures];
    },
  );
}

function lineOf(block: Element) {
  const text = runsOf(block, {});
  // A space gives an empty block a line of its own, so blank lines stay visible.
  return { text: text.length ? text : " " };
}

/** A row of a table. All of its cells are equally wide, as in the editor. */
const cellsOf = (row: Element) => ({
  columns: [...row.children].map((cell) => ({ ...blockLook(cell), ...lineOf(cell), margin: [0, 0, 12, 0] })),
});

function listed(block: Element, number: number) {
  const line = lineOf(block);
  if (block.tagName !== "LI") return line;
  // Each line is a list of one item, so start carries the count on: number 3 at level 1 is shown
  // as c.
  return number ? { ol: [line], start: number, type: numberings[levelOf(block) % numberings.length] } : { ul: [line] };
}

/** The number of a list's line, or 0. As in the editor, each level counts by itself, and on after points or a quote. */
function numberOf(block: Element, last: number[]) {
  if (/^(P|H\d)$/.test(block.tagName)) last.length = 0;
  if (block.tagName !== "LI") return 0;
  const level = levelOf(block);
  // Cuts off deeper levels, so they start again. Ordered lines at levels 0, 1, 1, 0, 1 get 1, 1,
  // 2, 2, 1.
  last.length = level + 1;
  if (block.getAttribute("data-list") !== "ordered") return 0;
  return (last[level] = (last[level] ?? 0) + 1);
}

function blockLook(block: Element): Look {
  // Each level is 24 wide, so a quote at level 2 starts at 48 + 16 = 64.
  const indent = levelOf(block) * 24;
  const isQuote = block.tagName === "BLOCKQUOTE";
  const isRightToLeft = block.classList.contains("ql-direction-rtl");
  return {
    fontSize: headings[block.tagName] ?? point,
    bold: block.tagName in headings,
    italics: isQuote,
    alignment: (valueOf(block, "align") || (isRightToLeft ? "right" : "left")) as "left",
    margin: [indent + (isQuote ? 16 : 0), 0, 0, 4],
    ...(block.classList.contains("ql-code-block") && { background: "#eeeeee", preserveLeadingSpaces: true }),
  };
}

/**
 * Later spreads win, so an inner element overrides what it inherits. The editor's own ql-ui
 * elements are skipped with all they contain.
 */
function runsOf(parent: Element, around: Look): Run[] {
  return [...parent.childNodes].flatMap((child) => {
    if (child instanceof Text) return { ...around, text: child.data };
    if (!(child instanceof HTMLElement) || child.classList.contains("ql-ui")) return [];
    return runsOf(child, { ...around, ...looks[child.tagName], ...ownLook(child) });
  });
}

/**
 * The link comes last, so its colour replaces one set on the same element.
 */
function ownLook(element: HTMLElement): Look {
  const size = sizes[valueOf(element, "size")];
  const { color, backgroundColor } = element.style;
  return {
    ...(size && { fontSize: size * point }),
    ...(color && { color: hexOf(color) }),
    ...(backgroundColor && { background: hexOf(backgroundColor) }),
    ...(element instanceof HTMLAnchorElement && { link: element.href, color: "#5b3fe4", decoration: "underline" }),
  };
}

/** The editor marks what it does by classes such as "ql-align-center". */
const valueOf = ({ className }: Element, name: string) =>
  new RegExp(`(?:^| )ql-${name}-(\\S+)`).exec(className)?.[1] ?? "";

/**
 * Without an indent class the value is an empty string, which Number turns into 0.
 */
const levelOf = (block: Element) => Number(valueOf(block, "indent"));

/**
 * Turns rgb(255, 0, 10) into #ff000a and leaves out any alpha part. Colours in other forms are
 * returned unchanged.
 */
const hexOf = (color: string) => {
  const parts = color.match(/\d+/g)?.slice(0, 3);
  return color.startsWith("rgb") && parts
    ? `#${parts.map((part) => Number(part).toString(16).padStart(2, "0")).join("")}`
    : color;
};
