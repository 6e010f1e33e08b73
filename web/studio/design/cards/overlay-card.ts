import type { StreamElement } from "../stream-element.ts";

/** A ready-made HTML layer with an animation. */
export interface OverlayCard {
  id: string;
  name: string;
  description: string;
  icon: string;
  box: Pick<StreamElement, "x" | "y" | "w" | "h">;
  /** How long its animation takes, in milliseconds. */
  cycle: number;
  html: string;
}

interface Writing {
  /** The field's name and class, unique within the card. */
  key: string;
  label: string;
  /** Whether it may have several lines. */
  isLong?: boolean;
}

/** Text that the host changes in a field of the panel. */
export const field = (tag: string, text: string, { key, label, isLong = false }: Writing) =>
  `<${tag} class="${key}" data-stream-field="${key}" data-stream-label="${label}"${isLong ? "" : ' data-stream-multiline="false"'}>${text}</${tag}>`;

export const wrapOverlayHtml = (css: string, markup: string) => `<style>
/* Change words, colours and the pace of the animation as you like. 1 px is one pixel of a 1920 x 1080 frame. */
.overlay-root { width: 100%; height: 100%; padding: 8px; box-sizing: border-box; container-type: inline-size; font-family: "Figtree Variable", Arial, sans-serif; }
.overlay-root * { box-sizing: border-box; }
${css.trim()}
</style>
<div class="overlay-root">
${markup.trim()}
</div>`;

/** An icon of lines in the colour of the text around it. */
export const lines = (paths: string, attributes = "") =>
  `<svg ${attributes} viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${paths}</svg>`;
