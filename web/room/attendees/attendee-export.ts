/*
 * Builds a spreadsheet of who attended an event and downloads it. The service first refreshes the
 * room's list, then loads the spreadsheet library, and picks a sheet layout by the kind of event.
 * Any failure on the way goes to the room's error handler and a toast.
 */
import { inject, Service } from "@angular/core";
import type { Workbook } from "@cj-tech-master/excelts";
import { EventKind } from "../../../protocol/enumerations.ts";
import { ExportService } from "../../core/export/export-service.ts";
import { markHeader } from "../../core/export/header-row.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { ToastKind, ToastService } from "../../core/toasts/toast-service.ts";
import type { AttendeeRecord } from "../client/peers.ts";
import { RoomClient } from "../room-client.ts";
import { audienceOf, fillWebinarSheet } from "./webinar-sheet.ts";

const day = "MMM dd, yyyy";
const time = "hh:mm:ss a";
const columns = ["Attendee Name", "Start Time", "End Time"];

/** Fills one sheet: the event and its day, and then who was there from when to when. */
export function fillAttendeeSheet(workbook: Workbook, eventName: string, attendees: readonly AttendeeRecord[]) {
  const sheet = workbook.addWorksheet("AttendeeList");
  for (const column of [1, 2, 3]) sheet.getColumn(column).width = 30;
  const bold = { bold: true, size: 12 };
  sheet.addRow([`Event Name: ${eventName}`]).font = bold;
  // The day is that of the first record's start, or today if nobody came.
  sheet.addRow([`Date: ${formatInstant(attendees[0]?.startTime ?? Date.now(), day)}`]).font = bold;
  sheet.addRow([]);
  const header = sheet.addRow(columns);
  header.font = bold;
  markHeader(header);
  // A record whose end time is null gets an empty end cell.
  for (const { peerName, startTime, endTime } of attendees)
    sheet.addRow([peerName, formatInstant(startTime, time), formatInstant(endTime, time)]);
  // The event name and the date stand in column A alone, so merging across the three columns loses
  // no text and gives them room.
  sheet.mergeCells("A1:C1");
  sheet.mergeCells("A2:C2");
}

/** Downloads the list of everybody who came, for a spreadsheet program. */
@Service()
export class AttendeeExport {
  readonly #room = inject(RoomClient);
  readonly #export = inject(ExportService);
  readonly #toast = inject(ToastService);
  isBusy = false;

  async exportAttendee() {
    this.isBusy = true;
    try {
      // This has to finish before the room's fields are read below, as its result arrives there
      // and not as a return value.
      await this.#room.getAttendeeList();
      const workbook = new (await this.#export.loadSpreadsheetLibrary()).Workbook();
      const { ME_event: event, ME_AteendeeList: attendees, Event_mode } = this.#room;
      const eventName = event?.eventName ?? "";
      const now = formatInstant(Date.now(), `${day} hh:mm a`);
      // The webinar sheet needs the event itself. Without one, the plain sheet is written with an
      // empty event name.
      if (event && Event_mode === EventKind.Webinar) {
        fillWebinarSheet(workbook, event, audienceOf(attendees, event));
        await this.#export.download(workbook, `${eventName}_AttendeeList_${now}`);
      } else {
        fillAttendeeSheet(workbook, eventName, attendees);
        await this.#export.download(workbook, `${eventName} attendees ${now}`);
      }
    } catch (error) {
      this.#room.handleError(error);
      this.#toast.toast("The attendee list could not be downloaded. Try again.", ToastKind.Danger);
    } finally {
      // Runs after a failure too, so a failed export doesn't leave the service busy.
      this.isBusy = false;
    }
  }
}
