import { dataUrlOf } from "../core/data-url.ts";
import { markupOf } from "../core/markup/markup-of.ts";

/** The size for which the panels are made. */
const layout = { width: 1920, height: 1080 };

/** Pictures of the page, as PNG in data URLs, without any movement. */
export class Snapshots {
  readonly #canvas: OffscreenCanvas;
  readonly #context: OffscreenCanvasRenderingContext2D;
  #style = "";
  /** The last picture, as the same panel gives the same one. */
  #last = { markup: "", picture: "" };

  constructor(width: number, height: number) {
    this.#canvas = new OffscreenCanvas(width, height);
    this.#context = this.#canvas.getContext("2d") as OffscreenCanvasRenderingContext2D;
  }

  async take(panel: HTMLElement | null) {
    const markup = panel ? markupOf(panel) : "";
    if (markup !== this.#last.markup || !this.#last.picture) {
      const { width, height } = this.#canvas;
      this.#context.clearRect(0, 0, width, height);
      if (markup) this.#context.drawImage(await this.#imageOf(markup), 0, 0, width, height);
      this.#last = { markup, picture: await dataUrlOf(await this.#canvas.convertToBlob()) };
    }
    return this.#last.picture;
  }

  /** Markup as an image. It needs its style sheets and fonts inside, as nothing else is loaded. */
  async #imageOf(markup: string) {
    this.#style ||= [...document.styleSheets]
      .flatMap((sheet) => [...sheet.cssRules])
      .map(({ cssText }) => cssText)
      .join("");
    const size = `width="${String(layout.width)}" height="${String(layout.height)}"`;
    const image = new Image();
    image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(
      `<svg xmlns="http://www.w3.org/2000/svg" ${size}><style>${this.#style.replaceAll("&", "&amp;").replaceAll("<", "&lt;")}</style><foreignObject ${size}>${markup}</foreignObject></svg>`,
    )}`;
    await image.decode();
    return image;
  }
}
