import { text } from "./markup.ts";
import type { OverlayState } from "./overlay-state.ts";
import type { Pictures } from "./pictures.ts";

/** What panels are drawn from. `of` gives a value of the service as markup, or `otherwise` until there is one. */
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

/** The source of the figures. */
export const poweredBy = ({ pictures }: PanelData, words = "Powered By") =>
  `<aside class="powered">${words} ${pictures.showService()}</aside>`;

export const titled = (from: PanelData, title: string, content: string, foot = "", name = "") =>
  panel(`<span>${title}</span>${poweredBy(from)}`, content, foot, name);

export const panel = (title: string, content: string, foot = "", name = "") =>
  `<section class="panel ${name}"><h1>${title}</h1>${content}${foot && `<footer>${foot}</footer>`}</section>`;

export const oversLabel = ({ of }: PanelData) => of("oversOrBalls", "Overs");
export const rateLabel = ({ of }: PanelData) => of("rrOrRPB", "RR");
/** What is still needed to win. It is in several panels, which all show or hide it. */
export const need = ({ state, of }: PanelData) => (state.showsNeed ? of("showMsgForScoreNeeded") : "");
