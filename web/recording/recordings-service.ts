/*
 * Keeps the list of local recordings and passes what the user does with them on to the desktop
 * app. Renaming, locating, revealing and removing go through `#ask`, which turns a failure into a
 * message and null, so the list changes only after a real answer. `refresh` replaces the whole
 * list and plans its own repetition while files or pictures are still to come. Outside the desktop
 * app the list stays empty. A view that closes has to call `leave`, as the timer lives in the
 * service and not in the view.
 */
import { inject, Service, signal } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import type { DesktopBridge, PublicRecording } from "../../protocol/bridge.ts";
import { AppState } from "../core/app-state.ts";
import { desktopBridge, reasonOfApp } from "../core/bridge.ts";
import { DeleteConfirmationDialog } from "../core/dialogs/delete-confirmation-dialog.ts";
import { saysYes } from "../core/dialogs/says-yes.ts";
import { escapeMarkup } from "../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { SaveTranscript, type TranscriptFormat } from "./save-transcript.ts";

/**
 * Milliseconds after the end of a recording in which its picture is still waited for.
 */
const pictureComesWithin = 60_000;
/**
 * Milliseconds from one look at the list to the next.
 */
const recheckAfter = 4000;

/** The recordings on this computer. It also says what went wrong. */
@Service()
export class RecordingsService {
  readonly #bridge = desktopBridge();
  readonly #appState = inject(AppState);
  readonly #dialog = inject(MatDialog);
  readonly #toast = inject(ToastService);
  readonly #saver = inject(SaveTranscript);
  #loads = 0;
  #recheckTimer: ReturnType<typeof setTimeout> | undefined;
  /**
   * How many videos lacked a picture at the last look. A different number now means that pictures
   * are still being made.
   */
  #withoutPicture = 0;

  /** Newest first. */
  readonly recordings = signal<readonly PublicRecording[]>([]);
  readonly loading = signal(false);
  /** The recording that is open in the player. */
  readonly playing = signal<PublicRecording | null>(null);

  /** Whether there can be any: only in the desktop app. */
  get available() {
    return this.#bridge !== undefined;
  }

