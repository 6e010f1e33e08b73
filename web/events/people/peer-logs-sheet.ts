/*
 * Writes the attendance of an event into a spreadsheet, one block below the other for each time
 * that it took place. A block has a caption row with its values, a title across the columns, a
 * header row with one row for each person, and an empty row. Rows are appended as they are added,
 * so the order of the calls is the layout. The two small formatters also serve the dialog, which
 * keeps the wording of both the same.
 */
import type { Workbook } from "@cj-tech-master/excelts";
import type { OccurrenceExportRecord } from "../../../protocol/rest/event-people-calls.ts";
import { formatInstant } from "../../core/dates/format.ts";
import { fill } from "../../core/export/header-row.ts";

const time = "hh:mm a";
const bold = { bold: true, size: 12 };
const edge = { style: "thin" } as const;

/**
 * Takes counts as well as flags: a hand raised 3 times gives "Yes", 0 gives "No". The dialog
 * counts its people by this very "Yes".
 */
export const yesOrNo = (flag: boolean | number) => (flag ? "Yes" : "No");

/** `["12m 5s","3m 10s"]` as "12m 5s, 3m 10s". */
export const manageDuration = (durationList: string) =>
  durationList
    .replace(/["[\]]/g, "")
    .split(",")
    .join(", ");

/** Fills one sheet: each time that the event took place, with the people who were there. */
export function fillPeerLogs(workbook: Workbook, occurrences: readonly OccurrenceExportRecord[]) {
  const sheet = workbook.addWorksheet("Meeting logs");
  // Columns are numbered from 1. Seven is the width of the table of people, whose first column
  // holds the names and is wider.
  for (let column = 1; column <= 7; column++) sheet.getColumn(column).width = column === 1 ? 30 : 20;
  for (const { eventName, eventId, eventDate, eventStartTime, eventEndTime, eventDuration, peerLogs } of occurrences) {
    const caption = sheet.addRow(["Event Name", "Event Date", "Start Time", "End Time", "Event ID", "Duration"]);
    caption.font = bold;
    caption.eachCell((cell) => {
      cell.fill = fill("FFEBE7FC");
      cell.border = { top: edge, left: edge, bottom: edge, right: edge };
    });
    // The values have to keep the order of the captions above them, as only their position ties
    // them together.
    sheet.addRow([
      eventName,
      formatInstant(eventDate, "MMM dd, yyyy"),
      formatInstant(eventStartTime, time),
      formatInstant(eventEndTime, time),
      eventId,
      eventDuration,
    ]);
    // The spaces push the words towards the middle of the merged row.
    const title = sheet.addRow([`${" ".repeat(80)}Attendee Information`]);
    title.font = bold;
    title.getCell(1).fill = fill("FFCB7FFA");
    // Uses the number of the row just added, as blocks differ in length. In the first block the
    // title is row 3, after captions and values, which gives "A3:J3".
    sheet.mergeCells(`A${String(title.number)}:J${String(title.number)}`);
    sheet.addRow(["Participant", "Join Time", "Left Time", "Duration", "Is Host?", "Kickout", "Hand Raised"]).font =
      bold;
    // Again the order has to match the header row above. A time without people leaves just the
    // headers.
    for (const person of peerLogs)
      sheet.addRow([
        person.peerName,
        formatInstant(person.eventJoinDateTime, time),
        formatInstant(person.eventLeftDateTime, time),
        manageDuration(person.durationList),
        yesOrNo(person.wasHost),
        yesOrNo(person.iskickout),
        yesOrNo(person.totalHandRaised),
      ]);
    sheet.addRow([]);
  }
}
