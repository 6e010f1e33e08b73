import pdfMake from "pdfmake/build/pdfmake";

interface ScriptFont {
  family: string;
  url: string;
  /** The characters for which it is used. */
  test: RegExp;
}
/** A part of a text in its own font. */
interface TextRun {
  font: string;
  text: string;
}
/** A font as the writer uses it. */
interface WriterFont {
  widthOfString(text: string, size: number): number;
  font: { hasGlyphForCodePoint(codePoint: number): boolean };
}
export interface Look {
  font?: string | undefined;
  fontSize?: number | undefined;
  bold?: boolean | undefined;
  italics?: boolean | undefined;
}

const han = "\\u3400-\\u4DBF\\u4E00-\\u9FFF\\u3000-\\u303F\\uFF00-\\uFFEF";
const scriptFont = (family: string, characters: string): ScriptFont => {
  const folder = family.replace(/(?<=[a-z])(?=[A-Z])/g, "-").toLowerCase();
  return {
    family,
    url: `/assets/fonts/${folder}/400Regular/${family}_400Regular.ttf`,
    test: new RegExp(`[${characters}]`),
  };
};
const japanese = scriptFont("NotoSansJP", "\\u3040-\\u30FF");
/** Ticks, arrows, stars and numbers in circles, such as people put into lists. */
const signs: ScriptFont = { ...japanese, test: /[\u2190-\u2199\u21D2\u21D4\u2460-\u259F\u25A1-\u27A1]/ };
const korean = scriptFont("NotoSansKR", "\\u1100-\\u11FF\\u3130-\\u318F\\uAC00-\\uD7AF");
const chinese = scriptFont("NotoSansSC", han);

/**
 * Fonts for scripts that the writer's own one lacks; the first with a character draws it. Arabic needs a font with
 * whole letters: if dots are drawn apart, the text can't be searched or copied.
 */
export const NotoSansScriptFonts = [
  scriptFont("NotoSansDevanagari", "\\u0900-\\u097F\\uA8E0-\\uA8FF"),
  scriptFont("NotoSansBengali", "\\u0980-\\u09FF"),
  scriptFont("NotoSansGurmukhi", "\\u0A00-\\u0A7F"),
  scriptFont("NotoSansGujarati", "\\u0A80-\\u0AFF"),
  scriptFont("NotoSansTamil", "\\u0B80-\\u0BFF"),
  scriptFont("NotoSansTelugu", "\\u0C00-\\u0C7F"),
  scriptFont("NotoSansKannada", "\\u0C80-\\u0CFF"),
  scriptFont("NotoSansMalayalam", "\\u0D00-\\u0D7F"),
  scriptFont("NotoSansThai", "\\u0E00-\\u0E7F"),
  scriptFont("Vazirmatn", "\\u0600-\\u06FF\\u0750-\\u077F\\uFB50-\\uFDFF\\uFE70-\\uFEFF"),
  scriptFont("NotoSansHebrew", "\\u0590-\\u05FF"),
  japanese,
  korean,
  chinese,
  signs,
];

const loadedFamilies = new Set<string>();
const loading = new Map<string, Promise<boolean>>();
/** The font for Chinese characters, which differ in each of the languages that use them. */
let hanFont = chinese;
let fontOf: (family: string, bold: boolean, italics: boolean) => WriterFont;

/** Loads all fonts that a document needs. Resolves with whether they are there. */
export async function loadNeededScriptFonts(content: unknown) {
  const text = textsIn(content).join("\n");
  const hasHan = chinese.test.test(text);
  if (japanese.test.test(text)) hanFont = japanese;
  else hanFont = korean.test.test(text) && !hasHan ? korean : chinese;
  const needed = NotoSansScriptFonts.filter((font) => font.test.test(text));
  const loaded = await Promise.all(needed.map((font) => loadScriptFont(font)));
  const writer = (await pdfMake.createPdf({ content: "" }).getStream()) as unknown as { provideFont: typeof fontOf };
  fontOf = (...font) => writer.provideFont(...font);
  return loaded.every(Boolean);
}

/** The width of a text as the writer draws it. */
export const widthOf = (text: string, { font = "Roboto", fontSize = 10, bold = false, italics = false }: Look) =>
  fontOf(font, bold, italics).widthOfString(text, fontSize);

/** Loads a font once. If that failed, the next document that needs it tries again. */
export async function loadScriptFont(font: ScriptFont) {
  if (isLoaded(font)) return true;
  const begun = loading.get(font.family);
  if (begun) return begun;
  const load = fetchFont(font)
    .catch((error: unknown) => {
      console.error(`${font.family} failed to load:`, error);
      return false;
    })
    .finally(() => loading.delete(font.family));
  loading.set(font.family, load);
  return load;
}

async function fetchFont({ family, url }: ScriptFont) {
  const answer = await fetch(url);
  if (!answer.ok) throw new Error(`The font was answered with ${String(answer.status)}`);
  const file = `${family}.ttf`;
  const bytes = { data: new Uint8Array(await answer.arrayBuffer()), encoding: "binary" };
  pdfMake.addVirtualFileSystem({ [file]: bytes as unknown as string }); // its types know texts alone
  pdfMake.addFonts({ [family]: { normal: file, bold: file, italics: file, bolditalics: file } });
  loadedFamilies.add(family);
  return true;
}

