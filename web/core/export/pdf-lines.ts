import bidiFactory from "bidi-js";
import { type Look, pickScriptFont, widthOf } from "./pdf-scripts.ts";

const bidi = bidiFactory();
const thai = /[\u0E00-\u0E7F]/;
const rightToLeft = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC]/;
const thaiWords = new Intl.Segmenter("th", { granularity: "word" });
/** The width that a list's mark or a table's cell needs, or a little more. */
const markWidth = 14;
const cellPadding = 16;

type Width = number | string | undefined;
interface TextPart extends Look {
  text: string;
}
interface Node extends Look {
  text?: string | (string | TextPart)[];
  style?: string;
  margin?: number[];
  alignment?: string;
  stack?: Node[];
  ul?: Node[];
  ol?: Node[];
  columns?: (Node & { width?: Width })[];
  table?: { widths: Width[]; body: (Node & { colSpan?: number })[][] };
}
/** Letters in one font and one direction. The level is even from left to right. */
interface Piece {
  text: string;
  level: number;
  font: string | undefined;
  /** The look that this part of the text has by itself. */
  own: Look;
}

/**
 * Makes lines for scripts that need it: the PDF writer sets all words from left to right, and breaks lines only at
 * white space.
 */
export class LineSetter {
  readonly #styles: Readonly<Record<string, Look>>;

  constructor(styles: Readonly<Record<string, Look>>) {
    this.#styles = styles;
  }

  /** A copy of a part of a document, with its lines made for this width. */
  set(node: Node, width: number, around: Look = {}): Node {
    if (typeof node === "string") return needsLines(node) ? this.#lines({ text: node }, width, around) : node;
    if (Array.isArray(node)) return node.map((part: Node) => this.set(part, width, around)) as Node;
    const { text, stack, ul, ol, columns, table, margin = [] } = node;
    const look = { ...around, ...this.#styles[node.style ?? ""], ...node };
    const inside = width - (margin[0] ?? 0) - (margin[2] ?? 0);
    if (text !== undefined) return needsLines(textOf(text)) ? this.#lines(node, inside, look) : node;
    if (stack) return { ...node, stack: stack.map((part) => this.set(part, inside, look)) };
    if (ul) return { ...node, ul: ul.map((part) => this.set(part, inside - markWidth, look)) };
    if (ol) return { ...node, ol: ol.map((part) => this.set(part, inside - markWidth, look)) };
    if (columns) {
      const widths = widthsOf(
        columns.map((column) => column.width),
        inside,
      );
      return { ...node, columns: columns.map((column, index) => this.set(column, widths[index] ?? 0, look)) };
    }
    if (!table) return node;
    const widths = widthsOf(table.widths, inside);
    const widthAt = (index: number, columns = 1) =>
      widths.slice(index, index + columns).reduce((sum, column) => sum + column, -cellPadding);
    const body = table.body.map((row) => row.map((cell, index) => this.set(cell, widthAt(index, cell.colSpan), look)));
    return { ...node, table: { ...table, body } };
  }

  #lines({ text = "", ...rest }: Node, width: number, look: Look): Node {
    const whole = textOf(text);
    const { levels, paragraphs } = bidi.getEmbeddingLevels(whole);
    let at = 0;
    const letters = [text].flat().flatMap((part) => {
      const { text, ...own } = typeof part === "string" ? { text: part } : part;
      return Array.from(text, (letter): Piece => {
        const level = levels[at] ?? 0;
        at += letter.length;
        return { text: letter, level, own, font: pickScriptFont(letter.codePointAt(0) ?? 0)?.family };
      });
    });
    const lines = paragraphs.flatMap(({ start, end, level }) =>
      broken(letters.splice(0, Array.from(whole.slice(start, end + 1)).length), width, look).map((line) => ({
        text: inReadingOrder(piecesOf(line)).map(drawn),
        noWrap: true,
        alignment: level % 2 ? "right" : (rest.alignment ?? "left"),
      })),
    );
    return lines.length === 1 ? { ...rest, ...lines[0] } : { ...rest, stack: lines };
  }
}

const textOf = (text: NonNullable<Node["text"]> | Piece[]) =>
  [text]
    .flat()
    .map((part) => (typeof part === "string" ? part : part.text))
    .join("");

const needsLines = (text: string) => rightToLeft.test(text) || thai.test(text);

/** Lines with as many words as they have room for. */
function broken(letters: Piece[], width: number, look: Look) {
  const lines: Piece[][] = [];
  let line: Piece[] = [];
  let used = 0;
  for (const word of wordsOf(textOf(letters))) {
    const next = letters.splice(0, Array.from(word).length);
    if (line.length && used + lengthOf(withoutEnd(next), look) > width) {
      lines.push(withoutEnd(line));
      line = [];
      used = 0;
    }
    line.push(...next);
    used += lengthOf(next, look);
  }
  return [...lines, withoutEnd(line)];
}

function lengthOf(letters: Piece[], look: Look) {
  const widths = piecesOf(letters).map(({ text, font, own }) => widthOf(text, { ...look, ...own, font }));
  return widths.reduce((sum, width) => sum + width, 0);
}

/** Words with the white space after them. */
const wordsOf = (text: string) =>
  (text.match(/(?:^\s+)?\S+\s*/g) ?? []).flatMap((word) =>
    thai.test(word) ? Array.from(thaiWords.segment(word), ({ segment }) => segment) : word,
  );

const isSpace = ({ text }: Piece) => !text.trim();
const withoutEnd = (letters: Piece[]) => letters.slice(0, letters.findLastIndex((letter) => !isSpace(letter)) + 1);

function piecesOf(letters: Piece[]) {
  const pieces: Piece[] = [];
  for (const letter of letters) {
    const last = pieces.at(-1);
    const { font, level, own } = letter;
    const goesOn =
      last?.font === font && last?.level === level && last.own === own && isSpace(last) === isSpace(letter);
    if (last && goesOn) last.text += letter.text;
    else pieces.push({ ...letter });
  }
  return pieces;
}

/** Pieces as they stand from left to right: text that runs the other way is reversed, inner parts first. */
function inReadingOrder(pieces: Piece[]) {
  for (let level = Math.max(0, ...pieces.map((piece) => piece.level)); level > 0; level--)
    for (let from = 0; from < pieces.length; from++) {
      let to = from;
      while ((pieces[to]?.level ?? 0) >= level) to++;
      pieces.splice(from, to - from, ...pieces.slice(from, to).reverse());
      from = to;
    }
  return pieces;
}

/** A piece for the writer. Fonts of Hebrew and Arabic reverse words themselves. Plain end spaces would be cut. */
function drawn({ text, font, level, own }: Piece): TextPart {
  if (!text.trim()) return { ...own, text: level % 2 ? "\u00A0".repeat(text.length) : text };
  if (font) return { ...own, text, font };
  if (level % 2 === 0) return { ...own, text };
  const mirrored = Array.from(text, (letter) => bidi.getMirroredCharacter(letter) ?? letter);
  return { ...own, text: mirrored.reverse().join("") };
}

function widthsOf(widths: Width[], total: number) {
  const fixed = widths.map((width) => {
    if (typeof width === "number") return width;
    return width?.endsWith("%") ? (total * parseFloat(width)) / 100 : null;
  });
  const taken = fixed.reduce<number>((sum, width) => sum + (width ?? 0), 0);
  const share = (total - taken) / fixed.filter((width) => width === null).length;
  return fixed.map((width) => width ?? share);
}
