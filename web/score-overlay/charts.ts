/*
 * Draws the two match charts as SVG strings: bars for each over, and a worm of running totals.
 * Both work out their labels, step and highest value first, then hand `frame` a callback that
 * draws the content. `frame` settles the vertical scale from these and passes it back as `y`, so
 * grid and content share one scale. Team 0 and team 1 index the colours, names and series alike.
 */
import type { MatchChartData, OverAndWormEntry } from "../../protocol/live-scores.ts";
import { text } from "./markup.ts";

const colours = ["#26578b", "#d25e24"];
/**
 * Limits the stack of dots in one over. Since labels are taken from the end of the list, the
 * earliest wickets are the ones left out.
 */
const mostDots = 6;

interface Dot {
  /** Where it stands on the x axis, in overs. */
  at: number;
  runs: number;
  label: string;
}
interface Chart {
  labels: string[];
  /**
   * About how many labels fit below the axis; `frame` skips some when there are more.
   */
  mostLabels: number;
  step: number;
  highest: number;
}

/** The distance between two lines of the worm chart, in runs. */
export function getStepSize(most: number) {
  // Up to 400 it is a multiple of 5 that makes at most ten steps: 101 gives ceil(2.02) = 3, so 15.
  // A total of 0 still gives 5, as `frame` divides by the step.
  return most > 400 ? 50 : Math.max(1, Math.ceil(most / 50)) * 5;
}

/** A team's runs at the start, and after each over. */
export const getTeamChartData = (overs: readonly OverAndWormEntry[]) => [0, ...overs.map(({ totalRuns }) => totalRuns)];

/** The dots for wickets. Several of one over are above each other, the last one lowest. */
export const getWicketsData = (overs: readonly OverAndWormEntry[], step: number): Dot[] =>
  overs.flatMap(({ totalRuns, wickets, wicketsData }, over) =>
    Array.from({ length: Math.min(wickets, mostDots) }, (_, index) => ({
      at: over + 1,
      runs: totalRuns + index * 0.4 * step,
      label: wicketsData[wickets - index - 1] ?? "",
    })),
  );

const size = { width: 1160, height: 580, left: 90, right: 20, top: 20, bottom: 80 };
/**
 * The plot is 1050 wide and 480 high, and the margins hold the labels.
 */
const inner = { width: size.width - size.left - size.right, height: size.height - size.top - size.bottom };
const round = (value: number) => String(Math.round(value * 10) / 10);

function frame(
  { labels, mostLabels, step, highest }: Chart,
  x: (at: number) => number,
  content: (y: (runs: number) => number) => string,
) {
  // Rounded up to a whole step, so the top line is on the grid: 87 in steps of 10 gives 90. At
  // least one step, so that `y` never divides by zero in a chart without runs.
  const top = Math.max(step, Math.ceil(highest / step) * step);
  // SVG counts downwards, so 0 runs are at 500 and the top value is at 20.
  const y = (runs: number) => size.top + inner.height * (1 - runs / top);
  const lines = Array.from({ length: top / step + 1 }, (_, index) => index * step);
  // 51 labels with room for 40 give 2, so every second one is written.
  const every = Math.ceil(labels.length / mostLabels);
  // With many lines, only some have a number.
  const told = Math.ceil(lines.length / 12);
  return `<svg viewBox="0 0 ${String(size.width)} ${String(size.height)}" xmlns="http://www.w3.org/2000/svg">
    ${lines
      .map(
        (runs, index) =>
          `<path class="line" d="M${String(size.left)} ${round(y(runs))}H${String(size.width - size.right)}"/>${
            index % told
              ? ""
              : `<text x="${String(size.left - 12)}" y="${round(y(runs) + 8)}" text-anchor="end">${String(runs)}</text>`
          }`,
      )
      .join("")}
    ${labels
      .map((label, index) =>
        index % every
          ? ""
          : `<text x="${round(x(index))}" y="${String(size.height - 48)}" text-anchor="middle">${text(label)}</text>`,
      )
      .join("")}
    <text class="axis" x="${String(size.left + inner.width / 2)}" y="${String(size.height - 10)}" text-anchor="middle">Overs</text>
    <text class="axis" transform="translate(26 ${String(size.top + inner.height / 2)}) rotate(-90)" text-anchor="middle">Runs</text>
    ${content(y)}
  </svg>`;
}