  async refresh(silent = false) {
    if (!this.#bridge) return;
    // Loads may overlap. If load 1 answers after load 2 has begun, its number is no longer the
    // latest, so it neither sets the list nor ends `loading`, which load 2 still needs.
    const load = ++this.#loads;
    if (!silent) this.loading.set(true);
    try {
      const recordings = await this.#bridge.listRecordings(String(this.#appState.CurrentUser?.id ?? ""));
      if (load !== this.#loads) return;
      this.recordings.set(recordings);
      this.#scheduleThumbnailRecheck(recordings);
    } catch (error) {
      // The list from before stays on show, and this load plans no further look.
      console.error("Could not load local recordings", error);
      this.#toast.toast("Could not load your recordings. Please try again.", ToastKind.Danger, 4000);
    }
    if (load === this.#loads) this.loading.set(false);
  }

  /** Renames a recording. Resolves with whether it has a new name. */
  async rename({ id, title }: PublicRecording, wanted: string) {
    const name = wanted.trim();
    // Such names don't reach the app: " Plan " for a recording called "Plan" is the same after
    // trimming and gives false.
    if (!name || name === title) return false;
    const renamed = await this.#ask((app) => app.renameRecording(id, name), "Could not rename the recording.");
    if (renamed) this.#replace(renamed);
    return renamed !== null;
  }

  async delete(recording: PublicRecording) {
    if (await saysYes(this.#dialog, DeleteConfirmationDialog, { name: "recording" }))
      await this.#removeEntry(recording, true, "Recording deleted.");
  }

  /** Removes a recording from the list, without deleting the video. */
  async removeFromList(recording: PublicRecording) {
    await this.#removeEntry(recording, false, "Removed from the list.");
  }

  async reveal({ id }: PublicRecording) {
    await this.#ask((app) => app.revealRecording(id), "Could not open the folder.");
  }

  /** Asks the user where a video is now. */
  async locate({ id }: PublicRecording) {
    const found = await this.#ask((app) => app.locateRecording(id), "Could not open this file.");
    // A failure has already been told by `#ask`, so there is nothing to add.
    if (!found) return;
    this.#replace(found);
    this.#toast.toast("Recording found.", ToastKind.Success, 3000);
  }

  play(recording: PublicRecording) {
    if (recording.fileExists) this.playing.set(recording);
    else this.#toast.toast("This video was moved or deleted. Locate it first.", ToastKind.Warning, 4000);
  }

  closePlayer() {
    this.playing.set(null);
  }

  /** Stops everything for a list that is closed. */
  leave() {
    this.closePlayer();
    clearTimeout(this.#recheckTimer);
  }

  async getTranscript({ id, hasTranscript }: PublicRecording) {
    // Doesn't go through `#ask`, so a failure reaches the caller, who has to handle it. A
    // recording without a transcript gives an empty list and the app isn't asked.
    return hasTranscript && this.#bridge ? this.#bridge.getRecordingTranscript(id) : [];
  }

  async downloadTranscript(recording: PublicRecording, format: TranscriptFormat) {
    try {
      const lines = await this.getTranscript(recording);
      if (!lines.length) {
        this.#toast.toast("This recording has no captions.", ToastKind.Info, 3000);
        return;
      }
      await this.#saver.save(recording, lines, format);
    } catch (error) {
      console.error("Could not save the transcript", error);
      this.#toast.toast("Could not save the transcript. Please try again.", ToastKind.Danger, 4000);
    }
  }

  async #removeEntry({ id }: PublicRecording, deleteFile: boolean, done: string) {
    const isGone = await this.#ask((app) => app.deleteRecording(id, deleteFile), "Could not remove the recording.");
    // The entry stays both when the app says no and when the call failed.
    if (!isGone) return;
    this.recordings.update((list) => list.filter((entry) => entry.id !== id));
    // The player would otherwise go on showing a recording that is no longer in the list.
    if (this.playing()?.id === id) this.closePlayer();
    this.#toast.toast(done, ToastKind.Success, 3000);
  }

  #replace(changed: PublicRecording) {
    this.recordings.update((list) => list.map((entry) => (entry.id === changed.id ? changed : entry)));
  }

  /** Calls the desktop app. Resolves with null after a failure, and says so. */
  async #ask<T>(call: (app: DesktopBridge) => Promise<T>, failure: string): Promise<T | null> {
    try {
      return this.#bridge ? await call(this.#bridge) : null;
    } catch (error) {
      // The toast takes markup, and the reason may be in the app's own words, so it is escaped.
      this.#toast.toast(escapeMarkup(reasonOfApp(error, failure)), ToastKind.Danger, 4000);
      return null;
    }
  }

  /** Looks again while a recording is being saved, or waits for its picture. Pictures are made one after the other. */
  #scheduleThumbnailRecheck(recordings: readonly PublicRecording[]) {
    // At most one look is planned at a time, and the newest list decides whether there is another.
    clearTimeout(this.#recheckTimer);
    // A video that ended 20 s ago without a picture is waited for, one that ended 90 s ago isn't.
    // Without an `endedAt` the age counts from 1970, which is too long ago as well.
    const isAwaited = ({ status, thumbnailUrl, endedAt }: PublicRecording) =>
      status === "recording" || (!thumbnailUrl && Date.now() - (endedAt ?? 0) < pictureComesWithin);
    const withoutPicture = recordings.filter(({ fileExists, thumbnailUrl }) => fileExists && !thumbnailUrl).length;
    // Covers older videos too, for as long as the number changes. With 5, then 4, then 4 again, a
    // look follows the first two but not the third, so a video that never gets a picture doesn't
    // keep the timer going.
    const arePicturesComing = withoutPicture > 0 && withoutPicture !== this.#withoutPicture;
    this.#withoutPicture = withoutPicture;
    if (arePicturesComing || recordings.some(isAwaited))
      this.#recheckTimer = setTimeout(() => void this.refresh(true), recheckAfter);
  }
}
