import { inject, Injectable } from "@angular/core";
import { MAT_DIALOG_DATA } from "@angular/material/dialog";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { View } from "../../room/client/view.ts";
import type { EventDialogData } from "./event-dialog-data.ts";
import type { DialogMode } from "./event-titles.ts";

/** What an open dialog works on. */
@Injectable()
export class EventDraft {
  readonly #view = inject(View);
  readonly data = inject<EventDialogData | null>(MAT_DIALOG_DATA);

  mode: DialogMode = this.data?.eventid === undefined ? "new" : this.data.type === "reSchedule" ? "reschedule" : "edit";

  /** The stored event that is changed or rescheduled, once it has come. */
  myEditEventData: EventRecord | null = null;
  /** Submit was pressed: what is missing now shows in red. */
  submitted = false;
  /** A save is running. */
  loader = false;

  get kind() {
    return this.#view.typeOfEventDialog;
  }
}

/** A part of the dialog with its part of the record. */
export interface DraftSection {
  /** Takes over what a stored event holds. */
  fill(event: EventRecord): void | Promise<void>;
  /** What is stored of it. */
  fields(): Partial<EventRecord>;
}
