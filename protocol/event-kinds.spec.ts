/*
 * Checks both answers drawn from an event's flags: the kind is the first flag on in the table's
 * order, while the room passes over kinds run as ordinary meetings. Schedule with trivia is
 * therefore a Schedule in a Trivia room.
 */
import { expect, it } from "vitest";
import { EventKind } from "./enumerations.ts";
import { eventKindOf, roomModeOf } from "./event-kinds.ts";
import type { EventRecord } from "./event-record.ts";

const { Schedule, Rapid, Normal, Gaming, Trivia, Webinar } = EventKind;

it.each<[event: Partial<EventRecord>, kind: EventKind, room: EventKind]>([
  [{}, Schedule, Normal],
  [{ isRapidEvent: 1 }, Rapid, Normal],
  [{ isWebinarMode: true, isPaid: true }, Webinar, Webinar],
  [{ isScheduleMode: true, isTriviaMode: true }, Schedule, Trivia],
  [{ isTournamentMode: true, isGamingMode: true }, Gaming, Gaming],
])("knows the kind of %o", (event, kind, room) => {
  expect([eventKindOf(event as EventRecord), roomModeOf(event as EventRecord)]).toEqual([kind, room]);
});
