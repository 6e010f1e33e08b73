import { inject, Service } from "@angular/core";
import { LargeStore } from "../../core/large-store.ts";
import { addLoss } from "../../core/losses.ts";
import { RoomSession } from "../../room/client/session.ts";
import type { Topic } from "../../room/client/topic.ts";
import { NotesFile } from "./notes-file.ts";
import { type NotesContents, NotesState } from "./notes-state.ts";

interface Kept {
  takeNotesText: string;
  takeNotesContents: NotesContents;
  displayNotes: boolean;
  /** Where the whole notes are if they are too large for the window's storage, as with pictures. */
  wholeNotes?: string;
}

/** Half the letters that the browser keeps over a reload. */
const mostKept = 500_000;
const store = new LargeStore("vimo-notes");
/** Milliseconds after the last letter until large notes are kept. */
const pause = 1000;

/** Keeps my notes until I leave, and then as long as the closing screen offers them. */
@Service()
export class NotesTopic implements Topic<Kept> {
  readonly #session = inject(RoomSession);
  readonly #notes = inject(NotesState);
  #keeping: ReturnType<typeof setTimeout> | undefined;
  /** The address from which whole notes are being read. */
  #awaited: string | undefined;

  constructor() {
    const file = inject(NotesFile);
    const lost = "Your notes will be lost.";
    addLoss({ text: () => (file.isMissing(this.#notes.takeNotesText) ? lost : null), asks: ["page"] });
  }

  applySnapshot() {
    const left = this.#notes.notesLeft;
    this.#notes.notesLeft = null;
    if (!left || !this.#session.goesOnWith(left)) return;
    this.restore(left);
    this.notesChanged(); // I may have another place in the room
  }

  forget() {
    const { takeNotesText, takeNotesContents, displayNotes, notesLeft } = this.#notes;
    const { visit, ME_event: event } = this.#session;
    const eventName = event?.eventName ?? "";
    if (takeNotesText) this.#notes.notesLeft = { ...visit, eventName, takeNotesText, takeNotesContents, displayNotes };
    else if (notesLeft && !this.#session.wasMine(notesLeft)) this.#notes.notesLeft = null;
    clearTimeout(this.#keeping);
    if (this.#isLarge) void store.forget(this.#address).catch(() => {});
    this.restore({});
  }

  keep(): Kept {
    const { takeNotesText, takeNotesContents, displayNotes } = this.#notes;
    if (!this.#isLarge) return { takeNotesText, takeNotesContents, displayNotes };
    this.#keepWhole();
    return {
      takeNotesText: takeNotesText.replace(/<img[^>]*>/g, ""),
      takeNotesContents: takeNotesContents.filter(({ insert }) => typeof insert === "string"),
      displayNotes,
      wholeNotes: this.#address,
    };
  }

  restore({ takeNotesText = "", takeNotesContents = [], displayNotes = false, wholeNotes }: Partial<Kept>) {
    Object.assign(this.#notes, { takeNotesText, takeNotesContents, displayNotes, areNotesWanted: false });
    this.#awaited = wholeNotes;
    if (wholeNotes) void this.#restoreWhole(wholeNotes);
  }

  /** Keeps large notes while they are written, as a page that closes has no time for it. */
  notesChanged() {
    clearTimeout(this.#keeping);
    if (this.#isLarge) this.#keeping = setTimeout(() => this.#keepWhole(), pause);
  }

  /** Restores large notes. The editor stays closed meanwhile, as it takes its contents when it opens. */
  async #restoreWhole(address: string) {
    const notes = this.#notes;
    const { displayNotes } = notes;
    notes.displayNotes = false;
    const whole = await store.read(address).catch((error: unknown) => console.warn("[notes] without pictures", error));
    if (address !== this.#awaited || notes.displayNotes) return; // I have left, or was faster and write on
    Object.assign(notes, whole, { displayNotes });
  }

  #keepWhole() {
    const { takeNotesText, takeNotesContents } = this.#notes;
    store
      .keep(this.#address, { takeNotesText, takeNotesContents })
      .catch((error: unknown) => console.warn("[notes] a reload will drop their pictures", error));
  }

  get #isLarge() {
    return this.#notes.takeNotesText.length > mostKept;
  }

  get #address() {
    return `/notes/${this.#session._roomId ?? ""}/${this.#session._peerId}`;
  }
}
