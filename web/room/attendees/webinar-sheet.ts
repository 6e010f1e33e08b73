/*
 * Picks a webinar's audience out of its attendees and writes them to a worksheet. `Column` objects
 * tie a heading and a width to the function that reads the cell's text, so the headings and the
 * rows can't get out of step. Whether the event is paid selects the set of columns, and the
 * widths, merged titles, headings and rows all follow from it.
 */
import type { Row, Workbook } from "@cj-tech-master/excelts";
import { addressesOf, type EventRecord, isPaidEvent } from "../../../protocol/event-record.ts";
import { isPanelist } from "../../../protocol/room/rules.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { markHeader } from "../../core/export/header-row.ts";
import type { AttendeeRecord } from "../client/peers.ts";

const time = "hh:mm:ss a";
const bold = { bold: true, size: 12 };

interface Column {
  heading: string;
  width: number;
  of: (attendee: AttendeeRecord) => string;
}
const came: Column = { heading: "Start Time", width: 20, of: ({ startTime }) => formatInstant(startTime, time) };
const left: Column = { heading: "End Time", width: 20, of: ({ endTime }) => formatInstant(endTime, time) };
const name: Column = { heading: "Attendee Name", width: 30, of: ({ peerName }) => peerName };
/**
 * Copies, so the wider 30 doesn't change the shared columns, which stay at 20 in the paid sheet.
 */
const free = [name, came, left].map((column) => ({ ...column, width: 30 }));
const paid: Column[] = [
  name,
  { heading: "Email", width: 35, of: ({ email }) => email },
  { heading: "Access Code", width: 20, of: ({ accessCode }) => accessCode },
  came,
  left,
];

/** A webinar's attendees without those of its stage, by role and address, as two guests may share a name. */
export function audienceOf(attendees: readonly AttendeeRecord[], { presenterInviteList }: EventRecord) {
  const presenters = addressesOf(presenterInviteList);
  // The address catches an invited presenter whose record has no role of the stage.
  return attendees.filter((attendee) => !isPanelist(attendee) && !presenters.includes(attendee.email));
}

/** Fills one sheet: the webinar, its day, the number of people, and who was there from when to when. */
export function fillWebinarSheet(workbook: Workbook, event: EventRecord, attendees: readonly AttendeeRecord[]) {
  const columns = isPaidEvent(event) ? paid : free;
  const sheet = workbook.addWorksheet("AttendeeList");
  // Worksheet columns count from 1, array indexes from 0.
  columns.forEach(({ width }, index) => (sheet.getColumn(index + 1).width = width));
  // The day is that of the first attendee's start, or today if nobody came.
  const day = formatInstant(attendees[0]?.startTime ?? Date.now(), "MMM dd, yyyy");
  const lines = [
    `Event Name: ${event.eventName ?? ""}`,
    `Event Date: ${day}`,
    `Total Attendees: ${String(attendees.length)}`,
  ];
  for (const [index, line] of lines.entries()) {
    sheet.addRow([line]).font = bold;
    // Row `index + 1` is the one just added, as the sheet was empty before. In a free webinar the
    // first line covers A1 to C1.
    sheet.mergeCells(index + 1, 1, index + 1, columns.length);
  }
  const edge = { style: "medium", color: { argb: "FF808080" } } as const;
  sheet.getCell("A1").border = { top: edge, left: edge, bottom: edge, right: edge };
  // An empty row sets the titles apart and puts the headings in row 5.
  sheet.addRow([]);
  const header: Row = sheet.addRow(columns.map(({ heading }) => heading));
  header.font = { ...bold, italic: true };
  markHeader(header);
  for (const attendee of attendees)
    sheet.addRow(columns.map((column) => column.of(attendee))).getCell(1).font = { bold: true };
}
