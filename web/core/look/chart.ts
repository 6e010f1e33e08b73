import { DestroyRef, Directive, ElementRef, inject, Input, NgZone } from "@angular/core";
import type { Chart, ChartConfiguration } from "chart.js";

/** Draws a chart into a canvas, as large as its parent: `<canvas [chart]="…" aria-label="…">`. */
@Directive({ selector: "canvas[chart]", host: { role: "img" } })
export class ChartCanvas {
  readonly #canvas = inject<ElementRef<HTMLCanvasElement>>(ElementRef).nativeElement;
  readonly #zone = inject(NgZone);
  #chart: Chart | null = null;
  #wanted: ChartConfiguration | null = null;

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.#wanted = null;
      this.#chart?.destroy();
    });
  }

  @Input({ required: true }) set chart(wanted: ChartConfiguration) {
    this.#wanted = wanted;
    void this.#zone.runOutsideAngular(() => this.#draw(wanted));
  }

  async #draw(wanted: ChartConfiguration) {
    const { Chart } = await import("chart.js/auto");
    if (this.#wanted !== wanted) return; // another chart is wanted by now, or none
    this.#chart?.destroy();
    Chart.defaults.font.family = getComputedStyle(this.#canvas).fontFamily;
    this.#chart = new Chart(this.#canvas, wanted);
  }
}

/** Colours for bars and slices. After the last one they repeat, paler. */
export function chartColours(count: number) {
  const style = getComputedStyle(document.documentElement);
  return Array.from({ length: count }, (_, index) => {
    const colour = style.getPropertyValue(`--vimo-chart-${String((index % 6) + 1)}`);
    return index < 6 ? colour : paler(colour);
  });
}

/** A colour written as `#rrggbb`. */
export const paler = (colour: string) => `${colour}66`;

export interface ChartItem {
  label: string;
  count: number;
  /** Per cent, shown below the label. */
  share?: number;
}

const countsOf = (items: readonly ChartItem[]) => items.map(({ count }) => count);

export const barChart = (
  items: readonly ChartItem[],
  colours: string | string[] = chartColours(1),
): ChartConfiguration => ({
  type: "bar",
  data: {
    labels: items.map(({ label, share }) => (share === undefined ? label : [label, `${String(share)}%`])),
    datasets: [{ data: countsOf(items), backgroundColor: colours, borderRadius: 6, borderSkipped: false }],
  },
  options: {
    maintainAspectRatio: false,
    plugins: { legend: { display: false } },
    scales: { y: { beginAtZero: true, ticks: { precision: 0 } }, x: { grid: { display: false } } },
  },
});

/** A ring. Its slices have no names, as `share-list` shows them beside it. */
export const ringChart = (items: readonly ChartItem[]): ChartConfiguration<"doughnut"> => ({
  type: "doughnut",
  data: {
    labels: items.map(({ label }) => label),
    datasets: [{ data: countsOf(items), backgroundColor: chartColours(items.length), borderWidth: 0 }],
  },
  options: { maintainAspectRatio: false, cutout: "62%", plugins: { legend: { display: false } } },
});

/** A line for a sum that grows. */
export const growthChart = (items: readonly ChartItem[]): ChartConfiguration<"line"> => ({
  type: "line",
  data: {
    labels: items.map(({ label }) => label),
    datasets: [{ data: countsOf(items), borderColor: chartColours(1)[0] ?? "", tension: 0.3, pointRadius: 2 }],
  },
  options: {
    maintainAspectRatio: false,
    plugins: { legend: { display: false } },
    scales: {
      y: { beginAtZero: true, ticks: { precision: 0 } },
      x: { grid: { display: false }, ticks: { maxTicksLimit: 10 } },
    },
  },
});
