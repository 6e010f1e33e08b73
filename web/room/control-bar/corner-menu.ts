/*
 * Adds a small arrow button that opens a BarPopup with content given by the parent. The button is
 * also the popup's origin, so the popup ignores presses on it as outside clicks and the button's
 * own toggle does the closing. BarPopup looks for a template among its own content, so the
 * parent's template is drawn through a second one inside it.
 */
import { ChangeDetectionStrategy, Component, ContentChild, Input, TemplateRef, ViewChild } from "@angular/core";
import { NgTemplateOutlet } from "@angular/common";
import { MatIcon } from "@angular/material/icon";
import { BarPopup } from "./bar-popup.ts";

/** A small button at the corner of one of the bar's, and the panel that it opens. */
@Component({
  selector: "corner-menu",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [BarPopup, MatIcon, NgTemplateOutlet],
  template: `
    <button #corner [attr.aria-label]="does" [attr.aria-expanded]="popup.isOpen" (click)="popup.isOpen = !popup.isOpen">
      <mat-icon>keyboard_arrow_up</mat-icon>
    </button>
    <bar-popup #popup [origin]="corner" [label]="label">
      <ng-template><ng-container [ngTemplateOutlet]="content ?? null" /></ng-template>
    </bar-popup>
  `,
  styles: `
    button {
      --vimo-icon: 16px;
      position: absolute;
      left: min(50% + 8px, 100% - 19px); /* never under the next button */
      top: -3px;
      width: 22px;
      height: 22px;
      padding: 0;
      border: 0;
      border-radius: 50%;
      display: grid;
      place-items: center;
      background: var(--vimo-bar-solid);
      box-shadow: 0 0 0 1px rgb(255 255 255 / 0.16);
      color: var(--mat-sys-on-surface);
      cursor: pointer;
    }
    button::before {
      content: "";
      position: absolute;
      inset: -8px -8px 0 0;
    }
  `,
})
export class CornerMenu {
  /** The panel's name. */
  @Input({ required: true }) label = "";
  /** The button's name. */
  @Input({ required: true }) does = "";
  /**
   * Without a template from the parent the panel opens empty, as the outlet then gets null.
   */
  @ContentChild(TemplateRef) content?: TemplateRef<unknown>;
  /**
   * Public, because a user of this component closes the panel through it after a choice.
   */
  @ViewChild(BarPopup, { static: true }) popup!: BarPopup;
}
