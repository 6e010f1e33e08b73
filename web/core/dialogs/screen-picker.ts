/*
 * Shows the screens and windows it was given as a grid of buttons, each with its name and a
 * thumbnail, or an icon where there is none. Pressing one closes the dialog with that source's id,
 * through the close directive and without any method here. Cancel closes it without an id, so
 * whoever opens it has to expect that no source was chosen.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import {
  MAT_DIALOG_DATA,
  MatDialogActions,
  MatDialogClose,
  MatDialogContent,
  MatDialogTitle,
} from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import type { CaptureSource } from "../../../protocol/bridge.ts";

/** Asks which screen or window to share, in the desktop app where no browser does. Closes with the source's id. */
@Component({
  selector: "screen-picker",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatDialogActions, MatDialogClose, MatDialogContent, MatDialogTitle, MatIcon],
  styles: `
    .sources {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(180px, 1fr));
      gap: var(--vimo-space-3);
    }
    .sources button {
      height: auto;
      padding: var(--vimo-space-2);
      white-space: normal;
    }
    .source {
      display: grid;
      gap: var(--vimo-space-2);
      justify-items: center;
      overflow-wrap: anywhere;
    }
    img,
    mat-icon.large {
      width: 160px;
      height: 90px;
      object-fit: contain;
    }
    mat-icon.large {
      font-size: 64px;
      line-height: 90px;
      text-align: center;
    }
  `,
  template: `
    <h2 mat-dialog-title>Choose what to share</h2>
    <mat-dialog-content>
      <div class="sources">
        @for (source of sources; track source.id) {
          <button matButton="outlined" [mat-dialog-close]="source.id">
            <span class="source">
              @if (source.thumbnail) {
                <img [src]="source.thumbnail" alt="" />
              } @else {
                <mat-icon class="large">desktop_windows</mat-icon>
              }
              {{ source.name }}
            </span>
          </button>
        }
      </div>
    </mat-dialog-content>
    <mat-dialog-actions align="end"><button matButton mat-dialog-close>Cancel</button></mat-dialog-actions>
  `,
})
export class ScreenPicker {
  /**
   * Has to be passed in when the dialog opens, as nothing here fetches or refreshes it. The
   * buttons keep its order and are tracked by id, so ids must differ. An empty list leaves only
   * the title and Cancel.
   */
  readonly sources = inject<readonly CaptureSource[]>(MAT_DIALOG_DATA);
}
