/*
 * Runs the form for a tournament, from opening it empty or with a stored event to saving it. The
 * providers give each dialog its own draft, form and field services, which the field components
 * inside it share. The constructor either loads the stored event or prepares a new one. Saving
 * checks all fields first, then creates or updates by the draft's mode; creating switches that
 * mode, so the next save of the same open dialog is an update.
 */
import { ChangeDetectionStrategy, Component, inject, ViewChild } from "@angular/core";
import { FormControl, ReactiveFormsModule, Validators } from "@angular/forms";
import { MatDialogRef } from "@angular/material/dialog";
import { MatFormFieldModule } from "@angular/material/form-field";
import { MatInput } from "@angular/material/input";
import type { EventRecord } from "../../../../protocol/event-record.ts";
import { mostPlayers, mostTeams } from "../../../../protocol/rest/tournament-calls.ts";
import { AppState } from "../../../core/app-state.ts";
import { textIsSaved } from "../../../core/dialogs/open-dialog.ts";
import { fieldFocus } from "../../../core/look/field-focus.ts";
import { EventRemote } from "../../../core/rest/event-remote.ts";
import { reasonOf } from "../../../core/rest/remote.ts";
import { ToastKind, ToastService } from "../../../core/toasts/toast-service.ts";
import { AccessFields } from "../access-fields.ts";
import { DateFields } from "../date-fields.ts";
import { errorWhile } from "../error-while.ts";
import { EventAccess } from "../event-access.ts";
import { EventDates } from "../event-dates.ts";
import { EventDetails } from "../event-details.ts";
import type { EventDialogResult } from "../event-dialog-data.ts";
import { EventDraft } from "../event-draft.ts";
import { EventForm } from "../event-form.ts";
import { EventFrame } from "../event-frame.ts";
import type { EventTimes } from "../event-times.ts";
import { wordsOf } from "../event-kinds.ts";
import { RoomFields } from "../room-fields.ts";
import { TournamentTeams } from "./tournament-teams.ts";

/**
 * The pattern is needed beside the range: 2.5 lies between 1 and the limit, but only whole digits
 * pass.
 */
const numberUpTo = (value: number, most: number) =>
  new FormControl(value, {
    nonNullable: true,
    validators: [Validators.required, Validators.min(1), Validators.max(most), Validators.pattern(/^\d+$/)],
  });

/** Makes a tournament and, once it is stored, shows the teams that have signed up for it. */
@Component({
  selector: "tournament-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    AccessFields,
    DateFields,
    EventFrame,
    MatFormFieldModule,
    MatInput,
    ReactiveFormsModule,
    RoomFields,
    TournamentTeams,
  ],
  providers: [EventDraft, EventForm, EventDetails, EventDates, EventAccess],
  templateUrl: "./tournament-dialog.html",
  styleUrls: ["../form-columns.css", "./tournament-dialog.css"],
})
export class TournamentDialogComponent {
  readonly draft = inject(EventDraft);
  readonly form = inject(EventForm);
  readonly details = inject(EventDetails);
  readonly #dates = inject(EventDates);
  readonly #access = inject(EventAccess);
  readonly #ref = inject<MatDialogRef<unknown, EventDialogResult>>(MatDialogRef);
  readonly #eventRemote = inject(EventRemote);
  readonly #toast = inject(ToastService);
  readonly #focusField = fieldFocus();

  readonly nameErrors = errorWhile(() => !!this.details.eventNameError);
  /**
   * The order matters, as other methods take this list apart by position: teams first, players
   * second.
   */
  readonly limits = [
    { label: "Maximum Teams", most: mostTeams, control: numberUpTo(10, mostTeams) },
    { label: "Maximum Players per Team", most: mostPlayers, control: numberUpTo(2, mostPlayers) },
  ] as const;

  /**
   * Static, so it is there before the first change detection. The frame must therefore stay
   * outside conditional blocks in the template.
   */
  @ViewChild(EventFrame, { static: true }) eventFrame!: EventFrame;

  /**
   * Only an absent id means a new tournament. `inject` works here because the constructor is an
   * injection context; it would fail after an await.
   */
  constructor() {
    const { data } = this.draft;
    if (data.eventid !== undefined) void this.editEventOpen(data.eventid);
    else {
      const firstName = inject(AppState).CurrentUser?.firstName ?? "";
      this.form.controls.eventname.setValue(`${firstName}${wordsOf(this.draft.kind).defaultName}`);
      void this.#access.loadGeneratedEventDetails();
    }
  }

