import { DestroyRef, Directive, ElementRef, inject, Input, NgZone } from "@angular/core";
import type { Chart, ChartConfiguration } from "chart.js";

/** Draws a chart into a canvas, whose parent says how large it is: `<canvas [chart]="…" aria-label="…">`. */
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
    if (this.#wanted !== wanted) return; // another one is wanted by now, or none
    this.#chart?.destroy();
    Chart.defaults.font.family = getComputedStyle(this.#canvas).fontFamily;
    this.#chart = new Chart(this.#canvas, wanted);
  }
}

/** The look's colours for bars and slices; they begin anew after the last one. */
export function chartColours(count: number) {
  const style = getComputedStyle(document.documentElement);
  return Array.from({ length: count }, (_, place) => style.getPropertyValue(`--vimo-chart-${String((place % 6) + 1)}`));
}

interface Bars {
  labels: string[];
  counts: number[];
  colours?: string | string[];
  /** The bars lie, which leaves room for long labels. */
  isLying?: boolean;
}

export const barChart = ({ labels, counts, colours = chartColours(1), isLying = false }: Bars): ChartConfiguration => ({
  type: "bar",
  data: { labels, datasets: [{ data: counts, backgroundColor: colours, borderRadius: 6, borderSkipped: false }] },
  options: {
    indexAxis: isLying ? "y" : "x",
    maintainAspectRatio: false,
    plugins: { legend: { display: false } },
    scales: {
      [isLying ? "x" : "y"]: { beginAtZero: true, ticks: { precision: 0 } },
      [isLying ? "y" : "x"]: { grid: { display: false } },
    },
  },
});

export const ringChart = (labels: string[], counts: number[]): ChartConfiguration<"doughnut"> => ({
  type: "doughnut",
  data: { labels, datasets: [{ data: counts, backgroundColor: chartColours(counts.length), borderWidth: 0 }] },
  options: {
    maintainAspectRatio: false,
    cutout: "62%",
    plugins: { legend: { position: "right", labels: { usePointStyle: true, font: { size: 12 } } } },
  },
});

/** A sum that grows. */
export const growthChart = (labels: string[], sums: number[]): ChartConfiguration<"line"> => ({
  type: "line",
  data: {
    labels,
    datasets: [{ data: sums, borderColor: chartColours(1)[0] ?? "", tension: 0.3, pointRadius: 2, fill: false }],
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
