import { afterNextRender, ChangeDetectionStrategy, Component, ElementRef, inject, Injector } from "@angular/core";
import { ReactiveFormsModule } from "@angular/forms";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatCheckbox } from "@angular/material/checkbox";
import { MatDialog, MatDialogActions, MatDialogContent, MatDialogRef, MatDialogTitle } from "@angular/material/dialog";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatIcon } from "@angular/material/icon";
import { MatInput } from "@angular/material/input";
import { MatProgressSpinner } from "@angular/material/progress-spinner";
import { EventKind } from "../../../protocol/enumerations.ts";
import { AppState } from "../../core/app-state.ts";
import { desktopBridge } from "../../core/bridge.ts";
import { DeleteConfirmationDialog } from "../../core/dialogs/delete-confirmation-dialog.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";
import { fieldFocus } from "../../core/look/field-focus.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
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
import type { EventDialogResult } from "./event-dialog-data.ts";
import { EventDraft } from "./event-draft.ts";
import { EventForm } from "./event-form.ts";
import { EventInvitations } from "./event-invitations.ts";
import { EventSubmission } from "./event-submission.ts";
import { buttonNameOf, titleOf, wordsOf } from "./event-titles.ts";
import { InvitationFields } from "./invitation-fields.ts";
import { RoomFields } from "./room-fields.ts";
import { WatchPartyFields } from "./watch-party-fields.ts";
import { WebinarPeople } from "./webinar/webinar-people.ts";
import { WebinarStepper } from "./webinar/webinar-stepper.ts";
import { WebinarSteps } from "./webinar/webinar-steps.ts";

/** Makes an event of the kind in force, or changes or reschedules a stored one. */
@Component({
  selector: "create-event-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AccessFields,
    BannerField,
    DateFields,
    InvitationFields,
    MatButton,
    MatCheckbox,
    MatDialogActions,
    MatDialogContent,
    MatDialogTitle,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    MatProgressSpinner,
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
  styleUrl: "./create-event-dialog.css",
  host: { "(window:beforeunload)": "askBeforeReload($event)" },
})
export class CreateEventDialogComponent {
  readonly dialog = inject(MatDialog);
  readonly diaref = inject<MatDialogRef<unknown, EventDialogResult>>(MatDialogRef);
  readonly eventRemote = inject(EventRemote);
  readonly draft = inject(EventDraft);
  readonly form = inject(EventForm);
  readonly details = inject(EventDetails);
  readonly #submission = inject(EventSubmission);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #injector = inject(Injector);
  readonly #focusField = fieldFocus();
  readonly #dates = inject(EventDates);
  readonly #access = inject(EventAccess);
  readonly #invitations = inject(EventInvitations);
  readonly #webinarPeople = inject(WebinarPeople);
  readonly steps = inject(WebinarSteps);
  readonly #banner = inject(EventBanner);

  readonly EventKind = EventKind;
  readonly nameErrors = errorWhile(() => !!this.details.eventNameError);
  /** The stored event is on its way, has come, or could not be fetched. */
  state: "loading" | "ready" | "failed" = "ready";

  constructor() {
    this.diaref.disableClose = true;
    const { data, kind } = this.draft;
    if (data?.eventid !== undefined) void this.editEventOpen(data.eventid);
    else {
      const user = inject(AppState).CurrentUser;
      this.form.controls.eventname.setValue(`${user?.firstName ?? ""}${wordsOf(kind).defaultName}`);
      if (kind === EventKind.Studio) this.form.controls.broadcasterEmailId.setValue(user?.email ?? "");
      void this.#access.loadGeneratedEventDetails();
    }
  }

  get title() {
    return titleOf(this.draft.kind, this.draft.mode);
  }
  get buttonName() {
    if (this.hasStepBefore) return "Continue";
    return buttonNameOf(this.draft.kind, this.draft.mode);
  }
  /** A webinar is stored after its last step. */
  get hasStepBefore() {
    return this.isKind(EventKind.Webinar) && !this.steps.createWebinarButtonShows;
  }
  get nameLabel() {
    return wordsOf(this.draft.kind).nameLabel;
  }
  /** Typing replaces it. */
  get isNameProposed() {
    return this.draft.mode === "new" && this.form.controls.eventname.pristine;
  }

  isKind = (...kinds: EventKind[]) => !!this.draft.kind && kinds.includes(this.draft.kind);

  async editEventOpen(eventId: number) {
    this.state = "loading";
    void this.#banner.loadStored(eventId);
    try {
      const event = await this.eventRemote.getMyEventsById(eventId);
      if (!event) throw new Error("The event is gone");
      this.draft.myEditEventData = event;
      for (const section of [this.details, this.#dates, this.#invitations, this.#webinarPeople, this.steps])
        section.fill(event);
      await this.#access.fill(event);
      this.state = "ready";
      this.#focusField("[cdkFocusInitial]");
    } catch (error) {
      this.eventRemote.handleException(error);
      this.state = "failed";
    }
  }

  async submit() {
    await (this.hasStepBefore ? this.steps.webinarPanelStepperMove("continue") : this.#submission.submit());
    if (!this.#element.isConnected) return; // created, and closed with that
    const showFirstError = () =>
      this.#element.querySelector("mat-error, [role=alert]")?.scrollIntoView({ block: "center" });
    afterNextRender({ read: showFirstError }, { injector: this.#injector });
  }

  /** A browser then asks in words of its own. The desktop app would not, and stay open. */
  askBeforeReload(event: Event) {
    if (this.form.dirty && !desktopBridge()) event.preventDefault();
  }

  async closeDialog() {
    if (await this.#mayLeave("discardChanges")) this.close("close");
  }

  async backToMainDia() {
    if (await this.#mayLeave(this.draft.mode === "new" ? "goBack" : "discardChanges")) this.close("back");
  }

  close(result: EventDialogResult) {
    this.#invitations.emailInvValidation.clearEmailValues();
    this.diaref.close(result);
  }

  async #mayLeave(name: "discardChanges" | "goBack") {
    const asking = { closeOnNavigation: false };
    return !this.form.dirty || saysYes(this.dialog, DeleteConfirmationDialog, { name }, asking);
  }
}
