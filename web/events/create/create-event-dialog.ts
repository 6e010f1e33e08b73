/*
 * Runs the dialog in which an event is filled in and stored. The services that hold the draft and
 * the sections of the form are provided on the component, so a dialog gets its own set and shares
 * it with its child components. The constructor takes one of two paths: a stored event is loaded
 * and spread over the sections, or a new one gets proposed values. Submitting then either moves a
 * webinar one step on or hands over to the submission service, and afterwards brings the first
 * error into view.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Injector,
  ViewChild,
} from "@angular/core";
import { ReactiveFormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatCheckbox } from "@angular/material/checkbox";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { EventKind } from "../../../protocol/enumerations.ts";
import { AppState } from "../../core/app-state.ts";
import { fieldFocus } from "../../core/look/field-focus.ts";
import { Named } from "../../core/look/named.ts";
import { AccessFields } from "./access-fields.ts";
import { BannerChoice } from "./banner-choice.ts";
import { BannerField } from "./banner-field.ts";
import { DateFields } from "./date-fields.ts";
import { errorWhile } from "./error-while.ts";
import { EventAccess } from "./event-access.ts";
import { EventBanner } from "./event-banner.ts";
import { EventDates } from "./event-dates.ts";
import { EventDetails } from "./event-details.ts";
import { EventDraft } from "./event-draft.ts";
import { EventForm } from "./event-form.ts";
import { EventFrame } from "./event-frame.ts";
import { EventInvitations } from "./event-invitations.ts";
import { EventSubmission } from "./event-submission.ts";
import { wordsOf } from "./event-kinds.ts";
import { InvitationFields } from "./invitation-fields.ts";
import { RoomFields } from "./room-fields.ts";
import { WatchPartyFields } from "./watch-party-fields.ts";
import { WebinarPeople } from "./webinar/webinar-people.ts";
import { WebinarStepper } from "./webinar/webinar-stepper.ts";
import { WebinarSteps } from "./webinar/webinar-steps.ts";

/** Makes an event of one kind, or changes or copies a stored one. */
@Component({
  selector: "create-event-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AccessFields,
    BannerField,
    DateFields,
    EventFrame,
    InvitationFields,
    MatButton,
    MatCheckbox,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    Named,
    ReactiveFormsModule,
    RoomFields,
    WatchPartyFields,
    WebinarStepper,
  ],
  providers: [
    EventDraft,
    EventForm,
    EventDetails,
    EventDates,
    EventAccess,
    EventInvitations,
    EventBanner,
    { provide: BannerChoice, useExisting: EventBanner },
    EventSubmission,
    WebinarPeople,
    WebinarSteps,
  ],
  templateUrl: "./create-event-dialog.html",
  styleUrls: ["./form-columns.css", "./create-event-dialog.css"],
})
export class CreateEventDialogComponent {
  readonly draft = inject(EventDraft);
  readonly form = inject(EventForm);
  readonly details = inject(EventDetails);
  readonly #submission = inject(EventSubmission);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * Kept because submit() calls afterNextRender after an await, where no injection context is left
   * to find the injector by itself.
   */
  readonly #injector = inject(Injector);
  readonly #focusField = fieldFocus();
  readonly #dates = inject(EventDates);
  readonly #access = inject(EventAccess);
  readonly #invitations = inject(EventInvitations);
  readonly #webinarPeople = inject(WebinarPeople);
  readonly steps = inject(WebinarSteps);
  readonly #banner = inject(EventBanner);

  /**
   * Templates see only members of the component, so the imported enumeration is made one.
   */
  readonly EventKind = EventKind;
  /**
   * Passed as a function, so that the error is read when the state is asked for and not once at
   * construction.
   */
  readonly nameErrors = errorWhile(() => !!this.details.eventNameError);

  /**
   * Static, so it is resolved before the first change detection; the frame must therefore not
   * stand inside a conditional block of the template. It is still unset in the constructor.
   */
  @ViewChild(EventFrame, { static: true }) eventFrame!: EventFrame;

  constructor() {
    const { data, kind } = this.draft;
    // Compared with undefined, so an id of 0 also counts as stored. A constructor cannot wait, so
    // the dialog can render before the event has arrived.
    if (data.eventid !== undefined) void this.editEventOpen(data.eventid);
    else {
      // This inject() works because the constructor is an injection context; it could not be moved
      // behind an await.
      const user = inject(AppState).CurrentUser;
      // The two parts are joined with nothing between them, and a missing user leaves the default
      // name alone. Setting the value from code keeps the control pristine, which isNameProposed
      // relies on.
      this.form.controls.eventname.setValue(`${user?.firstName ?? ""}${wordsOf(kind).defaultName}`);
      this.form.controls.broadcasterEmailId.setValue(user?.email ?? "");
      void this.#access.loadGeneratedEventDetails();
    }
  }

  /** Going back by the browser leaves like the frame's own button. */
  wayBack() {
    return this.eventFrame.backToMainDia();
  }

  /** Whether a webinar still has steps before it can be stored. */
  get hasStepBefore() {
    // For kinds other than webinars this is false at once, so submit() goes straight to storing.
    return this.isKind(EventKind.Webinar) && !this.steps.createWebinarButtonShows;
  }
  get nameLabel() {
    return wordsOf(this.draft.kind).nameLabel;
  }
  /** Whether the name is still the proposed one, which typing replaces. */
  get isNameProposed() {
    // Pristine ends with the first change made by the user, not with setValue().
    return this.draft.mode === "new" && this.form.controls.eventname.pristine;
  }

  isKind = (...kinds: EventKind[]) => kinds.includes(this.draft.kind);

  async editEventOpen(eventId: number) {
    // Started before the draft is loaded, and nothing here waits for it.
    this.#banner.loadStored(eventId);
    await this.draft.load(eventId, async (event) => {
      for (const section of [this.details, this.#dates, this.#invitations, this.#webinarPeople, this.steps])
        section.fill(event);
      // Awaited, unlike the sections above, so the line below runs only once the access part is
      // filled.
      await this.#access.fill(event);
      // Must stay last: it records the fields as they are after filling, and taken earlier it
      // would miss what the sections put in.
      this.draft.shown = this.#submission.fields();
    });
    this.#focusField("[cdkFocusInitial]");
  }

  async submit() {
    // The choice is made once, before either call, so a step that reveals the create button does
    // not also store the webinar.
    await (this.hasStepBefore ? this.steps.webinarPanelStepperMove("continue") : this.#submission.submit());
    if (!this.#element.isConnected) return; // created and closed already
    // Finds the first match in document order, which is the topmost message in the markup; without
    // one nothing scrolls.
    const showFirstError = () =>
      this.#element.querySelector("mat-error, [role=alert]")?.scrollIntoView({ block: "center" });
    // Messages caused by this attempt enter the page only with the next render, so searching right
    // away could miss them.
    afterNextRender({ read: showFirstError }, { injector: this.#injector });
  }
}
