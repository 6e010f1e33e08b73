/*
 * Checks who counts as a webinar's audience, and what its sheet contains. The sheet is saved and
 * loaded into a second workbook, so the checks see what survives in the file.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import type { EventRecord } from "../../../protocol/event-record.ts";
import { ExportService } from "../../core/export/export-service.ts";
import { audienceOf, fillWebinarSheet } from "./webinar-sheet.ts";

/**
 * The date is built from local parts, and months count from 0, so 4 is May.
 */
const guest = {
  peerName: "Ana Lopez",
  email: "",
  accessCode: "",
  startTime: new Date(2026, 4, 5, 10, 0, 7).getTime(),
  endTime: null,
  isHost: false,
  isCoHost: false,
  isWebinarPresenter: false,
};
const webinar = { eventName: "Design", presenterInviteList: "elena@example.com," } as EventRecord;

it("lists everybody of the audience, two of one name too, and nobody of the stage", () => {
  // Of five records, the host, the presenter and the invited address must go. The two equal guests
  // must both stay, so nothing may merge them by name.
  const attendees = [
    { ...guest, isHost: true },
    guest,
    guest,
    { ...guest, isWebinarPresenter: true },
    { ...guest, email: "elena@example.com" },
  ];
  expect(audienceOf(attendees, webinar)).toEqual([guest, guest]);
});

// The title spans all the columns: three end at C1, five at E1.
it.each([
  ["a free webinar", {}, "C1", ["Attendee Name", "Start Time", "End Time"]],
  ["a paid one", { ticketPrice: "25" }, "E1", ["Attendee Name", "Email", "Access Code", "Start Time", "End Time"]],
])("writes a sheet for %s that reads back", async (_case, marks, lastOfTitle, headings) => {
  const { Workbook } = await TestBed.inject(ExportService).loadSpreadsheetLibrary();
  const written = new Workbook();
  fillWebinarSheet(written, { ...webinar, ...marks } as EventRecord, [guest]);
  const read = new Workbook();
  await read.xlsx.load(new Uint8Array(await written.xlsx.writeBuffer()));
  const sheet = read.getWorksheet("AttendeeList");
  const rowOf = (row: number) => headings.map((_, column) => sheet?.getRow(row).getCell(column + 1).text ?? "");
  expect(sheet?.getCell("A1").text).toBe("Event Name: Design");
  // A merged cell's master is its top left one, so this shows that the merge reaches the last
  // column.
  expect(sheet?.getCell(lastOfTitle).master.address).toBe("A1");
  expect(sheet?.getCell("A3").text).toBe("Total Attendees: 1");
  // Rows 1 to 3 are the title lines and row 4 is empty, so the headings are in row 5 and the first
  // person in row 6.
  expect(rowOf(5)).toEqual(headings);
  expect(rowOf(6)[0]).toBe("Ana Lopez");
  expect(rowOf(6)).toContain("10:00:07 AM");
});
