/*
 * Shows one of two lists of cloud recordings, chosen by its input, and opens dialogs about single
 * items. Setting the input starts a load in the service, which holds the list and its state, so
 * the component keeps no copy. The dialogs' code is imported on demand, and the item goes to them
 * as their data. What is playing is also kept in the service, so it has to be cleared when the
 * component goes away.
 */
import { ChangeDetectionStrategy, Component, inject, Input, type OnDestroy } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MatDialog } from "@angular/material/dialog";
import { MatDivider } from "@angular/material/divider";
import { MatIcon } from "@angular/material/icon";
import { MatMenuModule } from "@angular/material/menu";
import { formatDurationLabel } from "../../../protocol/recording-name.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { RecordingPlayer } from "../player/recording-player.ts";
import { PastRecordedEventService, type RecordingList } from "./past-recorded-event-service.ts";
import type { RecordedEventItem } from "./recorded-event.ts";

/** Recordings that the platform keeps for me, or that others share with me. */
@Component({
  selector: "past-recorded-events",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatButton, MatDivider, MatIcon, MatIconButton, MatMenuModule, RecordingPlayer],
  templateUrl: "./past-recorded-events.html",
  styleUrls: ["../library/recording-cards.css"],
})
export class CloudRecordingsListComponent implements OnDestroy {
  readonly recordings = inject(PastRecordedEventService);
  readonly #dialog = inject(MatDialog);
  isMine = true;

  @Input({ required: true }) set recType(list: RecordingList) {
    this.isMine = list === "cloudRec";
    // The closure remembers the list, so a later call of load() asks for the same one again.
    this.load = () => this.recordings.getRecordedFileList(list);
    void this.load();
  }
  /**
   * Stands in until the input is set. Initializers run during construction and inputs are set
   * afterwards, so this doesn't replace the setter's function.
   */
  load = () => Promise.resolve();

  ngOnDestroy() {
    this.recordings.playing = null;
  }

  async shareCloudRecording(data: RecordedEventItem) {
    const { ShareRecordingComponent } = await import("./share-recording.ts");
    openOnce(this.#dialog, ShareRecordingComponent, { id: "share-recording", data });
  }

  async getRecordingInfo(data: RecordedEventItem) {
    const { RecordingInfoDialogComponent } = await import("./recording-info-dialog.ts");
    openOnce(this.#dialog, RecordingInfoDialogComponent, { id: "recording-info", data });
  }

  dayOf({ startTimeOfRecording }: RecordedEventItem) {
    return formatInstant(startTimeOfRecording, "MMM d, y");
  }

  /** How long a recording is; empty when the platform doesn't know. */
  getDiffTime({ startTimeOfRecording, endTimeOfRecording }: RecordedEventItem) {
    // An end of 0 with a start of 5000 gives -5000, which counts as unknown, just like an end
    // equal to the start.
    const length = endTimeOfRecording - startTimeOfRecording;
    return length > 0 ? formatDurationLabel(length) : "";
  }
}
