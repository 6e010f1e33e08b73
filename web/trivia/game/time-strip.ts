/*
 * Draws a countdown it is given as a label and a bar, and holds no timer itself. Each new
 * countdown sets the bar's width, and a one second linear transition turns these steps into steady
 * motion. Near the end the bar changes colour and a hidden status text is filled in for screen
 * readers.
 */
import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import type { Countdown } from "../countdown.ts";

/**
 * The status text in the template spells this number out, so the two have to change together.
 */
const lastSeconds = 5;

/** A bar for passing time: what is left to answer, or how far getting ready is. */
@Component({
  selector: "time-strip",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  template: `
    <mat-icon>schedule</mat-icon>
    <b>{{ countdown.label }}</b>
    <span class="track"><i [style.width]="countdown.share"></i></span>
    <span class="sr" role="status">{{ isEnding ? "5 seconds left" : "" }}</span>
  `,
  styles: `
    :host {
      --vimo-icon: 24px;
      display: flex;
      align-items: center;
      gap: var(--vimo-space-3);
    }
    b {
      min-width: 40px;
      font: var(--mat-sys-title-medium);
      font-variant-numeric: tabular-nums;
    }
    .track {
      flex: 1;
      height: 10px;
      overflow: hidden;
      border-radius: 5px;
      background: var(--mat-sys-surface-container-high);
    }
    i {
      display: block;
      width: 0; /* of a time that was over when one came */
      height: 100%;
      border-radius: 5px;
      background: var(--vimo-strip, var(--vimo-hand));
      transition: width 1s linear;
    }
    :host(.isEnding) i {
      background: var(--vimo-on-air);
    }
  `,
  host: { role: "timer", "[class.isEnding]": "isEnding" },
})
export class TimeStrip {
  @Input({ required: true }) countdown!: Countdown;

  get isEnding() {
    // True from 5 seconds down to just above 0, and false at 6, at 0 and below. The status text
    // stays the same throughout, so a screen reader has one change to announce instead of one each
    // second.
    return this.countdown.seconds <= lastSeconds && this.countdown.seconds > 0;
  }
}
