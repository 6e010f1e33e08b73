/*
 * Draws a small box with a button that copies the invitation link, and the here-only element below
 * it. It keeps no state: the button calls RoomClient, and SidePanel gives the left and right
 * offsets that are bound to the host. Whether one is alone is not checked here, so whoever places
 * the element decides that.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { HereOnly } from "../../core/navigation/here-only.ts";
import { SidePanel } from "../client/side-panel.ts";
import { RoomClient } from "../room-client.ts";

/** Shown while I am alone: ways to bring others in. */
@Component({
  selector: "alone-notice",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [HereOnly, MatButton, MatIcon],
  host: {
    "[style.left.px]": "panel.opposite",
    "[style.right.px]": "panel.taken",
  },
  template: `
    <span>You’re the only one here</span>
    <button matButton="tonal" class="vimo-small" (click)="room.ME_copyLink()">
      <mat-icon>link</mat-icon>Copy invitation link
    </button>
    <here-only />
  `,
  styles: `
    :host {
      position: absolute;
      inset: auto 0 calc(var(--floor, 0px) + var(--vimo-space-6));
      display: grid;
      grid-template-columns: auto auto;
      align-items: center;
      gap: var(--vimo-space-2) var(--vimo-space-3);
      width: max-content;
      margin: auto;
      padding: var(--vimo-space-2) var(--vimo-space-2) var(--vimo-space-2) var(--vimo-space-4);
      border-radius: var(--mat-sys-corner-medium);
      background: var(--mat-sys-surface);
      box-shadow: var(--mat-sys-level2);
    }
    here-only {
      grid-column: span 2;
    }
    @media (max-width: 819px) {
      :host {
        bottom: calc(var(--floor, 0px) + var(--vimo-space-12)); /* above my name */
      }
    }
  `,
})
export class AloneNotice {
  readonly room = inject(RoomClient);
  /**
   * Its two widths replace the zero side offsets in the styles, and the automatic margins centre
   * the box between them: with 0 on the left and 300 taken on the right of 1000 pixels, its middle
   * is at 350.
   */
  readonly panel = inject(SidePanel);
}
