/*
 * Opens the poll's board on a click or by Enter or Space, and tells a click from the end of a drag
 * by how far the pointer has moved since it was pressed.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIcon } from "@angular/material/icon";
import { PollService } from "../../polls/poll-service.ts";

/** Pixels of movement up to which a press isn't a drag. */
const dragDistance = 6;

/** The sign that a poll is running while its board is closed. */
@Component({
  selector: "poll-bubble",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatIcon],
  host: {
    role: "button",
    "aria-label": "Open poll",
    "(pointerdown)": "hold($event)",
    "(click)": "openPoll($event)",
    "(keydown.enter)": "polls.pollValueselected = true",
    "(keydown.space)": "polls.pollValueselected = true; $event.preventDefault()",
  },
  template: `<mat-icon class="fill">bar_chart</mat-icon>{{ polls.pollSelectedAnswerValue ? "Poll" : "Vote now" }}`,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--vimo-space-2);
      height: 48px;
      padding: 0 var(--vimo-space-5);
      border-radius: var(--mat-sys-corner-full);
      background: var(--mat-sys-primary);
      color: var(--mat-sys-on-primary);
      box-shadow: var(--mat-sys-level3);
      font: var(--mat-sys-label-large);
      white-space: nowrap;
      user-select: none;
    }
  `,
})
export class PollBubble {
  readonly polls = inject(PollService);
  #from = { x: 0, y: 0 };

  /**
   * Runs at each press, so openPoll measures from the latest one.
   */
  hold({ clientX: x, clientY: y }: PointerEvent) {
    this.#from = { x, y };
  }

  openPoll({ clientX, clientY }: MouseEvent) {
    // Measured in a straight line: 3 pixels across and 4 down make 5 and open the board, while 6
    // across are already a drag. The keys set the flag directly, as they have no position.
    if (Math.hypot(clientX - this.#from.x, clientY - this.#from.y) < dragDistance) this.polls.pollValueselected = true;
  }
}
