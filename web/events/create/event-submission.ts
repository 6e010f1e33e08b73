/*
 * Takes the event dialog from a press of its button to a stored event. `submit` locks the draft,
 * then the sections check their own fields, and only if all agree is the record created or
 * updated. The banner goes last, since its upload needs the id of a stored event. An error before
 * the event is stored leaves the dialog open with a message, whereas a failed banner still closes
 * it. The sections share one `EventDraft`, whose kind and mode decide the path.
 */
import { inject, Injectable } from "@angular/core";
import { MatDialogRef } from "@angular/material/dialog";
import { Router } from "@angular/router";
import { EventKind, GroupLayout } from "../../../protocol/enumerations.ts";
import { eventKinds } from "../../../protocol/event-kinds.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { roomAddress } from "../cards/event-links.ts";
import { EventAccess } from "./event-access.ts";
import { EventBanner } from "./event-banner.ts";
import { EventDates } from "./event-dates.ts";
import { EventDetails } from "./event-details.ts";
import type { EventDialogResult } from "./event-dialog-data.ts";
import { EventDraft } from "./event-draft.ts";
import { EventInvitations } from "./event-invitations.ts";
import type { EventTimes } from "./event-times.ts";
import { WebinarPeople } from "./webinar/webinar-people.ts";

/** Checks and stores the event, and closes the dialog. If anything stops that, the form stays as it is. */
@Injectable()
export class EventSubmission {
  readonly #draft = inject(EventDraft);
  readonly #details = inject(EventDetails);
  readonly #dates = inject(EventDates);
  readonly #access = inject(EventAccess);
  readonly #invitations = inject(EventInvitations);
  readonly #webinarPeople = inject(WebinarPeople);
  readonly #banner = inject(EventBanner);
  readonly #dialog = inject<MatDialogRef<unknown, EventDialogResult>>(MatDialogRef);
  readonly #eventRemote = inject(EventRemote);
  readonly #router = inject(Router);
  readonly #toast = inject(ToastService);

  async submit() {
    // `loader` doubles as the lock against a second submit. It also makes `EventFrame` inert and
    // stops its ways out while the event is being saved.
    if (this.#draft.loader) return;
    this.#draft.submitted = true;
    this.#draft.loader = true;
    try {
      await this.#checkAndSave();
    } catch (error) {
      this.#toast.toast(reasonOf(error, "The event could not be saved. Try again."), ToastKind.Danger, 5000);
    } finally {
      // Runs on failed checks and errors as well, so that the host can correct the form and submit
      // again.
      this.#draft.loader = false;
    }
  }

  async #checkAndSave() {
    // The array runs both checks before `every` looks at them. With `&&`, a failure in the first
    // would keep the second from showing its errors.
    const areFieldsRight = [this.#details.areComplete(), this.#invitations.areAddressesWellFormed()].every(Boolean);
    // The id is checked first, even if the fields are already known to be wrong, so that one
    // attempt shows all these problems.
    if (!(await this.#access.isIdFree()) || !areFieldsRight) return;
    const times = this.#dates.checkedTimes();
    if (!times) return;
    // Rescheduling goes to `#create` as well: it stores a new event and leaves the old record
    // alone.
    if (this.#draft.mode === "edit") await this.#update(times);
    else await this.#create(times);
  }

  /** All fields except the times. */
  fields(): EventRecord {
    // Later spreads win over earlier ones. The layout comes first, so a section may replace it,
    // and the flag of the draft's kind comes last, so none can unset it.
    return {
      layout: GroupLayout.Square,
      ...this.#details.fields(),
      ...this.#access.fields(),
      ...this.#invitations.fields(),
      ...this.#webinarPeople.fields(),
      [eventKinds[this.#draft.kind].flag]: true,
    };
  }

  async #create(times: EventTimes) {
    const record = { ...this.fields(), ...this.#dates.fields(times) };
    // The record carries only the banner's file name, or null without a file. The file itself
    // follows in `#finish`.
    const event = await this.#draft.making.store(record, this.#banner.Image1File?.name ?? null);
    await this.#finish("created", () => this.#banner.uploadImage(event.eventId ?? 0));
    // Only a Rapid event leads its host straight into the room; for other kinds the work ends with
    // the closed dialog.
    if (this.#draft.kind !== EventKind.Rapid) return;
    sessionStorage.setItem("lseid", event.eventNumber ?? "");
    const { path, queryParams } = roomAddress(event);
    await this.#router.navigate([path], { queryParams });
  }

  async #update(times: EventTimes) {
    const eventId = this.#draft.data.eventid ?? 0;
    const { editImgFlag, Image1File } = this.#banner;
    // The times are sent even if they haven't changed, and `eventId` comes last so that nothing
    // before it can replace it.
    const changes = { ...this.#changes(), ...this.#dates.fields(times), eventId };
    await this.#eventRemote.updateMyEventById(changes, editImgFlag, Image1File?.name ?? null);
    await this.#finish("updated", () => this.#banner.updateImage(eventId));
  }

  /** The changes. `inviteEmaillist` repeats everybody in the other lists, so these are always saved together. */
  #changes(): Partial<EventRecord> {
    const fields = this.fields();
    const changes = this.#draft.changesIn(fields);
    // If only a Cc address was added, `changesIn` finds `inviteEmaillist` and `ccInviteEmaillist`;
    // the other lists are then added from the full fields. Without a change to `inviteEmaillist`,
    // the changes go out as they are.
    if (changes.inviteEmaillist === undefined) return changes;
    const { toInviteEmaillist, ccInviteEmaillist, bccInviteEmaillist, presenterInviteList } = fields;
    return { ...changes, toInviteEmaillist, ccInviteEmaillist, bccInviteEmaillist, presenterInviteList };
  }

  /** Stores the banner after the event. If that fails, the host doesn't have to store the event again. */
  async #finish(done: "created" | "updated", sendBanner: () => Promise<unknown>) {
    // This has its own `catch` because the one in `submit` would say that the event wasn't saved,
    // though it was. `sendBanner` is a function so that the upload starts only here, inside the
    // `try`.
    try {
      await sendBanner();
      // A new Rapid event gets no message, as its host is taken to the room next.
      if (this.#draft.kind !== EventKind.Rapid || done === "updated")
        this.#toast.toast(`Event ${done}`, ToastKind.Success, 3000);
    } catch (error) {
      this.#eventRemote.handleException(error);
      const text = `Event ${done}, but without its picture. Edit the event to add it again.`;
      this.#toast.toast(text, ToastKind.Warning, 5000);
    }
    this.#dialog.close("close");
    this.#eventRemote.dialogClosed();
  }
}
