/*
 * Lists the times that an event took place and loads the people of one of them at a time. The
 * constructor fetches the list and opens its first entry; opening another replaces `dataSource`,
 * from which the search, the rows and the counts in the column titles are derived. The export goes
 * its own way: it fetches its own records, whatever is opened or searched. If the list of times
 * fails, the reason stays in `refusal`, while the other failures are told in a toast.
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatButton, MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialogClose, MatDialogContent, MatDialogTitle } from "@angular/material/dialog";
import { MatExpansionModule } from "@angular/material/expansion";
import { MatIcon } from "@angular/material/icon";
import { MatTableModule } from "@angular/material/table";
import type { EventRecord } from "../../../protocol/event-record.ts";
import type { OccurrenceLogRecord, ParticipantLogRecord } from "../../../protocol/rest/event-people-calls.ts";
import { AppState } from "../../core/app-state.ts";
import { clock } from "../../core/dates/clock.ts";
import { formatInstant, formatPreferredTime } from "../../core/dates/format.ts";
import { ExportService } from "../../core/export/export-service.ts";
import { isFoundIn } from "../../../protocol/found-in.ts";
import { EventRemote } from "../../core/rest/event-remote.ts";
import { reasonOf } from "../../core/rest/remote.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import { SearchField } from "../../core/look/search-field.ts";
import { fillPeerLogs, manageDuration, yesOrNo } from "./peer-logs-sheet.ts";

interface Column {
  key: string;
  header: string;
  /**
   * Gives the text of the cell. `headerOf` calls it as well, so a counted column has to answer
   * with exactly "Yes" for the people it counts.
   */
  cell: (person: ParticipantLogRecord) => string;
  /** Whether the column's title has the number of its people. */
  isCounted?: boolean;
}

/** Who was at an event, each time that it took place. */
@Component({
  selector: "past-event-peer-logs-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    MatButton,
    MatDialogClose,
    MatDialogContent,
    MatDialogTitle,
    MatExpansionModule,
    MatIcon,
    MatIconButton,
    MatTableModule,
    SearchField,
  ],
  templateUrl: "./peer-logs-dialog.html",
  styleUrl: "./people.css",
})
export class PeerLogsDialog {
  readonly #appState = inject(AppState);
  readonly #eventRemote = inject(EventRemote);
  readonly #export = inject(ExportService);
  readonly #toast = inject(ToastService);
  readonly event = inject<EventRecord>(MAT_DIALOG_DATA);

  /** Latest first; null until they came. */
  eventLog: OccurrenceLogRecord[] | null = null;
  /** The time whose people are shown. */
  opened: OccurrenceLogRecord | null = null;
  dataSource: ParticipantLogRecord[] = [];
  refusal = "";
  searchKey = "";
  isExporting = false;

  /**
   * The cells use `timeOf`, a field that is set further down. That works because they are called
   * only after the dialog has been constructed.
   */
  readonly columns: Column[] = [
    { key: "participant", header: "Participant", cell: ({ peerName }) => peerName },
    { key: "joinTime", header: "Join Time", cell: ({ eventJoinDateTime }) => this.timeOf(eventJoinDateTime) },
    { key: "leftTime", header: "Left Time", cell: ({ eventLeftDateTime }) => this.timeOf(eventLeftDateTime) },
    { key: "duration", header: "Duration", cell: ({ durationList }) => manageDuration(durationList) },
    { key: "isHost", header: "Is Host?", cell: ({ wasHost }) => yesOrNo(wasHost), isCounted: true },
    { key: "kickOut", header: "Kicked Out", cell: ({ iskickout }) => yesOrNo(iskickout), isCounted: true },
    { key: "handRaised", header: "Hand Raised", cell: (person) => yesOrNo(person.totalHandRaised), isCounted: true },
  ];
  /**
   * Taken from `columns`, so that the order and the keys of the two can't drift apart.
   */
  readonly displayedColumns = this.columns.map(({ key }) => key);
  readonly formatInstant = formatInstant;

  constructor() {
    // A constructor can't wait. Nothing is lost by that, as the method catches its own failures.
    void this.initilize();
  }

  /**
   * Clears the last refusal first, so it can be called again after a failure. If it fails,
   * `eventLog` keeps what it had, which is null the first time.
   */
  async initilize() {
    this.refusal = "";
    try {
      this.eventLog = await this.#eventRemote.getEventLog(this.event.eventNumber ?? "");
      // An event that never took place has an empty list, and nothing is opened. `expand` catches
      // its own failures, so they don't end up in `refusal`.
      if (this.eventLog[0]) await this.expand(this.eventLog[0]);
    } catch (error) {
      this.refusal = reasonOf(error, "Check your connection and try again");
    }
  }

  async expand(occurrence: OccurrenceLogRecord) {
    // Compares the object itself. Because `opened` is set before the request, a second press while
    // the people are loading asks for nothing.
    if (this.opened === occurrence) return;
    this.opened = occurrence;
    // Emptied before the request, or the people of the former time would stand under the new one
    // until the answer comes.
    this.dataSource = [];
    const { eventId, eventStartTime, eventEndTime } = occurrence;
    try {
      const people = await this.#eventRemote.getPastEventTableLog(eventId, eventStartTime, eventEndTime);
      if (this.opened === occurrence) this.dataSource = people; // unless another one was opened meanwhile
    } catch (error) {
      // Set back to null so that the next press gets past the check at the top and asks again. If
      // another time was opened meanwhile, that one stays open.
      if (this.opened === occurrence) this.opened = null;
      this.#tell(error, "The list could not be loaded. Try again");
    }
  }

  get people() {
    return this.dataSource.filter(({ peerName }) => isFoundIn(peerName, this.searchKey));
  }

  headerOf({ header, cell, isCounted }: Column) {
    // Counts in `people`, not in `dataSource`, so the number follows the search: with two hosts
    // among those found, the title reads "Is Host? (2)".
    return isCounted ? `${header} (${String(this.people.filter((person) => cell(person) === "Yes").length)})` : header;
  }

  /**
   * An arrow function, so that `this` holds however it is called. It reads the preference at each
   * call, not once for the dialog.
   */
  timeOf = (instant: number) => formatPreferredTime(instant, this.#appState.UserPreference);

  async exportLogs() {
    this.isExporting = true;
    try {
      const occurrences = await this.#eventRemote.getParticipantExportLogs(this.event.eventId ?? 0);
      // The spreadsheet library is loaded here, after the records came, so the dialog can open
      // without it.
      const workbook = new (await this.#export.loadSpreadsheetLibrary()).Workbook();
      fillPeerLogs(workbook, occurrences);
      // Hours and minutes are parted by a hyphen because a colon is not allowed in file names
      // everywhere.
      const now = formatInstant(clock.now(), "yyyy-MM-dd HH-mm");
      await this.#export.download(workbook, `${this.event.eventName ?? ""}_MeetingLogs_${now}`);
    } catch (error) {
      this.#tell(error, "The spreadsheet could not be made. Try again");
    } finally {
      // Also reached after a failure, or the dialog would go on looking busy.
      this.isExporting = false;
    }
  }

  #tell(error: unknown, otherwise: string) {
    this.#eventRemote.handleException(error);
    this.#toast.toast(reasonOf(error, otherwise), ToastKind.Danger);
  }
}
