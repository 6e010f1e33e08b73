import { GroupLayout } from "../../protocol/enumerations.ts";
import { demoEventNumber } from "../../protocol/demo-event.ts";
import type { EventRecord } from "../../protocol/event-record.ts";

/** The demo meeting, which belongs to nobody and never ends. It isn't in the database, so nobody can change it. */
export const demoEvent = {
  eventId: 0,
  eventNumber: demoEventNumber,
  userId: 0,
  eventName: "Demo meeting",
  hostName: "Vimo",
  startTime: 0,
  endTime: Number.MAX_SAFE_INTEGER,
  layout: GroupLayout.Square,
  isScheduleMode: 1,
} satisfies EventRecord;
