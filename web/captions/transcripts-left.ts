import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MatIcon } from "@angular/material/icon";
import { formatInstant } from "../core/dates/format.ts";
import { download } from "../core/export/download.ts";
import { RoomClient } from "../room/room-client.ts";
import { sanitizeFileNamePart } from "./export/file-names.ts";
import { captionLinesToText } from "./text/transcript-text.ts";

/** On the closing screen: my saved transcripts are still there to be downloaded. */
@Component({
  selector: "transcripts-left",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatIcon],
  template: `
    @if (room.transcriptsLeft.length) {
      <button matButton="tonal" (click)="save()"><mat-icon>subtitles</mat-icon>Save my transcripts</button>
    }
  `,
})
export class TranscriptsLeft {
  readonly room = inject(RoomClient);

  save() {
    const texts = this.room.transcriptsLeft.map(
      ({ customName, groupName, entries }) => `${customName?.trim() || groupName}\n\n${captionLinesToText(entries)}`,
    );
    const event = sanitizeFileNamePart(this.room.ME_event?.eventName, 40) || "Event";
    const name = `Vimo_Transcripts_${event}_${formatInstant(Date.now(), "yyyy-MM-dd_HH-mm-ss")}.txt`;
    download(new Blob([texts.join("\n\n\n")], { type: "text/plain;charset=utf-8" }), name);
  }
}
