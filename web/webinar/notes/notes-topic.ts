import { inject, Service } from "@angular/core";
import { Session } from "../../room/client/session.ts";
import type { Topic } from "../../room/client/topic.ts";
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

  applySnapshot() {
    this.#notes.notesLeft = null;
  }

  forget() {
    const { takeNotesText: text } = this.#notes;
    if (text) this.#notes.notesLeft = { text, eventName: this.#session.ME_event?.eventName ?? "" };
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
