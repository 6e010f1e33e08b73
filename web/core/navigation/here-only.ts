import { ChangeDetectionStrategy, Component } from "@angular/core";
import { openAnswers, opensHereOnly } from "./landing.ts";

/** A note beside a link for others, when it only works on this computer. */
@Component({
  selector: "here-only",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { "[hidden]": "!isShown" },
  template: `Opens on this computer only. <button type="button" (click)="openAnswers()">Let others in</button>`,
  styles: `
    :host {
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-body-small);
    }
    button {
      all: unset;
      color: var(--mat-sys-primary);
      cursor: pointer;
    }
    button:hover {
      text-decoration: underline;
    }
    button:focus-visible {
      outline: 2px solid currentColor;
    }
  `,
})
export class HereOnly {
  readonly isShown = opensHereOnly();
  readonly openAnswers = openAnswers;
}
