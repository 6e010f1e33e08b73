/*
 * Draws one toast inside a Material snack bar: an icon for its kind, its text as simple markup,
 * and a close button if it stays long. The data come by injection from whoever opens the snack
 * bar. The text is a button only if there is an `onClick`, and both buttons dismiss the toast
 * through `close`.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { MAT_SNACK_BAR_DATA, MatSnackBarRef } from "@angular/material/snack-bar";
import { simpleMarkup } from "./markup.ts";

export interface ToastData {
  text: string;
  kind: "Success" | "Primary" | "Info" | "secondary" | "Warning" | "Danger";
  onClick: (() => void) | undefined;
  isLong: boolean;
}

/**
 * `satisfies` makes the compiler refuse a kind that has no icon here.
 */
const icons = {
  Success: "check_circle",
  Primary: "info",
  Info: "info",
  secondary: "info",
  Warning: "warning",
  Danger: "error",
} satisfies Record<ToastData["kind"], string>;

@Component({
  selector: "toast-notice",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon, MatIconButton],
  styles: `
    mat-icon {
      flex: none;
    }
    .text {
      overflow-wrap: anywhere;
      max-height: 30vh;
      text-wrap: pretty;
      overflow: auto;
    }
    button.text {
      all: unset;
      /* Its first lines: the rest is where it leads. */
      display: -webkit-box;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 3;
      overflow: hidden;
      cursor: pointer;
    }
    button.text:focus-visible {
      outline: 2px solid currentColor;
    }
  `,
  template: `
    <div class="toast">
      <mat-icon [class.ok]="data.kind === 'Success'" [class.bad]="data.kind === 'Danger'">{{ icon }}</mat-icon>
      @if (data.onClick) {
        <button class="text" (click)="open()" [innerHTML]="markup"></button>
      } @else {
        <span class="text" [innerHTML]="markup"></span>
      }
      @if (data.isLong) {
        <button matIconButton class="vimo-small" aria-label="Close" (click)="close()">
          <mat-icon>close</mat-icon>
        </button>
      }
    </div>
  `,
})
export class ToastNotice {
  /**
   * Has to stay above `icon` and `markup`, as fields are set in order and both read it.
   */
  readonly data: ToastData = inject(MAT_SNACK_BAR_DATA);
  readonly #snackBar = inject(MatSnackBarRef);
  readonly icon = icons[this.data.kind];
  /**
   * Goes into `innerHTML`, so it must come from `simpleMarkup`, which turns other tags into text.
   */
  readonly markup = simpleMarkup(this.data.text);

  /**
   * Dismisses first, so the toast is already going when the callback runs, even if that throws.
   */
  open() {
    this.close();
    this.data.onClick?.();
  }
  close() {
    this.#snackBar.dismiss();
  }
}
