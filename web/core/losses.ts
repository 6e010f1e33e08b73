import { DestroyRef, inject, Service } from "@angular/core";
import { desktopBridge } from "./bridge.ts";

/** "page": closing a browser's page or reloading; "leave": also going back, or the app's X; "end": ending the event. */
export type WayOut = "page" | "leave" | "end";

/** Something that its user would miss. */
export interface Loss {
  /** What is lost, such as "Your live stream will end."; null while nothing is. */
  text: () => string | null;
  asks: readonly WayOut[];
}

/** Knows what would be lost now. Every way out asks this list, and no feature itself. */
@Service()
export class Losses {
  readonly #all = new Set<Loss>();

  constructor() {
    if (desktopBridge()) return; // it would stay open without a question; see AppClosing
    const ask = (event: Event) => {
      if (this.textOf("page")) event.preventDefault(); // the browser asks with its own words
    };
    addEventListener("beforeunload", ask);
    inject(DestroyRef).onDestroy(() => removeEventListener("beforeunload", ask));
  }

  /** Everything that is lost this way, as one text. */
  textOf(way: WayOut) {
    const lost = [...this.#all].filter(({ asks }) => asks.includes(way));
    const texts = lost.map(({ text }) => text()).filter((text) => text !== null);
    return [...new Set(texts)].join(" ") || null;
  }

  add(loss: Loss) {
    this.#all.add(loss);
    return () => this.#all.delete(loss);
  }
}

/** Adds to the list. Call it in a constructor: it ends with what that makes. */
export function addLoss(loss: Loss) {
  inject(DestroyRef).onDestroy(inject(Losses).add(loss));
}

export const unsaved = "What you haven't saved will be lost.";

/** The same for what is typed or chosen and not saved yet. */
export const askBeforeReload = (isWanted: () => boolean) =>
  addLoss({ text: () => (isWanted() ? unsaved : null), asks: ["page", "leave"] });
