/*
 * Checks which lines the menu of an event offers, and in which order, for a watch party at each
 * stage of its life, from within a room and for somebody else's event. Only the conditions are
 * run, not the actions behind the lines.
 */
import { TestBed } from "@angular/core/testing";
import { expect, it } from "vitest";
import type { EventRecord } from "../../../protocol/event-record.ts";
import type { ListedEvent } from "../../core/event-line.ts";
import { RecordingActions } from "../public/recording-actions.ts";
import { EventActions } from "./event-actions.ts";
import { eventLines } from "./event-lines.ts";

const party: EventRecord = { layout: "square", isWatchPartyMode: 1, vodLink: "/film", linkType: "HLS" };
const own = { event: party, isOwn: true, isInRoom: false };
const shows = ["Show recording to everyone", "Show recording to those invited"];

// Each row holds a name for the test, what the menu knows of the event, and the captions expected
// from top to bottom.
it.each<[string, ListedEvent, string[]]>([
  ["to come", { ...own, life: "to come" }, ["Copy Event Link", "Edit Event"]],
  ["on", { ...own, life: "on" }, ["Copy Event Link", "Edit Event", "View Log"]],
  ["over", { ...own, life: "over" }, ["Reschedule Event", "View Log", "Play Watch Party", ...shows]],
  ["over, from within a room", { ...own, life: "over", isInRoom: true }, ["Reschedule Event", "View Log", ...shows]],
  ["somebody else's", { ...own, life: "on", isOwn: false }, ["Copy Event Link"]],
])("the menu of an event that is %s", (_, listed, captions) => {
  // Empty objects will do for the services, since no line is pressed.
  const providers = [EventActions, RecordingActions].map((provide) => ({ provide, useValue: {} }));
  TestBed.configureTestingModule({ providers });
  // eventLines calls inject, which throws outside an injection context.
  const lines = TestBed.runInInjectionContext(eventLines).filter(({ isShown }) => isShown(listed));
  expect(lines.map(({ caption }) => caption)).toEqual(captions);
});
