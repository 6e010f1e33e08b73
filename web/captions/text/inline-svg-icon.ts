import { ChangeDetectionStrategy, Component, Input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { defaultLineIcon, LINE_ICONS, type LineIconName } from "./line-icons.ts";

/** `<ccs-icon name="edit" />`, in the colour of the text around it. A name that is unknown draws the default icon. */
@Component({
  selector: "ccs-icon",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  host: { "aria-hidden": "true" },
  styles: `
    :host {
      display: inline-flex;
    }
  `,
  template: "<mat-icon>{{ markup }}</mat-icon>",
})
export class InlineSvgIconComponent {
  markup = "";

  @Input({ required: true }) set name(name: string) {
    this.markup = LINE_ICONS[Object.hasOwn(LINE_ICONS, name) ? (name as LineIconName) : defaultLineIcon];
  }
}
