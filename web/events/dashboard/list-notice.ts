/*
 * Draws either placeholder cards or an error with a button, by the state its parent passes in. It
 * loads nothing itself: the button only emits retry, and the notice changes when the parent sets
 * another state.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import type { ListState } from "./day-events.ts";

/** Stands in place of a list: grey cards while it loads, or a button to try again. */
@Component({
  selector: "list-notice",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  template: `
    @if (state === "loading") {
      <div class="waiting" role="status" aria-label="Loading events…">
        @for (place of places; track place) {
          <span class="card"></span>
        }
      </div>
    } @else {
      <div class="empty" role="alert">
        <span class="art"><mat-icon>cloud_off</mat-icon></span>
        <b>{{ what }} could not be loaded</b>
        <span class="muted">Check your connection</span>
        <button matButton="tonal" class="vimo-small" (click)="retry.emit()">Try again</button>
      </div>
    }
  `,
  styles: `
    .waiting {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(230px, 1fr));
      gap: 14px;
      animation: appear var(--vimo-base) 200ms backwards; /* nothing flickers when the list comes at once */
    }
    .waiting span {
      height: 120px;
      background: var(--mat-sys-surface-container-high);
      box-shadow: none;
    }
    @keyframes appear {
      from {
        opacity: 0;
      }
    }
    .empty button {
      margin-top: var(--vimo-space-2);
    }
  `,
})
export class ListNotice {
  /**
   * Just "loading" shows the cards. Any other value shows the error, so the parent should remove
   * the notice once its list is there.
   */
  @Input({ required: true }) state!: ListState;
  @Input() what = "Your events";
  /**
   * Lets the parent draw as many cards as it expects. A count of 4 gives 0, 1, 2, 3, distinct
   * numbers because the template tracks the cards by them.
   */
  @Input() set count(count: number) {
    this.places = Array.from({ length: count }, (_, index) => index);
  }
  @Output() readonly retry = new EventEmitter<void>();
  /**
   * Three cards when no count is set.
   */
  places = [0, 1, 2];
}
