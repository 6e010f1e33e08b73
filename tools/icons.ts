// Cuts the icon font (5 MB) down to the icons that the page uses. Icons are written by name, so every quoted word and
// every word inside a <mat-icon> that is an icon's name counts as used.
import { readFile, readdir, writeFile } from "node:fs/promises";
import { Blob, Buffer as GlyphBuffer, Face, Font, shape } from "harfbuzzjs";
import { convert } from "fontverter";
import subsetFont from "subset-font";

const source = "node_modules/material-symbols/material-symbols-rounded.woff2";
const target = "web/core/look/icons.woff2";
const list = "web/core/look/icons.txt";

export async function cutIcons() {
  const known = new Set((await readFile("node_modules/material-symbols/index.d.ts", "utf8")).match(/(?<=")\w+(?=")/g));
  const used = new Set<string>();
  for (const entry of await readdir("web", { recursive: true, withFileTypes: true })) {
    if (!/\.(ts|html)$/.test(entry.name) || entry.name.endsWith(".spec.ts")) continue;
    const text = await readFile(`${entry.parentPath}/${entry.name}`, "utf8");
    for (const [, quoted, inIcon] of text.matchAll(/["'`](\w+)["'`]|<mat-icon[^>]*>([^<]*)</g)) {
      if (inIcon && /^\w+$/.test(inIcon) && !known.has(inIcon)) throw new Error(`${entry.name}: no icon "${inIcon}"`);
      for (const word of quoted ? [quoted] : (inIcon?.match(/\w+/g) ?? [])) if (known.has(word)) used.add(word);
    }
  }
  const names = [...used].sort();
  if ((await readFile(list, "utf8").catch(() => "")) === names.join("\n")) return;

  const font = await readFile(source);
  const points = codePoints(await convert(font, "truetype"), names);
  const cut = await subsetFont(font, "abcdefghijklmnopqrstuvwxyz0123456789_" + String.fromCodePoint(...points), {
    targetFormat: "woff2",
    noLayoutClosure: true, // otherwise the letters bring back every icon whose name can be spelled with them
    variationAxes: { wght: 400, GRAD: 0, opsz: 24 },
  });
  await writeFile(target, cut);
  await writeFile(list, names.join("\n"));
}

function codePoints(data: Uint8Array, names: string[]) {
  const face = new Face(new Blob(data));
  const font = new Font(face);
  const glyph = (text: string) => {
    const buffer = new GlyphBuffer();
    buffer.addText(text);
    buffer.guessSegmentProperties();
    shape(font, buffer);
    return buffer.getGlyphInfos()[0]?.codepoint;
  };
  const pointOf = new Map<number | undefined, number>();
  for (const point of [...face.collectUnicodes()])
    if (point >= 0xe000) pointOf.set(glyph(String.fromCodePoint(point)), point);
  return names.flatMap((name) => pointOf.get(glyph(name)) ?? []);
}
