import { ChangeDetectionStrategy, Component, Input } from "@angular/core";

/** Eight bars for a voice level of 0 or 2 to 9. The first one lights up from level 2 on. */
@Component({
  selector: "meter-bars",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { role: "meter", "aria-valuemin": "0", "aria-valuemax": "8", "[attr.aria-valuenow]": "lit" },
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(8, 1fr);
      gap: 5px;
    }
    i {
      height: 10px;
      border-radius: 5px;
      background: var(--mat-sys-surface-container-high);
    }
    .lit {
      background: var(--vimo-speaking);
    }
  `,
  template: `
    @for (bar of [1, 2, 3, 4, 5, 6, 7, 8]; track bar) {
      <i [class.lit]="bar <= lit"></i>
    }
  `,
})
export class MeterBars {
  @Input({ required: true }) level = 0;

  get lit() {
    return Math.max(0, this.level - 1);
  }
}
