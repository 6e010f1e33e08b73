import { readFileSync } from "node:fs";

/** The product's font, for documents that are drawn outside its page. */
export function fontFace() {
  const letters = readFileSync("node_modules/@fontsource-variable/figtree/files/figtree-latin-wght-normal.woff2");
  return `@font-face { font-family: Figtree; src: url(data:font/woff2;base64,${letters.toString("base64")}); font-weight: 300 900; }`;
}
