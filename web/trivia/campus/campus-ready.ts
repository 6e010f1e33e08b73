/*
 * Tells the host what they are about to start: how many questions there are, how long they take
 * together and which rules hold. The shared `CampusGame` decides between two views, a notice while
 * the questions are being prepared and the summary afterwards. The way back is offered in both,
 * and the parent acts on it through `back`.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, inject, Output } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { formatClockLabel } from "../../core/dates/clock-labels.ts";
import { CampusGame } from "./campus-game.ts";

/**
 * In milliseconds, like the questions' times.
 */
const hour = 60 * 60_000;

/** The last screen before everybody plays alone. */
@Component({
  selector: "campus-ready",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  template: `
    <button matButton class="back" (click)="back.emit()"><mat-icon>arrow_back</mat-icon>Back to Main menu</button>
    @if (campus.TS_preparingCampusTriviaQuestion) {
      <p class="muted" role="status">Preparing your questions…</p>
    } @else {
      <h2>Your Questions are ready. You can Start the Trivia</h2>
      <ul>
        <li>
          <mat-icon>contact_support</mat-icon
          >{{
            campus.preparedTimes.length === 1 ? "1 question" : campus.preparedTimes.length + " questions, all at once"
          }}
        </li>
        <li><mat-icon>schedule</mat-icon>{{ totalTime }} for all of them</li>
        <li><mat-icon>person</mat-icon>Everybody answers alone and at their own pace.</li>
        <li><mat-icon>tab</mat-icon>Leaving this tab four times ends your test.</li>
      </ul>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--vimo-space-5);
    }
    .back {
      justify-self: start;
    }
    h2 {
      font: var(--mat-sys-headline-small);
      text-wrap: balance;
    }
    ul {
      display: grid;
      gap: var(--vimo-space-4);
      padding: var(--vimo-space-5);
      border-radius: var(--mat-sys-corner-medium);
      background: var(--mat-sys-surface-container);
    }
    li {
      display: flex;
      gap: var(--vimo-space-3);
    }
  `,
})
export class CampusReady {
  readonly campus = inject(CampusGame);
  @Output() readonly back = new EventEmitter<void>();

  /**
   * Adds up the questions' times, as they are answered in one go. Three questions of 20 minutes
   * make 3,600,000, which is no longer below an hour and so reads "hours"; two of them read
   * "minutes". The sum starts at 0, so an empty list is no error.
   */
  get totalTime() {
    const time = this.campus.preparedTimes.reduce((sum, time) => sum + time, 0);
    return `${formatClockLabel(time)} ${time < hour ? "minutes" : "hours"}`;
  }
}
