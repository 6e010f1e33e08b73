import figtree from "@fontsource-variable/figtree/files/figtree-latin-wght-normal.woff2" with { loader: "dataurl" };
import { sanitizeOverlayHtml } from "./overlay-html.ts";

/** A document becomes a picture that loads nothing, so it needs the page's font in itself. */
const baseStyle = `
@font-face { font-family: "Figtree Variable"; font-weight: 300 900; src: url(${figtree}) format("woff2"); }
html, body { width: 100%; height: 100%; margin: 0; overflow: hidden; }`;

const policy =
  "default-src 'none'; script-src 'none'; style-src 'unsafe-inline'; img-src data:; font-src data:; base-uri 'none'; form-action 'none'; object-src 'none'";
const start = `<!doctype html><html><head><meta http-equiv="Content-Security-Policy" content="${policy}"></head><body></body></html>`;

/** A cleaned document, with our base style before its own. */
export function overlayPage(source: string) {
  const page = sanitizeOverlayHtml(source);
  const style = page.createElement("style");
  style.textContent = baseStyle;
  page.head.prepend(style);
  return page;
}

/** Lays a document out, hidden, in a frame in which nothing runs or loads. */
export async function layOut(page: Document, width: number, height: number, signal: AbortSignal) {
  const frame = document.createElement("iframe");
  frame.setAttribute("sandbox", "allow-same-origin");
  frame.setAttribute("aria-hidden", "true");
  frame.tabIndex = -1;
  frame.style.cssText = `position: fixed; left: -100000px; top: 0; width: ${String(width)}px; height: ${String(height)}px; border: 0; pointer-events: none;`;
  frame.srcdoc = start;
  await new Promise((loaded, failed) => {
    signal.addEventListener("abort", () => {
      frame.remove();
      failed(signal.reason as Error);
    });
    frame.onload = loaded;
    document.body.append(frame);
  });
  const inside = frame.contentDocument;
  if (!inside) throw new Error("HTML layout frame unavailable");
  for (const part of ["documentElement", "body"] as const)
    for (const { name, value } of page[part].attributes) inside[part].setAttribute(name, value);
  inside.head.append(...[...page.head.childNodes].map((node) => inside.importNode(node, true)));
  inside.body.append(...[...page.body.childNodes].map((node) => inside.importNode(node, true)));
  await inside.fonts.ready;
  return inside;
}

/** Lets the page do other things, even if its window is hidden. */
export const breathe = () =>
  new Promise<void>((go) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      go();
    };
    port2.postMessage(null);
  });
