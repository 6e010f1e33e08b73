/*
 * Holds the cloud recordings of the open list, their load state and the recording being played,
 * and carries out actions on single items. Answers of the remote pass through recordedEvent and
 * are sorted before the list is replaced. When a request to load, delete or share fails, the error
 * is caught here and becomes a state, a toast or a false result, whereas errors of the caption
 * requests reach the caller.
 */
import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import type { EventRecord } from "../../../protocol/event-record.ts";
import type { RecordingShare } from "../../../protocol/rest/recording-calls.ts";
import { AppState } from "../../core/app-state.ts";
import { DeleteConfirmationDialog } from "../../core/dialogs/delete-confirmation-dialog.ts";
import { saysYes } from "../../core/dialogs/says-yes.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { escapeMarkup } from "../../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { SaveTranscript } from "../save-transcript.ts";
import type { PlayedRecording } from "../player/recording-player.ts";
import { recordedEvent, type RecordedEventItem } from "./recorded-event.ts";
import { RecordingRemote } from "./recording-remote.ts";

export type RecordingList = "cloudRec" | "sharedRec";

/** Recordings that the platform keeps, for the list that is open. */
@Service()
export class PastRecordedEventService {
  readonly #remote = inject(RecordingRemote);
  readonly #appState = inject(AppState);
  readonly #dialog = inject(MatDialog);
  readonly #toast = inject(ToastService);
  readonly #saver = inject(SaveTranscript);
  /**
   * The number of the latest load, by which a late answer can tell that another load has begun
   * since.
   */
  #loads = 0;

  /** Newest first. */
  reacordedEventList: RecordedEventItem[] = [];
  playing: PlayedRecording | null = null;
  state: "loading" | "shown" | "failed" = "loading";

  /** Loads a list. Of two at the same time, the later one counts. */
  async getRecordedFileList(list: RecordingList) {
    const load = ++this.#loads;
    this.reacordedEventList = [];
    this.state = "loading";
    const asked =
      list === "cloudRec" ? this.#remote.getCloudRecordingDetails() : this.#remote.getSharedRecordingDetails();
    // Null marks a failure and so differs from an empty list: null ends as "failed", while [] ends
    // as "shown" with no items.
    const told = await asked.catch((error: unknown) => {
      console.error("Recordings could not be loaded", error);
      return null;
    });
    // If load 1 still waits when load 2 starts, the counter is 2 and the answer to load 1 is
    // dropped. This has to come before the writes below, or an older answer could replace the list
    // chosen last.
    if (load !== this.#loads) return;
    this.reacordedEventList = (told ?? [])
      .map((one) => recordedEvent(one, this.#appState.RestUrl))
      .sort((one, other) => other.startTimeOfRecording - one.startTimeOfRecording);
    this.state = told ? "shown" : "failed";
  }

  playEvent(item: RecordedEventItem) {
    const { eventName: title, startTimeOfRecording: startedAt, endTimeOfRecording, path: videoUrl } = item;
    const transcript = () => this.#getRecordedCC(item);
    // Captions aren't fetched when playback starts but when transcript is called. Times are in
    // milliseconds, so a start of 1000 and an end of 61000 give a duration of 60000.
    this.playing = { title, startedAt, durationMs: endTimeOfRecording - startedAt, videoUrl, transcript };
  }

  async deleteRecordedEvent({ path, fileName, recording_id }: RecordedEventItem) {
    if (!(await saysYes(this.#dialog, DeleteConfirmationDialog, { name: "recording" }))) return;
    try {
      await this.#remote.deleteRecording(path, fileName);
      // The item leaves the list only after the remote call has succeeded, so a failed deletion
      // keeps it. Filtering the current list by id also works if the list was loaded again in the
      // meantime.
      this.reacordedEventList = this.reacordedEventList.filter((item) => item.recording_id !== recording_id);
      this.#toast.toast("Deleted successfully.", ToastKind.Success, 3000);
    } catch (error) {
      const reason = reasonOf(error, "The recording could not be deleted. Please try again.");
      this.#toast.toast(escapeMarkup(reason), ToastKind.Danger, 3000);
    }
  }

  /** Leaves the download to the browser, as the file may be large. */
  downloadCloudRecording({ path }: RecordedEventItem) {
    const link = document.createElement("a");
    link.href = `${path}?download`;
    link.download = "";
    link.click();
  }

  /** Shares a recording. Resolves with whether that worked, and says why not. */
  async shareCloudRecording({ recording_id }: RecordedEventItem, shares: RecordingShare[]) {
    try {
      const emails = await this.#remote.shareCloudRecording(recording_id, shares);
      // An answer without addresses still counts as success, but there is nobody to name, so no
      // toast appears.
      if (emails.length) this.#toast.toast(escapeMarkup(`Shared with ${emails.join(", ")}`), ToastKind.Success, 3000);
      return true;
    } catch (error) {
      const reason = reasonOf(error, "The recording could not be shared. Please try again.");
      this.#toast.toast(escapeMarkup(reason), ToastKind.Danger, 5000);
      return false;
    }
  }

  /** The recordings of an event. Those without its number are found by its name. */
  async captionedRecordingsOf({ eventNumber, eventName }: EventRecord) {
    // Asks for my own recordings only and leaves the open list untouched. An item with an eventId
    // must match the event's number, even if the names agree; only an item without one is compared
    // by name.
    const own = await this.#remote.getCloudRecordingDetails();
    return own
      .map((one) => recordedEvent(one, this.#appState.RestUrl))
      .filter((item) => item.isRecordingContainsCC)
      .filter((item) => (item.eventId ? item.eventId === eventNumber : item.eventName === eventName));
  }

  /** Saves an event's captions as a PDF. */
  async downloadCCHistoryofRecordedEvent(item: RecordedEventItem) {
    const { eventName: title, startTimeOfRecording: startedAt } = item;
    // The captions are awaited before save is called, so if they can't be fetched, nothing is
    // saved.
    await this.#saver.save({ title, startedAt }, await this.#getRecordedCC(item), "pdf");
  }

  getSharedToEmails(recordingId: string) {
    return this.#remote.getSharedToEmails(recordingId);
  }

  async #getRecordedCC({ isRecordingContainsCC, fileName }: RecordedEventItem) {
    // A recording without captions gives an empty list without a request.
    return isRecordingContainsCC ? this.#remote.getFileCCFromURL(fileName) : [];
  }
}
