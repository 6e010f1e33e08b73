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
const sizes: Record<string, number> = { small: 0.75, large: 1.5, huge: 2.5 };

/** Lays out notes as text on as many pages as it takes. `html` is what the editor writes. */
export function notesContent(html: string): Content[] {
  const { body } = new DOMParser().parseFromString(html, "text/html");
  let number = 0;
  return [...body.querySelectorAll("p, h1, h2, h3, h4, h5, h6, blockquote, li, .ql-code-block")].flatMap((block) => {
    const isNumbered = block.getAttribute("data-list") === "ordered" && !valueOf(block, "indent");
    number = isNumbered ? number + 1 : 0;
    const pictures = [...block.querySelectorAll("img")].flatMap(({ src }) =>
      /^data:image\/(png|jpeg)/.test(src) ? { image: src, fit: [480, 600] as [number, number] } : [],
    );
    return [{ ...blockLook(block), ...listed(block, runsOf(block, {}), number) } as Content, ...pictures];
  });
}

function listed(block: Element, text: Run[], number: number) {
  const line = { text: text.length ? text : " " };
  if (block.tagName !== "LI") return line;
  return number ? { ol: [line], start: number } : { ul: [line] };
}

function blockLook(block: Element): Look {
  const indent = Number(valueOf(block, "indent")) * 24;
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

function runsOf(parent: Element, around: Look): Run[] {
  return [...parent.childNodes].flatMap((child) => {
    if (child instanceof Text) return { ...around, text: child.data };
    if (!(child instanceof HTMLElement) || child.classList.contains("ql-ui")) return [];
    return runsOf(child, { ...around, ...looks[child.tagName], ...ownLook(child) });
  });
}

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

const hexOf = (color: string) => {
  const parts = color.match(/\d+/g)?.slice(0, 3);
  return color.startsWith("rgb") && parts
    ? `#${parts.map((part) => Number(part).toString(16).padStart(2, "0")).join("")}`
    : color;
};
