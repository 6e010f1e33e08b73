import type { SceneBox } from "../../mix/scene.ts";

interface SvgPicture {
  /** XHTML, laid out at this size. */
  markup: string;
  layout: { width: number; height: number };
  /** The part of it to show. */
  view: SceneBox;
  /** In pixels. */
  width: number;
  height: number;
}

/** Draws markup. As a picture it can neither run nor load anything. */
export async function svgPicture({ markup, layout, view, width, height }: SvgPicture) {
  const image = new Image();
  const viewBox = [view.x, view.y, view.w, view.h].join(" ");
  // Has the size of its layout, which is the window for its style sheets.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${String(view.w)}" height="${String(view.h)}" viewBox="${viewBox}"><foreignObject width="${String(layout.width)}" height="${String(layout.height)}" style="overflow: visible">${markup}</foreignObject></svg>`;
  image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;
  await image.decode();
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext("2d")?.drawImage(image, 0, 0, width, height);
  return canvas.transferToImageBitmap();
}
