import * as v from "valibot";
import { liveOverlayData, matchChartData, noScore, oldScore, scorePaths } from "../../protocol/live-scores.ts";
import { type OverlayState, withReply } from "./overlay-state.ts";
import { panelData } from "./panel-parts.ts";
import { panels, showsChart } from "./panels.ts";
import { Pictures } from "./pictures.ts";
import { Snapshots } from "./snapshots.ts";

const interval = 3000;
const patience = 10_000;
/** Then the score that shows counts as an old one. */
const mostFailures = 5;
/** After a reply, in milliseconds: the content changes, the panel of another view comes in. */
const steps = { content: 1000, entrance: 2000 };

interface AppWindow {
  vimo?: { desktopRestUrl?: string };
}

/** The desktop app's page lives elsewhere than its platform. Only a window as a whole knows where, not a frame in it. */
const { vimo } = parent as AppWindow;
const platform = vimo?.desktopRestUrl?.replace(/\/+$/, "") ?? "";
const query = new URLSearchParams(location.search);

let state: OverlayState | null = null;
/** The panel that shows, or comes in. */
let shown: { view: number; element: HTMLElement } | null = null;
let entrance: ReturnType<typeof setTimeout> | undefined;
/** In a row. */
let failures = 0;

const pictures = new Pictures(platform, draw);
const snapshots = new Snapshots(Number(query.get("width")) || 1920, Number(query.get("height")) || 1080);

async function ask(path: string) {
  // Each view can be asked for: the sample match shows it.
  const answer = await fetch(`${platform}${path}?${query.toString()}`, {
    headers: { Authorization: localStorage.getItem("jwt") ?? "" }, // another one after a new password
    signal: AbortSignal.timeout(patience),
  });
  if (!answer.ok) throw new Error(`The scores answered with ${String(answer.status)}`);
  return (await answer.json()) as unknown;
}

/** One at a time: a slow answer never overtakes a newer one. */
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
    console.warn("[scores]", error); // what was there stays
  }
  setTimeout(() => void refreshScore(), interval);
}

function refreshData(reply: v.InferOutput<typeof liveOverlayData>) {
  state = withReply(state, reply);
  if (reply.view !== shown?.view) change(reply.view);
  setTimeout(draw, steps.content);
}

/** One panel leaves, and there is a moment without any before the next. */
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

/** Whoever frames this page gets its picture, free wherever no panel is. Until the next panel is in, they keep the former one. */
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
