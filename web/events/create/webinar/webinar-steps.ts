import { inject, Injectable } from "@angular/core";
import { EventKind } from "../../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../../protocol/event-record.ts";
import { EventAccess } from "../event-access.ts";
import { EventDates } from "../event-dates.ts";
import { EventDetails } from "../event-details.ts";
import { EventDraft } from "../event-draft.ts";
import { type EventTimes, minute } from "../event-times.ts";
import { type Direction, type Step, stepBeside } from "./step-moves.ts";
import { WebinarPeople } from "./webinar-people.ts";

export const durations = [5, 10, 15, 20, 25];

/** The steps in which a webinar is made. Each keeps what was typed; the first is only left when it could be stored. */
@Injectable()
export class WebinarSteps {
  readonly #draft = inject(EventDraft);
  readonly #details = inject(EventDetails);
  readonly #dates = inject(EventDates);
  readonly #access = inject(EventAccess);
  readonly #people = inject(WebinarPeople);

  webinarPanel: Step = "Details";
  /** The webinar's times, for the last step. */
  times: EventTimes | null = null;
  #freeWebinarDurationMins = 25;

  constructor() {
    if (this.#draft.kind === EventKind.Webinar) this.#dates.lastFor(this.#freeWebinarDurationMins);
  }

  get createWebinarButtonShows() {
    return this.webinarPanel === "Review";
  }

  get freeWebinarDurationMins() {
    return this.#freeWebinarDurationMins;
  }

  set freeWebinarDurationMins(minutes) {
    this.#freeWebinarDurationMins = minutes;
    this.#dates.lastFor(minutes);
  }

  /** Goes one step on or back, for the buttons below. */
  async webinarPanelStepperMove(direction: Direction) {
    const next = stepBeside(this.webinarPanel, direction);
    if (!next) return;
    const isInviting = this.webinarPanel === "Participants" && direction === "continue";
    if (isInviting && !this.#people.isSettled()) return;
    await this.webinarPanelStepperShows(direction, next);
  }

  /** Goes to a step by its marker, if it is beside the current one. */
  async webinarPanelStepperShows(direction: Direction, step: Step) {
    if (stepBeside(this.webinarPanel, direction) !== step) return;
    if (this.webinarPanel === "Details" && !(await this.#isDetailsForm())) return;
    this.webinarPanel = step;
  }

  /** Gives a webinar that is held again the length of a new one. */
  fill({ startTime, endTime }: EventRecord) {
    if (this.#draft.kind !== EventKind.Webinar || this.#draft.mode === "reschedule" || !startTime || !endTime) return;
    this.#freeWebinarDurationMins = Math.floor((endTime - startTime) / minute);
  }

  async #isDetailsForm() {
    if (!this.#details.areComplete()) return false;
    if (!(await this.#access.isIdFree())) return false;
    this.times = this.#dates.checkedTimes();
    return this.times !== null;
  }
}
