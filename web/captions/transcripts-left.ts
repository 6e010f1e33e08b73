/*
 * Offers a button that saves the transcripts still held by the room as one text file, and
 * registers a warning that lasts until this is done. Saving silences the warning but leaves the
 * button, so the file can be saved again.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { formatInstant } from "../core/dates/format.ts";
import { download } from "../core/export/download.ts";
import { addLoss } from "../core/losses.ts";
import { RoomClient } from "../room/room-client.ts";
import { sanitizeFileNamePart } from "./export/file-names.ts";

/** Offers my transcripts and summaries for download on the closing screen. */
@Component({
  selector: "transcripts-left",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  template: `
    @if (room.transcriptsLeft) {
      <button matButton="tonal" (click)="save()"><mat-icon>subtitles</mat-icon>Save my transcripts</button>
    }
  `,
})
export class TranscriptsLeft {
  readonly room = inject(RoomClient);
  #isSaved = false;

  constructor() {
    // Stricter than the button, which needs no isMade to appear.
    const isMissed = () => !this.#isSaved && this.room.transcriptsLeft?.isMade;
    addLoss({ text: () => (isMissed() ? "Your transcripts aren't saved yet." : null), asks: ["page"] });
  }

  async save() {
    // Read before the import is awaited, so a change of the room's field during loading doesn't
    // alter what is saved.
    const left = this.room.transcriptsLeft;
    const { leftText } = await import("./studio/left-text.ts");
    if (!left) return;
    const event = sanitizeFileNamePart(this.room.ME_event?.eventName, 40) || "Event";
    const name = `Vimo_Transcripts_${event}_${formatInstant(Date.now(), "yyyy-MM-dd_HH-mm-ss")}.txt`;
    download(new Blob([leftText(left)], { type: "text/plain;charset=utf-8" }), name);
    // Reached only once the download has been started, so if the import fails the warning stays.
    this.#isSaved = true;
  }
}
