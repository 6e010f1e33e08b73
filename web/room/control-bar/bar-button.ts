import { ChangeDetectionStrategy, Component, ElementRef, inject, Input } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import type { BarPopup } from "./bar-popup.ts";

/** plain: no circle at rest; live: on a grey circle; off: struck, red; air: others see it; end: leaves or ends. */
export type BarButtonLook = "plain" | "live" | "off" | "air" | "end";

/** A control of the bar: a circle, a caption and perhaps a number. Class `on` marks one that is switched on. */
@Component({
  selector: "button[barButton]",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  host: {
    type: "button",
    "[class]": "look",
    "[attr.aria-expanded]": "opens?.isOpen",
    "(click)": "opens && (opens.isOpen = !opens.isOpen)",
  },
  styleUrl: "./bar-button.css",
  template: `
    <span class="circle">
      <mat-icon [class.fill]="look !== 'plain'">{{ icon }}</mat-icon>
      @if (count) {
        <span class="count" aria-hidden="true" [class.hot]="waiting">{{ count }}</span>
      } @else if (hasNews) {
        <i class="news"></i>
      }
    </span>
    <span class="caption"><ng-content /></span>
    @if (count) {
      <span class="sr">, {{ count }} {{ waiting }}</span>
    }
  `,
})
export class BarButton {
  @Input({ required: true }) icon = "";
  @Input() look: BarButtonLook = "plain";
  @Input() count = 0;
  /** What the number counts, for screen readers, if it waits for me. */
  @Input() waiting: "" | "waiting" | "unread" = "";
  @Input() hasNews = false;
  @Input() set popup(popup: BarPopup) {
    popup.origin = this.#element;
    this.opens = popup;
  }
  opens?: BarPopup;
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
}
