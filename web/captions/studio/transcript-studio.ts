/*
 * Holds which part of the transcript studio is open and carries out what the user does with
 * transcripts. The captions and saved transcripts themselves stay in the room client, whose lists
 * are changed from here. The methods that open something set tab, libraryTab and reader together
 * so that they agree. Saving and deleting end in a toast with an undo, whose closure keeps the
 * snapshot and, for a deletion, its old place.
 */
import { inject, Service } from "@angular/core";
import { RoomClient } from "../../room/room-client.ts";
import type { CaptionEntry } from "../caption-lines.ts";
import { calendarLabel } from "../text/transcript-times.ts";
import { captionLinesToText } from "../text/transcript-text.ts";
import type { CaptionSnapshot } from "../transcripts-topic.ts";
import { StudioDialogs } from "./studio-dialogs.ts";

export type StudioTab = "live" | "library" | "insights";

/**
 * Only 1 is singular: "1 line", but "0 lines" and "2 lines".
 */
export const linesOf = (count: number) => `${String(count)} line${count === 1 ? "" : "s"}`;

/** What the transcript studio shows, and what it does with transcripts. */
@Service()
export class TranscriptStudioService {
  readonly roomClient = inject(RoomClient);
  readonly #dialogs = inject(StudioDialogs);

  tab: StudioTab = "live";
  libraryTab: "transcripts" | "summaries" = "transcripts";
  /** The transcript or summary that is open in the library; null for its lists. */
  reader: { kind: "snapshot" | "summary"; id: string } | null = null;
  /** A search for the transcript that is opened next. */
  pendingSearch = "";

  open() {
    this.roomClient.viewFullCC();
  }

  close() {
    this.roomClient.ME_isCCStudioMinimized = this.roomClient.ME_isViewCCFull = false;
  }

  /**
   * At most one of the two flags is left true here, and close() clears both.
   */
  minimize() {
    this.roomClient.ME_isViewCCFull = false;
    this.roomClient.ME_isCCStudioMinimized = true;
  }

  /**
   * The reader is closed as well, so going to the library shows its lists and not what was read
   * before.
   */
  go(tab: StudioTab) {
    this.tab = tab;
    this.reader = null;
  }

  openSnapshot(id: string) {
    this.tab = "library";
    this.libraryTab = "transcripts";
    this.reader = { kind: "snapshot", id };
  }

  openSummary(id: string) {
    this.tab = "library";
    this.libraryTab = "summaries";
    this.reader = { kind: "summary", id };
  }

  closeReader() {
    this.reader = null;
  }

  searchLive(text: string) {
    this.pendingSearch = text;
    this.go("live");
  }

  /**
   * Reading empties the field, so a search is handed over once and doesn't come back with the next
   * transcript.
   */
  takePendingSearch() {
    const text = this.pendingSearch;
    this.pendingSearch = "";
    return text;
  }

  get eventName() {
    return this.roomClient.ME_event?.eventName ?? "";
  }

  get liveEntries() {
    return this.roomClient.filteredCCData;
  }

  get liveGroup() {
    return this.roomClient.activeCaptionGroup;
  }

  get canSaveAndClear() {
    return this.roomClient.canSaveLiveCC;
  }

  saveAndClear() {
    if (!this.canSaveAndClear) return;
    this.roomClient.saveAndClearLiveCC();
    // The last item is taken as the one just saved, so this has to be read right after saving.
    // With an empty list there is nothing to undo and no toast.
    const snapshot = this.roomClient.ccGroupHistories.at(-1);
    if (!snapshot) return;
    const message = `Saved ${linesOf(snapshot.entries.length)} to Library and cleared the live view`;
    this.#offerUndo(message, "success", () => this.undoSaveAndClear(snapshot));
  }

