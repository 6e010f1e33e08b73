/*
 * Estimates what one webinar costs at the chosen guests and hours, and sets that figure beside
 * other platforms. New rates or a moved slider go through `#calculate`, which fills `price` and
 * `vimoTotal`; `updatePlatforms` then builds the chart's bars from `vimoTotal`, so it has to run
 * second.
 */
import { ChangeDetectionStrategy, Component, DestroyRef, inject, Input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { MatSlider, MatSliderThumb } from "@angular/material/slider";
import { formatCurrency } from "../../../protocol/money.ts";
import type { PricingConfig } from "../../../protocol/rest/billing-calls.ts";
import { chargeOf, comparePlatforms, type PlatformCost } from "./price-comparison.ts";
import { webinarPrice } from "./webinar-price.ts";

/**
 * In milliseconds. Each slider change restarts the wait, so a drag redraws the bars once it
 * pauses.
 */
const chartDelay = 50;

/** What the next webinar would cost, here and elsewhere. */
@Component({
  selector: "pricing-calculator",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatProgressSpinner, MatSlider, MatSliderThumb],
  templateUrl: "./pricing-calculator.html",
  styleUrl: "./pricing-calculator.css",
})
export class PricingCalculator {
  attendees = 100;
  readonly attendeesRange = { min: 10, max: 5000, step: 10 };
  /** In hours. */
  duration = 1;
  readonly durationRange = { min: 0.5, max: 24, step: 0.5 };
  @Input({ required: true }) isLoadingPricing = false;
  @Input({ required: true }) pricingError = false;
  #pricing: PricingConfig | null = null;
  #chart?: ReturnType<typeof setTimeout>;

  /**
   * Without rates the lines and the total are null, so there is an object to read before the first
   * calculation.
   */
  price = webinarPrice(null, 0, 0);
  vimoTotal: number | null = null;
  platforms: PlatformCost[] = [];

  constructor() {
    // A timer still waiting would otherwise update a component that is gone.
    inject(DestroyRef).onDestroy(() => clearTimeout(this.#chart));
  }

  /**
   * New rates redraw the chart at once, without the slider's delay.
   */
  @Input({ required: true })
  set pricing(pricing: PricingConfig | null) {
    this.#pricing = pricing;
    this.#calculate();
    this.updatePlatforms();
  }

  /** The price follows the slider at once, the chart when it rests. */
  onSliderChange() {
    this.#calculate();
    clearTimeout(this.#chart);
    this.#chart = setTimeout(() => this.updatePlatforms(), chartDelay);
  }

  updatePlatforms() {
    this.platforms = comparePlatforms(this.vimoTotal, this.attendees, this.duration);
  }

  written = (amount: number | null) => (amount === null ? "—" : formatCurrency(amount));
  /** A rate with all four decimals. */
  rate = (amount: number | null) => (amount === null ? "—" : (amount / 10_000).toFixed(4));
  count = (count: number) => count.toLocaleString();
  hours = (hours: number) => `${String(hours)}h`;

  #calculate() {
    this.price = webinarPrice(this.#pricing, this.attendees, this.duration);
    // The charge can exceed the sum of the lines: a total of 3000 becomes 5000, while 0 and null
    // stay as they are.
    this.vimoTotal = chargeOf(this.price.total);
  }
}