/**
 * What isn't a finite number becomes 0 instead of being dropped, which keeps each value at the
 * index of its over.
 */
const numbers = (list: readonly unknown[]) => list.map((value) => (Number.isFinite(Number(value)) ? Number(value) : 0));

/** Runs of each over as bars, a dot for each wicket. */
export function overByOver(data: MatchChartData) {
  const labels = data.oversChartData.map(String);
  const runs = [numbers(data.team1RunsChartData), numbers(data.team2RunsChartData)];
  const wickets = [data.team1WicketRunsData, data.team2WicketRunsData];
  const told = [data.team1WicketTPData, data.team2WicketTPData];
  const names = [data.team1Name, data.team2Name];
  const slot = inner.width / Math.max(1, labels.length);
  // Two bars fill 72% of a slot, and the rest is the gap between overs.
  const bar = slot * 0.36;
  const x = (over: number) => size.left + slot * (over + 0.5);
  // The lists nest by team, series and over. Entries that aren't numbers mean no dot, and must not
  // reach Math.max.
  const heights = wickets.flat(2).filter((height): height is number => typeof height === "number");
  const chart = {
    labels,
    mostLabels: 30,
    step: Math.max(1, data.barChartStepSizeY),
    highest: Math.max(0, ...runs.flat(), ...heights),
  };
  return frame(chart, x, (y) =>
    names
      .map((name, team) => {
        // The first team's bar stands left of the slot's middle, the second team's right of it.
        const middle = (over: number) => x(over) + (team ? bar : -bar) / 2;
        const bars = (runs[team] ?? []).map(
          (height, over) =>
            `<path fill="${colours[team] ?? ""}" d="M${round(middle(over) - bar / 2 + 1)} ${round(y(0))}V${round(y(height))}h${round(bar - 2)}V${round(y(0))}z"><title>${text(name)} ${String(height)}</title></path>`,
        );
        // The texts in `told` are found by the same series and over as the heights.
        const dots = (wickets[team] ?? []).flatMap((series, index) =>
          series.flatMap((height, over) =>
            typeof height === "number"
              ? [dot(middle(over), y(height), team, `${name} ${String(told[team]?.[index]?.[over] ?? "")}`)]
              : [],
          ),
        );
        return [...bars, ...dots].join("");
      })
      .join(""),
  );
}

/** Both teams' totals as lines, a dot for each wicket. */
export function worm(data: MatchChartData) {
  const teams = [data.overAndWorm.team1, data.overAndWorm.team2];
  const names = [data.team1Name, data.team2Name];
  const step = getStepSize(Math.max(data.team1TotalRuns, data.team2TotalRuns));
  // One more label than overs, as the worm starts at 0: 20 overs give 0 to 20.
  const labels = data.overs ? Array.from({ length: data.overs + 1 }, (_, over) => String(over)) : [];
  const x = (over: number) => size.left + (inner.width * over) / Math.max(1, labels.length - 1);
  const dots = teams.map((overs) => getWicketsData(overs, step));
  // Stacked dots can rise above the final total, so they count towards the height.
  const highest = Math.max(data.team1TotalRuns, data.team2TotalRuns, ...dots.flat().map(({ runs }) => runs));
  return frame({ labels, mostLabels: 40, step, highest }, x, (y) =>
    teams
      .map((overs, team) => {
        const points = getTeamChartData(overs).map((runs, over) => `${round(x(over))} ${round(y(runs))}`);
        const wickets = (dots[team] ?? []).map(({ at, runs, label }) =>
          dot(x(at), y(runs), team, `${names[team] ?? ""} ${label}`),
        );
        return `<path class="worm" stroke="${colours[team] ?? ""}" d="M${points.join("L")}"/>${wickets.join("")}`;
      })
      .join(""),
  );
}

const dot = (x: number, y: number, team: number, label: string) =>
  `<circle cx="${round(x)}" cy="${round(y)}" r="8" fill="${colours[team] ?? ""}"><title>${text(label)}</title></circle>`;
