/*
 * Displays the warning text with the minutes left, if known, and hides itself by clearing the flag
 * in the webinar service that WebinarOverlays shows it by.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { SidePanel } from "../../room/client/side-panel.ts";
import { WebinarService } from "../webinar-service.ts";

/** The notice above the stage that the webinar's time is nearly over. */
@Component({
  selector: "time-warning",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatIconButton],
  host: { role: "alert", "[style.--beside.px]": "panel.taken" },
  template: `
    <mat-icon>timer</mat-icon>
    <span>
      {{ webinar.WN_warningMessage }}
      @if (webinar.WN_minutesLeft !== null) {
        <b>({{ webinar.WN_minutesLeft }} min left)</b>
      }
    </span>
    <button matIconButton class="vimo-small" aria-label="Close" (click)="webinar.WN_showWarning = false">
      <mat-icon>close</mat-icon>
    </button>
  `,
  styles: `
    :host {
      position: absolute;
      z-index: var(--vimo-z-float);
      top: 14px;
      left: calc((100% - var(--beside)) / 2);
      display: flex;
      align-items: center;
      gap: var(--vimo-space-2);
      width: max-content;
      max-width: calc(100% - var(--beside) - 24px);
      padding: 4px 4px 4px 14px;
      translate: -50%;
      border-radius: var(--mat-sys-corner-medium);
      background: var(--vimo-warning-container);
      color: var(--vimo-on-warning-container);
      box-shadow: var(--mat-sys-level3);
    }
  `,
})
export class TimeWarning {
  /**
   * Minutes are compared with null in the template, so 0 is still shown as time left.
   */
  readonly webinar = inject(WebinarService);
  /**
   * Its width moves the notice to the middle of what remains: of 1000 pixels with 300 taken, the
   * centre lies at 350 and the notice is at most 676 wide.
   */
  readonly panel = inject(SidePanel);
}
