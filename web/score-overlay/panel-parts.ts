import { text } from "./markup.ts";
import type { OverlayState } from "./overlay-state.ts";
import type { Pictures } from "./pictures.ts";

/** What a panel is drawn from. `of` gives a value of the service as markup, or what stands there until it tells. */
export interface PanelData {
  state: OverlayState;
  pictures: Pictures;
  of: (name: string, otherwise?: string) => string;
}

export const panelData = (state: OverlayState, pictures: Pictures): PanelData => ({
  state,
  pictures,
  of: (name, otherwise = "") => text(state.values[name] ?? otherwise),
});

/** Whose figures these are. */
export const poweredBy = ({ pictures }: PanelData, words = "Powered By") =>
  `<aside class="powered">${words} ${pictures.showService()}</aside>`;

export const titled = (from: PanelData, title: string, content: string, foot = "", name = "") =>
  panel(`<span>${title}</span>${poweredBy(from)}`, content, foot, name);

export const panel = (title: string, content: string, foot = "", name = "") =>
  `<section class="panel ${name}"><h1>${title}</h1>${content}${foot && `<footer>${foot}</footer>`}</section>`;

export const oversLabel = ({ of }: PanelData) => of("oversOrBalls", "Overs");
export const rateLabel = ({ of }: PanelData) => of("rrOrRPB", "RR");
/** What is needed to win stands in several panels, and is hidden from all of them together. */
export const need = ({ state, of }: PanelData) => (state.showsNeed ? of("showMsgForScoreNeeded") : "");
