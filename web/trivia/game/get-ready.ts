/*
 * Shows the wait before a game's first question as a heading, a filling strip and a caption. The
 * template reads the countdown once per check into a local variable, so the strip and the caption
 * agree on the same moment.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { RoomClient } from "../../room/room-client.ts";
import { getReadyOf } from "../countdown.ts";
import { TriviaClock } from "../trivia-clock.ts";
import { TriviaGame } from "../trivia-game.ts";
import { TimeStrip } from "./time-strip.ts";

/** The ten seconds before the first question. */
@Component({
  selector: "get-ready",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [TimeStrip],
  template: `
    @let ready = progress;
    <h2>Get ready</h2>
    <time-strip [countdown]="ready" />
    <p role="status">{{ ready.caption }}</p>
  `,
  styles: `
    :host {
      --vimo-strip: var(--vimo-answer-chosen);
      display: grid;
      gap: var(--vimo-space-5);
      margin: auto 0;
    }
    h2 {
      font: var(--mat-sys-display-small);
      text-align: center;
    }
    p {
      font: var(--mat-sys-title-medium);
      text-align: center;
    }
  `,
})
export class GetReady {
  readonly #trivia = inject(TriviaGame);
  readonly #clock = inject(TriviaClock);
  readonly #room = inject(RoomClient);

  /**
   * Computed afresh on each read from the game's start, the clock and the campus flag, so there is
   * no timer here to start or clear.
   */
  get progress() {
    return getReadyOf(this.#trivia.startedAt, this.#clock.now, this.#room.TS_isCampusTriviaMode);
  }
}
