/*
 * Keeps paintings for text, badge and image elements and layers for html elements, and lists them
 * as scene items for a given frame size. setElements takes a new design and forgets pictures of
 * elements that left it; sceneFor then walks the stacked elements, reuses or remakes what they
 * need and drops html layers it did not meet. draw puts the same scene on a canvas. Fonts and
 * images load in the background and report through onChange, so a later scene shows them. Changes
 * are noticed by object identity, so a design and its data must be replaced, not edited in place.
 */
import type { MovingPicture } from "../mix/moving-picture.ts";
import { bitmapOf, type PaintedItems, type Painting, pictureOfPainting } from "../mix/painting.ts";
import { paintScene } from "../mix/scene-painter.ts";
import type { SceneItem } from "../mix/scene.ts";
import { badgeFont, paintBadge } from "./badge-painting.ts";
import { stacked } from "./design-draft.ts";
import { HtmlLayer } from "./html/html-layer.ts";
import type { Layout } from "./html/layered-picture.ts";
import { type Design, designFrame, type ElementOf, type StreamElement } from "./stream-element.ts";
import { paintText, textFont } from "./text-painting.ts";

interface Size {
  width: number;
  height: number;
}
interface KeptPicture extends Layout {
  data: StreamElement["data"];
  painting: Painting;
}

/**
 * Shared by all engines, so that no two paintings get the same name and a repainted element is a
 * new source in the scene.
 */
let painted = 0;

/** Turns a stream design into items of a scene. A picture is painted when its element changes, not for each frame. */
export class StreamElementsEngine {
  readonly #onChange: () => void;
  #elements: Design = [];
  #stacked: Design = [];
  readonly #pictures = new Map<string, KeptPicture>();
  readonly #images = new Map<string, HTMLImageElement>();
  /**
   * Keyed weakly by painting, so a bitmap can go once its painting is replaced and dropped.
   */
  readonly #bitmaps = new WeakMap<Painting, ImageBitmap>();
  readonly #html = new Map<string, HtmlLayer>();
  /**
   * The layout is empty until the first scene after the resizing begins; that scene fixes it.
   */
  #resized: { id: string; layout?: Layout } | null = null;

  /** `onChange`: called when a picture or font has loaded, so that the next scene looks different. */
  constructor(onChange: () => void = () => {}) {
    this.#onChange = onChange;
  }

