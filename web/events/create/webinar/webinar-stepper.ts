/*
 * Shows the state of a webinar in the making and passes the host's moves on. The step, the texts
 * and the lists live in injected services, and this class holds no copy of them, so its getters
 * work out their lines anew whenever they are read. A press on a marker goes through show to
 * WebinarSteps, which decides whether the step changes. The times for the summary come from there
 * as well, once the first step has been checked.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { ReactiveFormsModule } from "@angular/forms";
import { MatIconButton } from "@angular/material/button";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatOption, MatSelect } from "@angular/material/select";
import { datePattern, formatInstant, timePattern } from "../../../core/dates/format.ts";
import { AccessFields } from "../access-fields.ts";
import { BannerField } from "../banner-field.ts";
import { DateFields } from "../date-fields.ts";
import { errorWhile } from "../error-while.ts";
import { EventAccess } from "../event-access.ts";
import { EventBanner } from "../event-banner.ts";
import { EventDates } from "../event-dates.ts";
import { EventDetails } from "../event-details.ts";
import { EventDraft } from "../event-draft.ts";
import { EventForm } from "../event-form.ts";
import { EventMedia } from "../event-media.ts";
import { InvitationNotes } from "../invitation-notes.ts";
import { PeopleStep } from "./people-step.ts";
import { type Step, steps } from "./step-moves.ts";
import { WebinarPeople } from "./webinar-people.ts";
import { durations, WebinarSteps } from "./webinar-steps.ts";

/** The four steps of a free webinar. */
@Component({
  selector: "webinar-stepper",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AccessFields,
    BannerField,
    DateFields,
    EventMedia,
    InvitationNotes,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    MatOption,
    MatSelect,
    PeopleStep,
    ReactiveFormsModule,
  ],
  templateUrl: "./webinar-stepper.html",
  styleUrl: "./webinar-stepper.css",
})
export class WebinarStepper {
  readonly moves = inject(WebinarSteps);
  readonly form = inject(EventForm);
  readonly details = inject(EventDetails);
  readonly access = inject(EventAccess);
  readonly banner = inject(EventBanner);
  readonly draft = inject(EventDraft);
  readonly #dates = inject(EventDates);
  readonly people = inject(WebinarPeople);

  readonly steps = steps;
  readonly durations = durations;
  /**
   * Given as a function, so that the error can be read when it is asked for, not just once when
   * the component is made.
   */
  readonly nameErrors = errorWhile(() => !!this.details.eventNameError);

  /**
   * Counts the current step as reached: at Tickets, Details and Tickets are, Participants and
   * Review aren't.
   */
  isReached(step: Step) {
    return steps.indexOf(step) <= steps.indexOf(this.moves.webinarPanel);
  }

  /**
   * Only a step beside the current one gets through. From Tickets, Details gives back and
   * Participants gives continue. Review gives continue too, but the step after Tickets is
   * Participants, so nothing happens.
   */
  show(step: Step) {
    return this.moves.webinarPanelStepperShows(this.isReached(step) ? "back" : "continue", step);
  }

  get presenters() {
    return `On the stage: ${["you", ...this.people.presenterList].join(", ")}`;
  }
  get guests() {
    const { length } = this.people.participantList;
    return length
      ? `${String(length)} ${length === 1 ? "person" : "people"} invited by email`
      : "Nobody invited by email";
  }
  get audience() {
    const { enablePublicChat, enableQuestionandAnswer } = this.people;
    return `Chat ${enablePublicChat ? "on" : "off"}, questions and answers ${enableQuestionandAnswer ? "on" : "off"}`;
  }

  /** When the webinar takes place. One over midnight has the day of its start. */
  get when() {
    const { times } = this.moves;
    const { userPreference: preference } = this.#dates;
    const show = (instant: number, pattern: string) => formatInstant(instant, pattern, preference.timeZone);
    // No times are known until the first step was checked. With empty texts, day and hours can be
    // read without a test for null.
    if (!times) return { day: "", hours: "" };
    const hours = [times.startTime, times.endTime].map((instant) => show(instant, timePattern(preference)));
    return { day: show(times.startTime, datePattern(preference)), hours: hours.join(" – ") };
  }
}
