/*
 * Lists answers with their share and count, and draws the shares either as bars in the list or as
 * one ring beside it. Whenever an input changes, the colours and the ring's configuration are
 * derived anew from the items. The template then only asks whether there is a ring, which decides
 * between dots that match it and bars. Shares are shown as they come with the items; nothing here
 * adds them up.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, Input, type OnChanges } from "@angular/core";
import type { ChartConfiguration } from "chart.js";
import { ChartCanvas, chartColours, type ChartItem, ringChart } from "./chart.ts";

/** How many chose what, and their share: a bar for each, or a ring with the names beside it. */
@Component({
  selector: "share-list",
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ChartCanvas],
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 12px 20px;
    }
    .ring {
      position: relative;
      flex: none;
      width: 150px;
      height: 150px;
    }
    ul {
      flex: 1 1 180px;
      display: grid;
      gap: 8px;
      min-width: 0;
      max-height: 320px;
      overflow: auto;
    }
    li {
      display: flex;
      flex-wrap: wrap;
      align-items: baseline;
      gap: 2px 8px;
    }
    .label {
      flex: 1;
      min-width: 0;
      overflow-wrap: anywhere;
    }
    .muted {
      margin-left: 4px;
    }
    .dot {
      width: 10px;
      height: 10px;
      border-radius: 50%;
    }
    .bar {
      flex: 0 0 100%;
      height: 8px;
      border-radius: 4px;
      background: var(--mat-sys-surface-container);
      overflow: hidden;
    }
    .bar span {
      display: block;
      height: 100%;
      border-radius: 4px;
    }
  `,
  template: `
    @if (ring) {
      <div class="ring"><canvas [chart]="$any(ring)" [attr.aria-label]="label"></canvas></div>
    }
    <ul [attr.aria-label]="label">
      @for (item of items; track $index) {
        <li>
          @if (ring) {
            <span class="dot" [style.background]="colours[$index]"></span>
          }
          <span class="label">{{ item.label }}</span>
          <span class="num"
            ><b>{{ item.share }}%</b> <span class="muted">({{ item.count }})</span></span
          >
          @if (!ring) {
            <div class="bar"><span [style.width.%]="item.share" [style.background]="colours[0]"></span></div>
          }
        </li>
      }
    </ul>
  `,
})
export class ShareList implements OnChanges {
  @Input({ required: true }) items!: readonly ChartItem[];
  @Input({ required: true }) label!: string;
  /**
   * The bare attribute `isRing` without a value counts as true.
   */
  @Input({ transform: booleanAttribute }) isRing = false;
  ring: ChartConfiguration<"doughnut"> | null = null;
  colours: string[] = [];

  /**
   * Runs only when an input gets a new value. Items changed within the same array would leave the
   * colours and the ring as they were, so pass a new array.
   */
  ngOnChanges() {
    // The ring's dots take their colour by the item's place, while bars all use the first one.
    this.colours = chartColours(this.items.length);
    this.ring = this.isRing ? ringChart(this.items) : null;
  }
}