  undoSaveAndClear(snapshot: CaptionSnapshot) {
    // Taking the snapshot out comes first, so that undo works once. If it has left the library
    // already, its lines aren't added to the live ones a second time.
    if (this.#take(snapshot) === null) return;
    const { roomClient } = this;
    // Lines may have come since the save, so the two lists are merged by time. The sort is stable,
    // so at equal times the live lines stand before the restored ones.
    roomClient.ccData = [...roomClient.ccData, ...snapshot.entries].sort((a, b) => a.time - b.time);
    this.#dialogs.toast("Restored to the live transcript");
  }

  /** Newest first. */
  get snapshots() {
    // Sorts a copy. The list itself keeps its order, on which saveAndClear() and the index for
    // undoing a deletion rely.
    return this.roomClient.ccGroupHistories.toSorted((a, b) => b.savedAt - a.savedAt);
  }

  snapshotById(id: string) {
    return this.roomClient.ccGroupHistories.find((snapshot) => snapshot.id === id);
  }

  snapshotDefaultName = ({ groupName, savedAt }: CaptionSnapshot) => `${groupName} · ${calendarLabel(savedAt)}`;

  /**
   * A custom name of nothing but spaces is trimmed to an empty one, which `||` also replaces with
   * the default.
   */
  snapshotName = (snapshot: CaptionSnapshot) => snapshot.customName?.trim() || this.snapshotDefaultName(snapshot);

  async promptRenameSnapshot(snapshot: CaptionSnapshot) {
    const ownName = this.snapshotDefaultName(snapshot);
    const hint = "Its downloads get this name too.";
    const name = await this.#dialogs.askName("Rename transcript", this.snapshotName(snapshot), ownName, hint);
    if (name === null) return;
    // The default name is stored as no custom name at all, so it goes on being worked out from the
    // group and the time of saving.
    if (name === ownName) delete snapshot.customName;
    else snapshot.customName = name;
    this.#dialogs.toast(name === ownName ? "The transcript has its own name again" : `Renamed to ${name}`, "success");
  }

  async deleteSnapshot(snapshot: CaptionSnapshot) {
    const { groupName, savedAt, entries } = snapshot;
    const isWanted = await this.#dialogs.confirm({
      title: "Delete this transcript?",
      item: {
        icon: "notes",
        name: this.snapshotName(snapshot),
        meta: [linesOf(entries.length), groupName, calendarLabel(savedAt)].join(" · "),
      },
      message:
        "It will be removed from your Library. Summaries already made from it are kept. You can undo right after.",
      confirmLabel: "Delete transcript",
      danger: true,
    });
    // The index is looked up after the answer, since the list may change while the dialog is open.
    // A refusal and a snapshot that is already gone both give null and end here.
    const index = isWanted ? this.#take(snapshot) : null;
    if (index === null) return;
    // Otherwise the reader would keep an id that snapshotById() no longer finds.
    if (this.reader?.id === snapshot.id) this.closeReader();
    this.roomClient.putAway(entries); // otherwise they would be saved again when I change groups
    this.#offerUndo("Transcript deleted", "warning", () => {
      // A copy goes back to the old index. Should the list have become shorter than that, splice
      // puts it at the end.
      this.roomClient.ccGroupHistories.splice(index, 0, { ...snapshot, manual: true });
      this.#dialogs.toast("Transcript restored", "success");
    });
  }

  async copyTranscript(entries: readonly CaptionEntry[], label = "Transcript") {
    if (entries.length) await this.#dialogs.copy(captionLinesToText(entries), label);
  }

  #offerUndo(message: string, tone: "success" | "warning", action: () => void) {
    this.#dialogs.toast(message, tone, { actionLabel: "Undo", action });
  }

  /** Removes a saved transcript. Returns its index, or null when it was gone already. */
  #take(snapshot: CaptionSnapshot) {
    const all = this.roomClient.ccGroupHistories;
    // Compared by id and not by object, so the copy that an undone deletion puts back is found
    // too.
    const index = all.findIndex(({ id }) => id === snapshot.id);
    if (index < 0) return null;
    all.splice(index, 1);
    return index;
  }
}
