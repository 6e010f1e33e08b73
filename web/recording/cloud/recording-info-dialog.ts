/*
 * Shows the details of one cloud recording in a dialog, along with the addresses it is shared
 * with. The item arrives as dialog data, so its rows are built at once during construction. Only
 * the addresses need a request, which starts on init and goes through the service; the dialog can
 * be read while it runs.
 */
import { ChangeDetectionStrategy, Component, inject, type OnInit } from "@angular/core";
import { MatButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogModule } from "@angular/material/dialog";
import { formatInstant } from "../../core/dates/format.ts";
import { formatSizeLabel } from "../transcript-formats.ts";
import { insist } from "../../core/insist.ts";
import { untilDestroyed } from "../../core/until-destroyed.ts";
import { PastRecordedEventService } from "./past-recorded-event-service.ts";
import type { RecordedEventItem } from "./recorded-event.ts";

/**
 * Gives the time to the second, whereas the list shows only the day.
 */
const time = (instant: number) => formatInstant(instant, "MMM d, yyyy, h:mm:ss a");

/** Details of a recording of mine, and who else can watch it. */
@Component({
  selector: "recording-info-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatDialogModule],
  template: `
    <h2 mat-dialog-title>About this recording</h2>
    <mat-dialog-content>
      <dl>
        @for (row of rows; track row[0]) {
          <dt class="muted">{{ row[0] }}</dt>
          <dd>{{ row[1] }}</dd>
        }
        <dt class="muted">Shared To</dt>
        <dd>
          @for (email of sharedTo; track email) {
            <p>{{ email }}</p>
          } @empty {
            {{ sharedTo ? "Nobody" : "…" }}
          }
        </dd>
      </dl>
    </mat-dialog-content>
    <mat-dialog-actions align="end"><button matButton mat-dialog-close>Close</button></mat-dialog-actions>
  `,
  styles: `
    dl {
      display: grid;
      grid-template-columns: auto 1fr;
      gap: var(--vimo-space-2) var(--vimo-space-6);
      margin: 0;
    }
    dd {
      margin: 0;
      overflow-wrap: anywhere;
    }
  `,
})
export class RecordingInfoDialogComponent implements OnInit {
  readonly #recording = inject<RecordedEventItem>(MAT_DIALOG_DATA);
  readonly #recordings = inject(PastRecordedEventService);
  /**
   * Pairs of label and value. The template tracks rows by label, so each label has to be unique.
   * The event ID is spread in only if there is one, which avoids a row without a value. The
   * initializer reads #recording, so that field must stay above this one.
   */
  readonly rows = [
    ["Event", this.#recording.eventName],
    ["Size", formatSizeLabel(this.#recording.size)],
    ["Start", time(this.#recording.startTimeOfRecording)],
    ["End", time(this.#recording.endTimeOfRecording)],
    ...(this.#recording.eventId ? [["Event ID", this.#recording.eventId]] : []),
    ["Captions", this.#recording.isRecordingContainsCC ? "Yes" : "No"],
    ["In the cloud", "Yes"],
  ];
  readonly #destroyed = untilDestroyed();
  /** Null until it is known. */
  sharedTo: string[] | null = null;

  async ngOnInit() {
    const { recording_id } = this.#recording;
    // With no addresses the template falls to its empty block, where [] is truthy and reads
    // "Nobody", while null still reads "…".
    this.sharedTo = await insist(() => this.#recordings.getSharedToEmails(recording_id), this.#destroyed);
  }
}
