import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { getStatusBg, getStatusColor, getStatusLabel } from "./transaction-texts.ts";

/** Whether a payment was paid. The colour is only on dot and edge, as text in it couldn't be read on white. */
@Component({
  selector: "status-badge",
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    class: "chip",
    "[style.background]": "getStatusBg(status)",
    "[style.border-color]": "getStatusColor(status) + edge",
  },
  template: `<i [style.background]="getStatusColor(status)"></i>{{ getStatusLabel(status) }}`,
  styles: `
    :host {
      border: 1px solid;
    }
    i {
      width: 7px;
      height: 7px;
      border-radius: 50%;
    }
  `,
})
export class StatusBadge {
  @Input({ required: true }) status: string | null | undefined;
  /** The opacity of the edge, in hexadecimal. */
  @Input() edge = "44";
  readonly getStatusBg = getStatusBg;
  readonly getStatusColor = getStatusColor;
  readonly getStatusLabel = getStatusLabel;
}