  setElements(elements: Design) {
    if (elements === this.#elements) return;
    this.#elements = elements;
    this.#stacked = stacked(elements);
    const ids = new Set(elements.map(({ id }) => id));
    for (const id of this.#pictures.keys()) if (!ids.has(id)) this.#pictures.delete(id);
    // Elements of other types add false here, which equals no address in the map.
    const sources = new Set(elements.map((element) => element.type === "image" && element.data.src));
    for (const src of this.#images.keys()) if (!sources.has(src)) this.#images.delete(src);
  }

  /** Whether anything moves by itself, now or after a pause. */
  get hasAnimations() {
    return [...this.#html.values()].some(({ isMoving }) => isMoving);
  }

  /** Plays all animations, or that of one element, from the beginning. */
  restartAnimations(id?: string) {
    for (const [one, layer] of this.#html) if (!id || one === id) layer.restart();
    this.#onChange();
  }

  /** Stops the work while nobody looks at it. */
  release() {
    // Kept paintings stay; the next scene with html elements makes new layers for them.
    for (const layer of this.#html.values()) layer.stop();
    this.#html.clear();
  }

  /** The design over a frame of this size. */
  sceneFor({ width, height }: Size): PaintedItems {
    const items: SceneItem[] = [];
    const paintings = new Map<string, Painting | MovingPicture>();
    const seenHtml = new Set<string>();
    for (const element of this.#stacked) {
      const { id, rotation, opacity } = element;
      const box = {
        x: Math.round(element.x * width),
        y: Math.round(element.y * height),
        w: Math.round(element.w * width),
        h: Math.round(element.h * height),
      };
      // A hidden html element is skipped before it counts as seen, so its layer is stopped and
      // deleted below.
      if (!element.visible || opacity <= 0 || box.w < 2 || box.h < 2) continue;
      // A frame half as wide as the design frame gives a scale of 0.5, so radius and text shrink
      // with the box.
      let layout = { width: box.w, height: box.h, scale: width / designFrame.width };
      // During a resize the layout stays that of the kept picture or layer, or else of the first
      // box. The same painting is then found again, and "fill" stretches it to the box, which
      // still follows the pointer.
      if (this.#resized?.id === id)
        layout = this.#resized.layout ??= this.#pictures.get(id) ?? this.#html.get(id)?.layout ?? layout;
      if (element.type === "html") seenHtml.add(id);
      const { painting, schedule } =
        element.type === "html" ? this.#htmlOf(element, layout) : { painting: this.#paintingOf(element, layout) };
      if (!painting) continue;
      paintings.set(painting.name, painting);
      items.push({ source: painting.name, box, fit: "fill", rotation, opacity, ...(schedule && { schedule }) });
    }
    for (const [id, layer] of this.#html) {
      if (seenHtml.has(id)) continue;
      layer.stop();
      this.#html.delete(id);
    }
    return { items, paintings, isSampled: [...this.#html.values()].some(({ isSampled }) => isSampled) };
  }

  /** Paints over the whole canvas what a stream of this size shows. */
  draw(context: CanvasRenderingContext2D, { width, height }: Size) {
    const { items, paintings } = this.sceneFor({ width, height });
    paintScene(context, { width, height, items }, (source, _, elapsed) => {
      const painting = paintings.get(source);
      if (!painting) return undefined;
      // What has no paint function goes on as it is, with the elapsed time; a painting is first
      // made into a bitmap, once for all later draws.
      if (!("paint" in painting)) return pictureOfPainting(painting, elapsed);
      const image = this.#bitmaps.get(painting) ?? bitmapOf(painting);
      this.#bitmaps.set(painting, image);
      return pictureOfPainting(image, elapsed);
    });
  }

  /** Stretches the element's picture until the resizing ends, as painting it anew is slow. */
  beginInteractiveResize(id: string) {
    this.#resized = { id };
  }
  endInteractiveResize() {
    // Without the fixed layout, the next scene paints the element sharply in its final size.
    this.#resized = null;
    this.#onChange();
  }

  #htmlOf({ id, data }: ElementOf<"html">, layout: Layout) {
    const layer = this.#html.get(id) ?? new HtmlLayer(this.#onChange);
    this.#html.set(id, layer);
    return layer.show(data, layout);
  }

  #paintingOf(element: Exclude<StreamElement, ElementOf<"html">>, layout: Layout) {
    const { id, data } = element;
    const kept = this.#pictures.get(id);
    const { width, height, scale } = layout;
    // The data is compared by identity, the layout by its numbers. Moving, turning or fading an
    // element changes neither, so those edits cost no painting.
    if (kept?.data === data && kept.width === width && kept.height === height && kept.scale === scale)
      return kept.painting;
    const paint = this.#painterOf(element, layout);
    if (!paint) return kept?.painting; // keeps the former one until the picture has loaded
    const painting = { name: `element ${String(++painted)}`, width, height, paint };
    this.#pictures.set(id, { data, painting, width, height, scale });
    return painting;
  }

  #painterOf(
    element: Exclude<StreamElement, ElementOf<"html">>,
    { width, height, scale }: Layout,
  ): Painting["paint"] | null {
    switch (element.type) {
      case "text": {
        const { data } = element;
        this.#whenFontReady(textFont(data, scale), data.text);
        return (context) => paintText(context, data, width, height, scale);
      }
      case "badge": {
        const { data } = element;
        this.#whenFontReady(badgeFont(height), data.text);
        return (context) => paintBadge(context, data, width, height);
      }
      case "image": {
        const { data } = element;
        const image = this.#image(data.src);
        return image && ((context) => paintImage(context, data, image, { width, height, scale }));
      }
    }
  }

  /**
   * Gives the image only when it can be drawn, else null. One that failed has a natural width of 0
   * and stays null, without a new request, as long as some element uses its address.
   */
  #image(src: string) {
    const known = this.#images.get(src);
    if (known) return known.complete && known.naturalWidth ? known : null;
    const image = new Image();
    this.#images.set(src, image);
    image.onload = this.#onChange;
    image.src = src;
    return null;
  }

  /** Paints everything again once a font has loaded. Until then another one is used. */
  #whenFontReady(font: string, text: string) {
    if (document.fonts.check(font, text)) return;
    const repaint = (faces: FontFace[]) => {
      // No faces means that nothing was loaded for this font, so painting again would change
      // nothing.
      if (!faces.length) return;
      // Data and layout are still the same, so without clearing, the pictures in the former font
      // would be reused.
      this.#pictures.clear();
      this.#onChange();
    };
    document.fonts.load(font, text).then(repaint, () => {}); // without it, the other font stays
  }
}

function paintImage(
  context: OffscreenCanvasRenderingContext2D,
  { fit, radius }: ElementOf<"image">["data"],
  image: HTMLImageElement,
  { width, height, scale }: Layout,
) {
  if (radius > 0) {
    context.beginPath();
    // The radius is at most half of the shorter side: 60 on a box of 200 by 80 becomes 40.
    context.roundRect(0, 0, width, height, Math.min(radius * scale, width / 2, height / 2));
    context.clip();
  }
  const { naturalWidth, naturalHeight } = image;
  // An image of 400 by 200 in a box of 100 by 100 has the ratios 0.25 and 0.5. "cover" takes 0.5
  // and draws 200 by 100 from x = -50, cut at the sides; otherwise 0.25 gives 100 by 50 from y =
  // 25, with empty bands.
  const grown = Math[fit === "cover" ? "max" : "min"](width / naturalWidth, height / naturalHeight);
  const [w, h] = [naturalWidth * grown, naturalHeight * grown];
  context.imageSmoothingQuality = "high";
  context.drawImage(image, (width - w) / 2, (height - h) / 2, w, h);
}
