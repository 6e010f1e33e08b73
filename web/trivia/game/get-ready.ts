import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { getReadyOf } from "../countdown.ts";
import { TriviaClock } from "../trivia-clock.ts";
import { TriviaService } from "../trivia-service.ts";

/** The ten seconds before the first question. */
@Component({
  selector: "get-ready",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  template: `
    @let ready = progress;
    <h2>Get ready!</h2>
    <div class="progress" role="timer">
      <mat-icon>schedule</mat-icon>
      <b>{{ ready.width }}</b>
      <span class="track"><i [style.width]="ready.width"></i></span>
    </div>
    <p role="status">{{ ready.caption }}</p>
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--vimo-space-5);
      margin: auto 0;
    }
    h2 {
      font: var(--mat-sys-display-small);
      text-align: center;
    }
    .progress {
      --vimo-icon: 24px;
      display: flex;
      align-items: center;
      gap: var(--vimo-space-3);
    }
    b {
      min-width: 3rem;
      font: var(--mat-sys-title-medium);
      font-variant-numeric: tabular-nums;
    }
    .track {
      flex: 1;
      height: 14px;
      overflow: hidden;
      border-radius: 7px;
      background: var(--mat-sys-surface-container-high);
    }
    i {
      display: block;
      height: 100%;
      border-radius: 7px;
      background: var(--vimo-answer-chosen);
      transition: width 1s linear;
    }
    p {
      font: var(--mat-sys-title-medium);
      text-align: center;
    }
  `,
})
export class GetReady {
  readonly #trivia = inject(TriviaService);
  readonly #clock = inject(TriviaClock);

  get progress() {
    return getReadyOf(this.#trivia.startedAt, this.#clock.now);
  }
}
