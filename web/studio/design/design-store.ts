import { inject, Service } from "@angular/core";
import { AppState } from "../../core/app-state.ts";
import { ImageOverlays, placeOverlayBox } from "../golive/image-overlays.ts";
import { LiveState } from "../golive/live-state.ts";
import { StreamDesignDraft } from "./design-draft.ts";
import { createImageElement, type Design, designFrame, designOf } from "./stream-element.ts";

/** The user's stream design as it is on air, kept on this computer. */
@Service()
export class StreamDesignStore {
  readonly #appState = inject(AppState);
  readonly #live = inject(LiveState);
  readonly #logos = inject(ImageOverlays);
  elements: Design = [];
  /** Whether the last change couldn't be saved, and is lost with this window. */
  saveFailed = false;
  #shownKey = "";

  constructor() {
    // Another window has saved a design, which counts from the next look on.
    addEventListener("storage", ({ key }) => {
      if (key === this.#shownKey) this.#shownKey = "";
    });
  }

  /** The key of the user's own design. */
  get storageKey() {
    return this.#appState.keyOfOwn("vimo.design");
  }

  /** Loads the signed-in user's design. */
  load() {
    const key = this.storageKey;
    if (key === this.#shownKey) return;
    this.#shownKey = key;
    this.elements = designOf(this.#read(key));
    this.saveFailed = false;
  }

  /** The last saved design, to be edited. The stream shows changes after `commitDraft`. */
  async createDraft() {
    if (!this.#live.isStreaming) this.load();
    if (!localStorage.getItem(this.storageKey)) await this.#adoptLogos();
    const isOnAir = this.#shownKey === this.storageKey;
    return new StreamDesignDraft(isOnAir ? this.elements : designOf(this.#read(this.storageKey)));
  }

  commitDraft({ elements }: StreamDesignDraft) {
    if (elements !== this.elements || this.saveFailed) this.#apply(elements);
  }

  /** Makes logos that were placed without a design its first elements. */
  async #adoptLogos() {
    await this.#logos.restored;
    const { width, height } = designFrame;
    const logos = this.#logos.overlays.flatMap((overlay) => {
      const image = this.#logos.overlayImages.get(overlay.id);
      return image ? [{ overlay, picture: { width: image.naturalWidth, height: image.naturalHeight } }] : [];
    });
    if (!logos.length) return;
    const elements = logos.map(({ overlay, picture }, z) => {
      const box = placeOverlayBox(overlay, picture, width, height);
      return {
        ...createImageElement(overlay.src),
        name: "Logo",
        x: box.x / width,
        y: box.y / height,
        w: box.w / width,
        h: box.h / height,
        z,
        opacity: overlay.opacity,
        visible: overlay.visible,
      };
    });
    for (const { overlay } of logos) this.#logos.removeOverlay(overlay.id);
    this.#apply(elements);
  }

  #apply(elements: Design) {
    this.elements = elements;
    this.#shownKey = this.storageKey;
    try {
      localStorage.setItem(this.storageKey, JSON.stringify(elements));
      this.saveFailed = false;
    } catch (error) {
      console.error("The stream design could not be saved", error);
      this.saveFailed = true;
    }
  }

  #read(key: string): unknown {
    try {
      return JSON.parse(localStorage.getItem(key) ?? "[]");
    } catch (error) {
      console.warn("The stored stream design can't be read", error);
      return [];
    }
  }
}
