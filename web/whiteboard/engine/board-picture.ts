import { boardSize } from "../../../protocol/room/board.ts";
import { dataUrlOf } from "../../core/data-url.ts";
import { markupOf } from "../../core/markup/markup-of.ts";
import { svgElement } from "./object-view.ts";

/** Pixels of the picture for each of the board's. */
const sharpness = 2;
const fontReading = 300;
const logo = { address: "/assets/vimo.svg", size: 40, margin: 24, opacity: 0.5 };

/** A drawing of the board as a picture, with the house's mark in a corner. */
export async function pictureOfBoard(copy: SVGSVGElement, type: "image/png" | "image/jpeg") {
  const { width, height } = boardSize;
  for (const [name, value] of Object.entries({ width, height, xmlns: "http://www.w3.org/2000/svg" }))
    copy.setAttribute(name, String(value));
  for (const [name, value] of Object.entries({ fill: "none", "stroke-linecap": "round", "stroke-linejoin": "round" }))
    copy.setAttribute(name, value);
  // A picture sees nothing of the page around it, so everything it needs goes into it.
  for (const image of copy.querySelectorAll("image"))
    image.setAttribute("href", await asData(image.getAttribute("href") ?? ""));
  const fonts = svgElement("style");
  fonts.textContent = await fontsFor(copy.textContent);
  copy.prepend(fonts);

  const canvas = new OffscreenCanvas(width * sharpness, height * sharpness);
  const context = canvas.getContext("2d");
  if (!context) throw new Error("No canvas");
  context.scale(sharpness, sharpness);
  context.fillStyle = "white";
  context.fillRect(0, 0, width, height);
  const text = markupOf(copy);
  const picture = await loaded(`data:image/svg+xml;charset=utf-8,${encodeURIComponent(text)}`);
  context.drawImage(picture, 0, 0);
  if (fonts.textContent) {
    // Its fonts are only read when it is first drawn.
    await new Promise((read) => setTimeout(read, fontReading));
    context.fillRect(0, 0, width, height);
    context.drawImage(picture, 0, 0);
  }
  context.globalAlpha = logo.opacity;
  const { size, margin } = logo;
  context.drawImage(await loaded(logo.address), width - size - margin, height - size - margin, size, size);
  return canvas.convertToBlob({ type, quality: 0.92 });
}

async function loaded(address: string) {
  const image = new Image();
  image.src = address;
  await image.decode();
  return image;
}

export async function asData(address: string) {
  if (!address || address.startsWith("data:")) return address;
  return dataUrlOf(await (await fetch(address)).blob());
}

/** The parts of the page's fonts that this text needs, as emoji alone would be 2 MB. */
async function fontsFor(text: string) {
  const signs = new Set([...text].map((sign) => sign.codePointAt(0) ?? 0));
  const rules = [...document.styleSheets]
    .flatMap((sheet) => [...sheet.cssRules])
    .filter((rule) => rule instanceof CSSFontFaceRule)
    .filter((rule) => /Figtree|Emoji/.test(rule.style.getPropertyValue("font-family")))
    .filter((rule) => covers(rule.style.getPropertyValue("unicode-range"), signs));
  return (
    await Promise.all(
      rules.map(async ({ cssText, parentStyleSheet }) => {
        const [, address = ""] = /url\("?([^")]+)/.exec(cssText) ?? [];
        const data = await asData(new URL(address, parentStyleSheet?.href ?? location.href).href);
        return cssText.replace(address, data);
      }),
    )
  ).join("\n");
}

/** Whether a font's ranges, such as `U+23-24, U+1F600`, hold one of the signs. */
function covers(ranges: string, signs: ReadonlySet<number>) {
  const parts = [...ranges.matchAll(/U\+([0-9a-f]+)(?:-([0-9a-f]+))?/gi)].map(([, from = "0", to = from]) => [
    Number.parseInt(from, 16),
    Number.parseInt(to, 16),
  ]);
  return [...signs].some((sign) => parts.some(([from = 0, to = 0]) => sign >= from && sign <= to));
}