/** The font for a character; undefined where the writer's own has it. */
export function pickScriptFont(codePoint: number) {
  if (codePoint < 0x590) return undefined;
  const character = String.fromCodePoint(codePoint);
  const isHan = chinese.test.test(character);
  if (isHan && isLoaded(hanFont) && fontOf(hanFont.family, false, false).font.hasGlyphForCodePoint(codePoint))
    return hanFont;
  return NotoSansScriptFonts.find((font) => isLoaded(font) && font.test.test(character));
}

const isLoaded = ({ family }: ScriptFont) => loadedFamilies.has(family);

export const hasScriptText = (text: string) =>
  [...text].some((character) => pickScriptFont(character.codePointAt(0) ?? 0));

/** A text in parts by font. White space goes with what stands before it. */
export function splitTextByScriptFont(text: string) {
  const runs: (string | TextRun)[] = [];
  let run = "";
  let font: string | undefined;
  const end = () => {
    if (run) runs.push(font ? { text: run, font } : run);
    run = "";
  };
  for (const character of text) {
    const wanted = pickScriptFont(character.codePointAt(0) ?? 0)?.family;
    if (wanted !== font && character.trim()) {
      end();
      font = wanted;
    }
    run += character;
  }
  end();
  return runs;
}

/** A copy of a document with a font for each script. Text with a font keeps it. */
export function applyScriptFonts(node: unknown): unknown {
  if (typeof node === "string") return hasScriptText(node) ? { text: splitTextByScriptFont(node) } : node;
  return copyOf(node, (value, name, record) => {
    if (name !== "text" || typeof value !== "string") return applyScriptFonts(value);
    return "font" in record || !hasScriptText(value) ? value : splitTextByScriptFont(value);
  });
}

/** Calls back for each part of a text that has a font. */
export function walkPdfTextRuns(node: unknown, visit: (run: TextRun) => void) {
  if (isTextRun(node)) visit(node);
  else if (node && typeof node === "object") for (const value of partsOf(node)) walkPdfTextRuns(value, visit);
}

/** Whether the writer can draw this word, as it stumbles over some. */
export async function canFontRender(font: string, text: string) {
  try {
    await pdfMake.createPdf({ content: { text, font } }).getBuffer();
    return true;
  } catch {
    return false;
  }
}

/** The word without its marks, if the writer can draw that. */
export async function fallbackForUnrenderableWord({ font, text }: TextRun) {
  const bare = text.replace(/\p{M}/gu, "");
  return bare && bare !== text && (await canFontRender(font, bare)) ? bare : "?";
}

/** A copy of a document without words that can't be drawn, and the number of these. */
export async function replaceUnrenderableWords(content: unknown) {
  const wordsOf = new Map<string, Set<string>>();
  walkPdfTextRuns(content, ({ font, text }) => {
    const words = wordsOf.get(font) ?? new Set();
    for (const word of text.match(/\S+/g) ?? []) words.add(word);
    wordsOf.set(font, words);
  });
  const fallbacks = new Map<string, string>();
  const keyOf = (font: string, word: string) => `${font} ${word}`;
  for (const [font, words] of wordsOf) {
    const all = [...words];
    for (let from = 0; from < all.length; from += 200)
      for (const text of await unrenderable(font, all.slice(from, from + 200)))
        fallbacks.set(keyOf(font, text), await fallbackForUnrenderableWord({ font, text }));
  }
  const replaced = (node: unknown): unknown =>
    isTextRun(node)
      ? { ...node, text: node.text.replace(/\S+/g, (word) => fallbacks.get(keyOf(node.font, word)) ?? word) }
      : copyOf(node, replaced);
  return { content: fallbacks.size ? replaced(content) : content, replacedWords: fallbacks.size };
}

/** The words that can't be drawn, found by halving the list again and again. */
async function unrenderable(font: string, words: string[]): Promise<string[]> {
  if (!words.length || (await canFontRender(font, words.join(" ")))) return [];
  if (words.length === 1) return words;
  const middle = words.length >> 1;
  return [...(await unrenderable(font, words.slice(0, middle))), ...(await unrenderable(font, words.slice(middle)))];
}

function textsIn(node: unknown): string[] {
  if (typeof node === "string") return [node];
  return node && typeof node === "object" ? partsOf(node).flatMap(textsIn) : [];
}

const pictures = ["image", "svg"];
const partsOf = (node: object) =>
  Object.entries(node).flatMap(([name, value]: [string, unknown]) => (pictures.includes(name) ? [] : [value]));

const isTextRun = (node: unknown): node is TextRun => {
  const { font, text } = (node ?? {}) as Partial<TextRun>;
  return typeof font === "string" && typeof text === "string";
};

type Change = (value: unknown, name: string, record: object) => unknown;

/** A copy of a document with each text changed. Pictures stay as they are. */
function copyOf(node: unknown, change: Change): unknown {
  if (Array.isArray(node)) return node.map((value, index) => change(value, String(index), node));
  if (!node || typeof node !== "object") return node;
  return Object.fromEntries(
    Object.entries(node).map(([name, value]) => [name, pictures.includes(name) ? value : change(value, name, node)]),
  );
}
