/*
 * Checks the attendee list as rendered, the host's menu for one attendee, and the exported sheet.
 * The list tests fill a fake room, mount the component in the page and read the names back from
 * the DOM in their order. The other two call plain functions and need no component.
 */
import { TestBed } from "@angular/core/testing";
import { Workbook } from "@cj-tech-master/excelts";
import { expect, it } from "vitest";
import { EventKind } from "../../../protocol/enumerations.ts";
import type { PeerRecord } from "../../../protocol/room/peer-record.ts";
import { idOf, peer, roomWith } from "../room-fixture.ts";
import { fillAttendeeSheet } from "./attendee-export.ts";
import { AttendeeList } from "./attendee-list.ts";
import { attendeeMenuLines } from "./attendee-menu-lines.ts";

it("finds people by any part of their name, me first, the others by name", async () => {
  const { room, me } = roomWith("Omar Said", "grace Mbeki", "Ana");
  me.displayName = "Maya Said";
  // A copy of the room's peers, without me: the list has to add my own entry, which is why four
  // names appear for three peers.
  room.GS_groupedPeers = [...room.PS_peers];
  const fixture = TestBed.createComponent(AttendeeList);
  const page: HTMLElement = fixture.nativeElement;
  document.body.append(page);
  const names = () => [...page.querySelectorAll(".name")].map((name) => name.textContent);
  fixture.autoDetectChanges();
  expect(names()).toEqual(["Maya Said", "Ana", "grace Mbeki", "Omar Said"]);

  const search = page.querySelector("input");
  // Differs from "Said" in case and in the accent, and has to match the surname in both names.
  if (search) search.value = "SAÏD";
  search?.dispatchEvent(new Event("input"));
  await fixture.whenStable();
  expect(names()).toEqual(["Maya Said", "Omar Said"]);
  page.querySelector<HTMLElement>("[aria-label='Clear search']")?.click();
  await fixture.whenStable();
  expect(names()).toHaveLength(4);
  // The room's own array must keep its order, so the component may not sort it in place.
  expect(room.GS_groupedPeers.map(({ displayName }) => displayName)).toEqual(["Omar Said", "grace Mbeki", "Ana"]);
});

it("lists who wants to speak in a webinar first, in their turn", async () => {
  const { room, me, tell } = roomWith("Ana", "Bo", "Cy", "Di");
  me.isHost = true;
  room.Event_mode = EventKind.Webinar;
  room.GS_isMeInPanelGroup = true;
  room.GS_nonPanelGroupPeers = [...room.PS_peers];
  const fixture = TestBed.createComponent(AttendeeList);
  const page: HTMLElement = fixture.nativeElement;
  document.body.append(page);
  const names = () => [...page.querySelectorAll(".name")].map((name) => name.textContent);
  fixture.autoDetectChanges();
  expect(names()).toEqual(["Ana", "Bo", "Cy", "Di"]);
  // The index serves as the time of raising: Di at 0, Bo at 1. Di must come before Bo although the
  // alphabet says otherwise, and a time of 0 must still count as a raised hand.
  for (const [raisedAt, name] of ["Di", "Bo"].entries())
    tell("peerRaiseHandChanged", { peerId: idOf(name), mode: true, raisedAt });
  await fixture.whenStable();
  expect(names()).toEqual(["Di", "Bo", "Ana", "Cy"]);
});

// Each row holds the words for the test's title, the marks that set the attendee apart, the kind
// of event and the expected labels in menu order. The marks and the kind of event are all that
// varies between the rows.
it.each<[string, Partial<PeerRecord>, EventKind, string]>([
  [
    "who speaks",
    { isProducingAudio: true },
    EventKind.Normal,
    "Mute Attendee, Ban from public chat, Make Host, Kick out",
  ],
  ["a co-host", { isCoHost: true }, EventKind.Normal, "Ban from public chat, Remove Host, Kick out"],
  [
    "the audience of a conference",
    {},
    EventKind.Conference,
    "Ban from public chat, Pass mic, Invite on stage, Make Host, Kick out",
  ],
  ["a player", {}, EventKind.Trivia, "Ban from public chat, Make Host, Make Trivia Host and Host, Kick out"],
])("offers the host what can be done about %s", (_who, marks, mode, expected) => {
  const { room, me } = roomWith();
  me.isHost = me.isTriviaHost = true;
  room.Event_mode = mode;
  const ana = peer("Ana", marks);
  const labels = attendeeMenuLines(ana, room).map(({ label }) => label);
  expect(labels.join(", ")).toBe(expected);
});

it("exports who came, from when to when", async () => {
  const written = new Workbook();
  // Months count from zero, so 2 is March. The dates are built from local time, as are the clock
  // times expected below.
  const [startTime, endTime] = [new Date(2026, 2, 5, 14, 3, 9).getTime(), new Date(2026, 2, 5, 15, 30).getTime()];
  const record = { email: "", accessCode: "", isHost: false, isCoHost: false, isWebinarPresenter: false, startTime };
  // A name that begins with "=" must come back as that text and not as a formula. Bo has no end
  // time, which must give an empty cell.
  fillAttendeeSheet(written, "Planning", [
    { ...record, peerName: "=Ana", endTime },
    { ...record, peerName: "Bo", endTime: null },
  ]);
  // Written to bytes and loaded into a second workbook, so that the checks see what a saved file
  // holds and not the objects in memory.
  const read = new Workbook();
  await read.xlsx.load(new Uint8Array(await written.xlsx.writeBuffer()));
  const sheet = read.getWorksheet("AttendeeList");
  const cells = (row: number) => ["A", "B", "C"].map((column) => sheet?.getCell(`${column}${String(row)}`).text);
  expect(cells(1)[0]).toBe("Event Name: Planning");
  expect(cells(2)[0]).toBe("Date: Mar 05, 2026");
  // The headings are in row 4 because row 3 is left blank, so people start in row 5.
  expect(cells(4)).toEqual(["Attendee Name", "Start Time", "End Time"]);
  expect(cells(5)).toEqual(["=Ana", "02:03:09 PM", "03:30:00 PM"]);
  expect(cells(6)).toEqual(["Bo", "02:03:09 PM", ""]);
});