  /** Going back by the browser leaves like the frame's own button. */
  wayBack() {
    return this.eventFrame.backToMainDia();
  }

  /**
   * Fills every part from the stored event, and moves the focus only once loading is over.
   */
  async editEventOpen(eventId: number) {
    await this.draft.load(eventId, async (event) => {
      this.details.fill(event);
      this.#dates.fill(event);
      const [teams, players] = this.limits;
      teams.control.setValue(Number(event.maxnumofteams ?? 10));
      // A stored event without this number gets the highest allowed count, whereas a new
      // tournament starts with 2.
      players.control.setValue(Number(event.maxnumofplayersperteam ?? mostPlayers));
      await this.#access.fill(event);
      // Must follow all the fills, because `#fields` reads the controls as they are now. `#update`
      // later asks the draft for the changes in a fresh reading.
      this.draft.shown = this.#fields();
    });
    this.#focusField("[cdkFocusInitial]");
  }

  /**
   * The draft's `loader` is also the lock: it is set before the first await, so a second press
   * during a save does nothing. Failures end in a toast and leave the dialog open with its text.
   */
  async submit() {
    if (this.draft.loader) return;
    this.draft.loader = true;
    try {
      await this.#checkAndSave();
    } catch (error) {
      this.#toast.toast(reasonOf(error, "The tournament could not be saved. Try again."), ToastKind.Danger, 5000);
    } finally {
      this.draft.loader = false;
    }
  }

  /**
   * Returns without saving when something is wrong, and throws only if a call fails.
   */
  async #checkAndSave() {
    this.details.removeEventNameError();
    // Untouched fields don't show their errors, so a wrong limit would otherwise block the save
    // without a sign.
    for (const { control } of this.limits) control.markAsTouched();
    const areFieldsRight = !this.details.eventNameError && this.limits.every(({ control }) => control.valid);
    // The id is looked up even if another field is already known to be wrong, as the await stands
    // first in the condition.
    if (!(await this.#access.isIdFree()) || !areFieldsRight) return;
    const times = this.#dates.checkedTimes();
    if (!times) return;
    await (this.draft.mode === "edit" ? this.#update(times) : this.#create(times));
  }

  /** All fields except the times. */
  #fields(): EventRecord {
    const [teams, players] = this.limits;
    const { eventname, layout } = this.form.getRawValue();
    return {
      ...this.#access.fields(),
      eventName: eventname?.trim() ?? "",
      layout,
      maxnumofteams: teams.control.value,
      maxnumofplayersperteam: players.control.value,
      eventType: { eventTypeId: 1 },
      lockLobby: true,
      isTournamentMode: true,
    };
  }

  async #update(times: EventTimes) {
    const eventId = this.draft.myEditEventData?.eventId ?? 0;
    // The times are added whether they changed or not, and the id comes last so that nothing
    // before it can replace it.
    const changes = { ...this.draft.changesIn(this.#fields()), ...this.#dates.fields(times), eventId };
    await this.#eventRemote.updateMyEventById(changes);
    this.#toast.toast("Tournament updated", ToastKind.Success, 3000);
    // This result is what the caller of `openTournamentDialog` receives.
    this.#ref.close("close");
    this.#eventRemote.dialogClosed();
  }

  /** Stores a new tournament. The dialog stays open with the link by which teams sign up. */
  async #create(times: EventTimes) {
    // Read once before the call, so that what is sent and what is later kept as shown are the same
    // values, even if someone types meanwhile.
    const fields = this.#fields();
    const event = await this.draft.making.store({ ...fields, ...this.#dates.fields(times) });
    // Set only after the store succeeded. If it throws, the mode stays as it was and another press
    // tries to create again.
    this.draft.mode = "edit";
    this.draft.shown = fields;
    this.draft.myEditEventData = event;
    await this.#access.fill(event); // the link has a new passcode
    // Comes after the fill, so the form counts as unchanged with the new values in it.
    this.form.markAsPristine();
    textIsSaved(this.#ref);
    this.#toast.toast("Tournament created. Invite teams with the RSVP Form Link", ToastKind.Success, 5000);
    this.#eventRemote.dialogClosed();
  }
}
