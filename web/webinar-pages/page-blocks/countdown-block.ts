/*
 * Shows the days, hours, minutes and seconds left until a target. A new block and a timer that
 * runs each second both lead to #tick, which works out the target again, compares it with the
 * shared clock and sets the signal that the template reads. As nothing is counted down step by
 * step, a late or skipped tick doesn't add up to an error.
 */
import { ChangeDetectionStrategy, Component, DestroyRef, inject, Input, NgZone, signal } from "@angular/core";
import type { BlockOf } from "../../../protocol/webinar/registration-page.ts";
import { clock } from "../../core/dates/clock.ts";
import { instantIn } from "../../core/dates/format.ts";
import { chosenZone } from "../../core/dates/zone.ts";
import { timeLeft } from "./block-texts.ts";
import { PageVisit } from "./page-visit.ts";

/** Counts down to a moment, or to the start of the webinar. */
@Component({
  selector: "countdown-block",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    class: "block-countdown",
    role: "timer",
    "[style.background]": "data.color || '#151521'",
    "[style.color]": "data.textColor || '#ffffff'",
  },
  styles: `
    :host {
      display: grid;
      align-content: center;
      gap: 10px;
      min-height: 100%;
      padding: 16px 20px;
      border-radius: 16px;
      text-align: center;
    }
    h3 {
      font: 600 15px/20px var(--vimo-font);
    }
    .timer-grid {
      display: grid;
      grid-template-columns: repeat(4, 1fr);
      gap: 8px;
    }
    b {
      display: block;
      font: 700 28px/34px var(--vimo-font);
      font-variant-numeric: tabular-nums;
    }
    small {
      font: 500 12px/16px var(--vimo-font);
      opacity: 0.8;
    }
  `,
  template: `
    <h3 class="timer-title">{{ data.title }}</h3>
    <div class="timer-grid">
      @for (unit of units; track unit.label) {
        <div class="time-box">
          <b>{{ twoDigits(left()[unit.part]) }}</b><small>{{ unit.label }}</small>
        </div>
      }
    </div>
  `,
})
export class CountdownBlock {
  readonly #visit = inject(PageVisit);
  readonly left = signal(timeLeft(0, 0));
  readonly units = [
    { part: "days", label: "Days" },
    { part: "hours", label: "Hrs" },
    { part: "minutes", label: "Mins" },
    { part: "seconds", label: "Secs" },
  ] as const;
  data: BlockOf<"countdown">["data"] = {};

  @Input({ required: true }) set block({ data }: BlockOf<"countdown">) {
    this.data = data;
    // Shows the new block's time at once instead of after up to a second.
    this.#tick();
  }

  constructor() {
    // Outside Angular's zone the timer doesn't set off a check of the whole app each second;
    // setting the signal is enough to redraw the digits.
    const timer = inject(NgZone).runOutsideAngular(() => setInterval(() => this.#tick(), 1000));
    // Without this the interval would go on, and keep the component alive, after the block is
    // gone.
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }

  /**
   * Pads 5 to "05"; 120 days stay "120".
   */
  twoDigits = (count: number) => count.toLocaleString("en", { minimumIntegerDigits: 2 });

  #tick() {
    const { startTime, clientInfo } = this.#visit.event;
    // Takes the day and the minutes and ignores what follows: "2027-01-14T16:00:30" gives
    // "2027-01-14" and "16:00". Other texts leave both undefined.
    const [, day, time] = /^(\d{4}-\d\d-\d\d)T(\d\d:\d\d)/.exec(this.data.targetDate ?? "") ?? [];
    // Written by the clocks of the webinar's zone, wherever it is read.
    const target = day && time && instantIn(clientInfo?.timeZone || chosenZone(), new Date(`${day}T00:00`), time);
    // Without a target the webinar's start counts, and without that 0, which shows zeros.
    this.left.set(timeLeft(target || (startTime ?? 0), clock.now()));
  }
}
