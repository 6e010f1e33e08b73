import type { SceneBox } from "../../mix/scene.ts";

interface SvgPicture {
  /** XHTML, laid out at this size. */
  markup: string;
  layout: { width: number; height: number };
  /** What of it is seen. */
  view: SceneBox;
  /** In pixels. */
  width: number;
  height: number;
}

/** Draws markup. Such a picture can neither run nor load anything. */
export async function svgPicture({ markup, layout, view, width, height }: SvgPicture) {
  const image = new Image();
  const viewBox = [view.x, view.y, view.w, view.h].join(" ");
  // As large as it was laid out: the window that its style sheets see.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${String(view.w)}" height="${String(view.h)}" viewBox="${viewBox}"><foreignObject width="${String(layout.width)}" height="${String(layout.height)}" style="overflow: visible">${markup}</foreignObject></svg>`;
  image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;
  await image.decode();
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext("2d")?.drawImage(image, 0, 0, width, height);
  return canvas.transferToImageBitmap();
}
