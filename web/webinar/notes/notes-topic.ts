import { inject, Service } from "@angular/core";
import { addLoss } from "../../core/losses.ts";
import { Session } from "../../room/client/session.ts";
import type { Topic } from "../../room/client/topic.ts";
import { NotesFile } from "./notes-file.ts";
import { type NotesContents, NotesState } from "./notes-state.ts";

interface Kept {
  takeNotesText: string;
  takeNotesContents: NotesContents;
  displayNotes: boolean;
}

/** The browser keeps no more than twice this over a reload. */
const mostKept = 500_000;

/** How long my notes last: until I leave, and then as long as the closing screen offers them. */
@Service()
export class NotesTopic implements Topic<Kept> {
  readonly #session = inject(Session);
  readonly #notes = inject(NotesState);

  constructor() {
    const file = inject(NotesFile);
    const lost = "Your notes will be lost.";
    addLoss({ text: () => (file.isMissing(this.#notes.takeNotesText) ? lost : null), asks: ["page"] });
  }

  applySnapshot() {
    const left = this.#notes.notesLeft;
    this.#notes.notesLeft = null;
    if (left?.eventId === this.#session._eventId) this.restore(left);
  }

  forget() {
    const { takeNotesText, takeNotesContents, displayNotes } = this.#notes;
    const { _eventId: eventId, ME_event: event } = this.#session;
    const eventName = event?.eventName ?? "";
    if (takeNotesText) this.#notes.notesLeft = { eventId, eventName, takeNotesText, takeNotesContents, displayNotes };
    this.restore({});
  }

  keep(): Kept {
    const { takeNotesText, takeNotesContents, displayNotes } = this.#notes;
    if (takeNotesText.length <= mostKept) return { takeNotesText, takeNotesContents, displayNotes };
    return {
      takeNotesText: takeNotesText.replace(/<img[^>]*>/g, ""),
      takeNotesContents: takeNotesContents.filter(({ insert }) => typeof insert === "string"),
      displayNotes,
    };
  }

  restore({ takeNotesText = "", takeNotesContents = [], displayNotes = false }: Partial<Kept>) {
    Object.assign(this.#notes, { takeNotesText, takeNotesContents, displayNotes });
  }
}
