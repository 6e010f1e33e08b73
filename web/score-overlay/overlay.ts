import * as v from "valibot";
import { liveOverlayData, matchChartData, noScore, oldScore, scorePaths } from "../../protocol/live-scores.ts";
import { type OverlayState, withReply } from "./overlay-state.ts";
import { panelData } from "./panel-parts.ts";
import { panels, showsChart } from "./panels.ts";
import { Pictures } from "./pictures.ts";
import { Snapshots } from "./snapshots.ts";

const interval = 3000;
const patience = 10_000;
/** Failures after which the score on the screen counts as old. */
const mostFailures = 5;
/** Milliseconds after a reply until the content changes, and until another panel comes in. */
const steps = { content: 1000, entrance: 2000 };

interface AppWindow {
  vimo?: { desktopRestUrl?: string };
}

/** The desktop app, whose platform has another address. Only a whole window knows it, not a frame. */
const { vimo } = parent as AppWindow;
const platform = vimo?.desktopRestUrl?.replace(/\/+$/, "") ?? "";
const query = new URLSearchParams(location.search);

let state: OverlayState | null = null;
/** The panel that is shown, or coming in. */
let shown: { view: number; element: HTMLElement } | null = null;
let entrance: ReturnType<typeof setTimeout> | undefined;
/** Failures in a row. */
let failures = 0;

const pictures = new Pictures(platform, draw);
const snapshots = new Snapshots(Number(query.get("width")) || 1920, Number(query.get("height")) || 1080);

async function ask(path: string) {
  // With the page's own query, as the sample match can show any panel.
  const answer = await fetch(`${platform}${path}?${query.toString()}`, {
    headers: { Authorization: localStorage.getItem("jwt") ?? "" }, // read each time, as its user may have signed in again
    signal: AbortSignal.timeout(patience),
  });
  if (!answer.ok) throw new Error(`The scores answered with ${String(answer.status)}`);
  return (await answer.json()) as unknown;
}

/** Loads the score, one at a time so that a slow answer never overtakes a newer one. */
async function refreshScore() {
  try {
    refreshData(v.parse(liveOverlayData, await ask(scorePaths.overlay)));
    failures = 0;
    if (state && showsChart(state.view)) {
      state.charts = v.parse(matchChartData, await ask(scorePaths.charts));
      draw();
    }
  } catch (error) {
    failures++;
    console.warn("[scores]", error); // the last score stays
  }
  setTimeout(() => void refreshScore(), interval);
}

function refreshData(reply: v.InferOutput<typeof liveOverlayData>) {
  state = withReply(state, reply);
  if (reply.view !== shown?.view) change(reply.view);
  setTimeout(draw, steps.content);
}

/** Changes panels, with a moment without any in between. */
function change(view: number) {
  const former = shown?.element;
  former?.classList.remove("shown");
  if (former) setTimeout(() => former.remove(), 2 * steps.entrance);
  clearTimeout(entrance);
  const element = document.createElement("main");
  document.body.append(element);
  shown = { view, element };
  entrance = setTimeout(() => element.classList.add("shown"), steps.entrance);
}

function draw() {
  if (!state || !shown) return;
  const markup = panels[state.view]?.(panelData(state, pictures)) ?? "";
  if (shown.view === state.view && shown.element.innerHTML !== markup) shown.element.innerHTML = markup;
}

/** Sends the page's picture to the window around it, transparent without a panel. Between two, the last one stays. */
async function sendPicture() {
  const isChanging = shown?.element.classList.contains("shown") === false;
  try {
    if (failures && !state) parent.postMessage(noScore, "*");
    else if (failures >= mostFailures) parent.postMessage(oldScore, "*");
    else if (!isChanging) parent.postMessage(await snapshots.take(shown?.element ?? null), "*");
  } catch (error) {
    console.warn("[scores] no picture", error);
  }
  setTimeout(() => void sendPicture(), interval);
}

addEventListener("load", () => void sendPicture());
void refreshScore();
