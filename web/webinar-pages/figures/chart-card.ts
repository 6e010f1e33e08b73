/*
 * Lays out a heading, an optional hint and a chart canvas in one card; the inputs go to the
 * template unchanged, and the heading doubles as the canvas's accessible name.
 */
import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import type { ChartConfiguration } from "chart.js";
import { ChartCanvas } from "../../core/look/chart.ts";

/** A chart with its summary above it. */
@Component({
  selector: "chart-card",
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ChartCanvas],
  host: { class: "card" },
  styles: `
    :host {
      min-width: 0;
      padding: 16px;
    }
    h3 {
      font: var(--mat-sys-title-medium);
    }
    .chart {
      position: relative;
      height: 200px;
      margin-top: 12px;
    }
  `,
  template: `
    <h3>{{ heading }}</h3>
    @if (hint) {
      <p class="muted">{{ hint }}</p>
    }
    <div class="chart"><canvas [attr.aria-label]="heading" [chart]="chart"></canvas></div>
  `,
})
export class ChartCard {
  @Input({ required: true }) heading!: string;
  @Input() hint = "";
  /**
   * Assign a new object to change the chart: under OnPush, a change inside the old one doesn't get
   * the card checked.
   */
  @Input({ required: true }) chart!: ChartConfiguration;
}
