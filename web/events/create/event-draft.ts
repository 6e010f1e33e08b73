import { inject, Injectable } from "@angular/core";
import { MAT_DIALOG_DATA } from "@angular/material/dialog";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { changedFields } from "../../core/changed-fields.ts";
import { EventMaking } from "../../core/rest/event-making.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import type { EventDialogData } from "./event-dialog-data.ts";
import type { DialogMode } from "./event-titles.ts";

/** What an open dialog works on. */
@Injectable()
export class EventDraft {
  readonly #eventRemote = inject(EventRemote);
  readonly data = inject<EventDialogData>(MAT_DIALOG_DATA);
  readonly kind = this.data.kind;

  mode: DialogMode = this.data.eventid === undefined ? "new" : this.data.type === "reSchedule" ? "reschedule" : "edit";
  readonly making = new EventMaking(this.#eventRemote, this.mode === "reschedule" ? this.data.eventid : undefined);

  /** The stored event is on its way, has come, or could not be fetched. */
  state: "loading" | "ready" | "failed" = "ready";
  /** Why it could not: another window may have deleted it. */
  failure = "";
  /** The stored event that is changed or rescheduled, once it has come. */
  myEditEventData: EventRecord | null = null;
  /** What the form held when that was read, in the words in which it is stored. */
  shown: Partial<EventRecord> = {};
  /** Submit was pressed: what is missing now shows in red. */
  submitted = false;
  /** A save is running. */
  loader = false;

  /** The word by which texts call what is made here. */
  get what() {
    return this.kind === EventKind.Tournament ? "tournament" : "event";
  }

  /** Without what its host has left alone: another window may have changed that since. What is gone is null. */
  changesIn(fields: Partial<EventRecord>): Partial<EventRecord> {
    const gone = Object.fromEntries(Object.keys(this.shown).map((name) => [name, null]));
    return changedFields({ ...gone, ...fields }, this.shown);
  }

  /** Fetches a stored event, for `fill` to show. */
  async load(eventId: number, fill: (event: EventRecord) => Promise<void>) {
    this.state = "loading";
    try {
      const event = await this.#eventRemote.getMyEventsById(eventId);
      if (!event) throw new Error("The event is gone");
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

/** A part of the dialog with its part of the record. */
export interface DraftSection {
  /** Takes over what a stored event holds. */
  fill(event: EventRecord): void | Promise<void>;
  /** What is stored of it. */
  fields(): Partial<EventRecord>;
}
