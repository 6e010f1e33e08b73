import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { firstValueFrom } from "rxjs";
import { eventKindOf } from "../../../protocol/event-kinds.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { View } from "../../room/client/view.ts";
import type { EventDialogData, EventDialogResult } from "./event-dialog-data.ts";

/** Opens the dialog that makes and changes events. Its code is fetched the first time. */
@Service()
export class EventDialogs {
  readonly #dialog = inject(MatDialog);
  readonly #view = inject(View);

  /** The kind in force is the room client's `typeOfEventDialog`: set it before. */
  async openCreateEventDialog(data: EventDialogData | null = null) {
    const { CreateEventDialogComponent } = await import("./create-event-dialog.ts");
    const dialog = openOnce<EventDialogData | null, EventDialogResult>(this.#dialog, CreateEventDialogComponent, {
      id: "event-form",
      width: "72rem",
      height: "auto",
      disableClose: true,
      closeOnNavigation: false,
      backdropClass: this.#dialog.openDialogs.length ? "cdk-overlay-transparent-backdrop" : "cdk-overlay-dark-backdrop",
      data,
    });
    return firstValueFrom(dialog.afterClosed());
  }

  /** Changes a stored event in place. */
  edit(event: EventRecord) {
    return this.#openStored(event);
  }

  /** Makes a new event from a stored one. */
  reschedule(event: EventRecord) {
    return this.#openStored(event, "reSchedule");
  }

  async #openStored(event: EventRecord, type?: "reSchedule") {
    if (!event.eventId) throw new Error("Only a stored event can be opened");
    this.#view.typeOfEventDialog = eventKindOf(event);
    return this.openCreateEventDialog({ eventid: event.eventId, type });
  }
}
