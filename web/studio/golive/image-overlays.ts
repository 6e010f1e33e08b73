import { inject, Service } from "@angular/core";
import * as v from "valibot";
import { AppState } from "../../core/app-state.ts";
import { dataUrlOf } from "../../core/data-url.ts";
import { smallerPicture } from "../../core/smaller-picture.ts";
import { clamp } from "../../core/clamp.ts";
import type { SceneBox } from "../mix/scene.ts";

/** Columns and rows as parts of the free space: 0 is left or top, 1 right or bottom. */
const places = {
  "top-left": [0, 0],
  "top-center": [0.5, 0],
  "top-right": [1, 0],
  "middle-left": [0, 0.5],
  center: [0.5, 0.5],
  "middle-right": [1, 0.5],
  "bottom-left": [0, 1],
  "bottom-center": [0.5, 1],
  "bottom-right": [1, 1],
} as const;
type Anchor = keyof typeof places;

export const overlayAnchors: readonly { id: Anchor; label: string }[] = [
  { id: "top-left", label: "Top left" },
  { id: "top-center", label: "Top centre" },
  { id: "top-right", label: "Top right" },
  { id: "middle-left", label: "Middle left" },
  { id: "center", label: "Centre" },
  { id: "middle-right", label: "Middle right" },
  { id: "bottom-left", label: "Bottom left" },
  { id: "bottom-center", label: "Bottom centre" },
  { id: "bottom-right", label: "Bottom right" },
];

const imageOverlay = v.object({
  id: v.optional(v.string(), () => newId()),
  /** A data URL. */
  src: v.string(),
  anchor: v.optional(v.string(), "bottom-right"),
  /** The logo's width, in percent of the frame's. */
  scalePercent: v.optional(v.number(), 12),
  /** Its distance from the frame's edges, in percent of the frame's width. */
  marginPercent: v.optional(v.number(), 2.5),
  opacity: v.optional(v.number(), 1),
  visible: v.optional(v.boolean(), true),
});
/** A logo over the stream. */
export type ImageOverlay = v.InferOutput<typeof imageOverlay>;
type OverlayOptions = Partial<Omit<ImageOverlay, "id" | "src">>;

const OVERLAYS_KEY = "vimo.overlays";

const newId = () => `ov-${String(Date.now())}-${Math.random().toString(36).slice(2, 7)}`;

/** The host's logos, kept on this computer. */
@Service()
export class ImageOverlays {
  readonly #appState = inject(AppState);
  /** Logos from back to front. */
  overlays: ImageOverlay[] = [];
  readonly overlayImages = new Map<string, HTMLImageElement>();

  /** Resolves when all readable logos have loaded. */
  readonly restored = this.restoreOverlays().catch((error: unknown) =>
    console.error("WebinarCompositor: overlay restore failed", error),
  );

  /** Adds a picture. Rejects anything else. */
  async addImageOverlay(src: string, options: OverlayOptions = {}) {
    const overlay = v.parse(imageOverlay, { src, ...options });
    await this.#loadOverlayImage(overlay);
    this.overlays.push(overlay);
    this.#saveOverlays();
    return overlay;
  }

  async replaceImageOverlays(src?: string, options: OverlayOptions = {}) {
    this.overlays = [];
    this.overlayImages.clear();
    if (src) await this.addImageOverlay(src, options);
    else this.#saveOverlays();
  }

  get primaryOverlaySettings() {
    const { src, anchor, scalePercent, opacity } = this.overlays[0] ?? v.parse(imageOverlay, { src: "" });
    return { src, anchor, scalePercent, opacity };
  }

  updateOverlay(id: string, changes: OverlayOptions) {
    const overlay = this.overlays.find((one) => one.id === id);
    if (!overlay) return;
    Object.assign(overlay, changes);
    this.#saveOverlays();
  }

  removeOverlay(id: string) {
    this.overlays = this.overlays.filter((one) => one.id !== id);
    this.overlayImages.delete(id);
    this.#saveOverlays();
  }

  async restoreOverlays() {
    let saved: unknown;
    try {
      saved = JSON.parse(localStorage.getItem(this.#key) ?? "[]");
    } catch (error) {
      console.warn("WebinarCompositor: could not read saved overlays", error);
    }
    if (!Array.isArray(saved)) return;
    this.overlays = saved.flatMap((entry) => {
      const overlay = v.safeParse(imageOverlay, entry);
      return overlay.success ? overlay.output : [];
    });
    await Promise.allSettled(this.overlays.map((overlay) => this.#loadOverlayImage(overlay)));
  }

  get #key() {
    return this.#appState.keyOfOwn(OVERLAYS_KEY);
  }

  /** Saves the logos. With a full storage, only the next start lacks them. */
  #saveOverlays() {
    try {
      localStorage.setItem(this.#key, JSON.stringify(this.overlays));
    } catch (error) {
      console.error("WebinarCompositor: could not save overlays", error);
    }
  }

  async #loadOverlayImage({ id, src }: ImageOverlay) {
    const image = new Image();
    image.src = src;
    try {
      await image.decode();
    } catch (cause) {
      throw new Error("Overlay image could not be loaded.", { cause });
    }
    this.overlayImages.set(id, image);
  }
}

/** Where a picture of this size stands on a frame. */
export function placeOverlayBox(
  { anchor, scalePercent, marginPercent }: Pick<ImageOverlay, "anchor" | "scalePercent" | "marginPercent">,
  picture: { width: number; height: number },
  width: number,
  height: number,
): SceneBox {
  const ratio = picture.width > 0 && picture.height > 0 ? picture.height / picture.width : 1;
  const w = Math.round((width * clamp(scalePercent, 1, 50)) / 100);
  const h = Math.round(w * ratio);
  const margin = Math.round((width * clamp(marginPercent, 0, 20)) / 100);
  const [column, row] = places[anchor in places ? (anchor as Anchor) : "bottom-right"];
  const along = (part: number, room: number, size: number) =>
    part === 0.5 ? Math.round((room - size) / 2) : part ? room - size - margin : margin;
  return { x: along(column, width, w), y: along(row, height, h), w, h };
}

/** A picture as a data URL, at most as wide as a frame, as storage is small. */
export async function logoUrl(file: Blob) {
  return dataUrlOf((await smallerPicture(file, 1280)).file);
}
