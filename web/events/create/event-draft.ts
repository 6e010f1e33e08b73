import { inject, Injectable } from "@angular/core";
import { MAT_DIALOG_DATA } from "@angular/material/dialog";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { changedFields } from "../../core/changed-fields.ts";
import { EventMaking } from "../../core/rest/event-making.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import type { EventDialogData } from "./event-dialog-data.ts";
import type { DialogMode } from "./event-kinds.ts";

/** The event that an open dialog makes or changes. */
@Injectable()
export class EventDraft {
  readonly #eventRemote = inject(EventRemote);
  readonly data = inject<EventDialogData>(MAT_DIALOG_DATA);
  readonly kind = this.data.kind;

  mode: DialogMode = this.data.eventid === undefined ? "new" : this.data.type === "reSchedule" ? "reschedule" : "edit";
  readonly making = new EventMaking(this.#eventRemote, this.mode === "reschedule" ? this.data.eventid : undefined);

  /** Whether the stored event is loading, is there, or couldn't be loaded. */
  state: "loading" | "ready" | "failed" = "ready";
  /** Why it couldn't be loaded: another window may have deleted it. */
  failure = "";
  /** The stored event that is changed or rescheduled, once it has come. */
  myEditEventData: EventRecord | null = null;
  /** The form's fields right after it was loaded, as they are stored. */
  shown: Partial<EventRecord> = {};
  /** Whether the button was pressed, after which missing fields show in red. */
  submitted = false;
  /** Whether it is being saved. */
  loader = false;

  /** The word for it in texts. */
  get what() {
    return this.kind === EventKind.Tournament ? "tournament" : "event";
  }

  /** Fields that the host has changed, null for removed ones. Another window may have changed the others. */
  changesIn(fields: Partial<EventRecord>): Partial<EventRecord> {
    const gone = Object.fromEntries(Object.keys(this.shown).map((name) => [name, null]));
    return changedFields({ ...gone, ...fields }, this.shown);
  }

  /** Loads a stored event, which `fill` shows. */
  async load(eventId: number, fill: (event: EventRecord) => Promise<void>) {
    this.state = "loading";
    try {
      const event = await this.#eventRemote.getMyEventsById(eventId);
      if (!event) throw new Error("The event was deleted");
      this.myEditEventData = event;
      await fill(event);
      this.state = "ready";
    } catch (error) {
      this.#eventRemote.handleException(error);
      this.failure = reasonOf(error, "Check your connection, then open it again.");
      this.state = "failed";
    }
  }
}

/** A part of the dialog, with its part of the record. */
export interface DraftSection {
  /** Shows a stored event. */
  fill(event: EventRecord): void | Promise<void>;
  /** The fields to store. */
  fields(): Partial<EventRecord>;
}
