import { Directive, Input } from "@angular/core";
import { MatTooltip } from "@angular/material/tooltip";

/** Names a button that shows only an icon: on hover, on focus, and for screen readers. */
@Directive({
  selector: "[named]",
  hostDirectives: [
    { directive: MatTooltip, inputs: ["matTooltip: named", "matTooltipPosition", "matTooltipDisabled"] },
  ],
  host: { "[attr.aria-label]": "named" },
})
export class Named {
  @Input({ required: true }) named = "";
}
