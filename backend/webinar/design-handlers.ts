import * as v from "valibot";
import { isPremiumWebinar } from "../../protocol/event-record.ts";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { eventCalls } from "../../protocol/rest/event-calls.ts";
import { eventDesignCalls } from "../../protocol/rest/event-design-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { ownEvent } from "../events/event-rights.ts";
import type { EventStore, StoredEvent } from "../events/event-store.ts";
import { Refusal } from "../refusal.ts";
import { type EventDesigns, sentDesigns } from "./event-designs.ts";
import type { Registrations } from "./registrations.ts";

/** `saveEvent` saves all of a webinar but its documents; `onSaved` hears of it when those are stored too. */
export const designHandlers = (
  events: EventStore,
  designs: EventDesigns,
  registrations: Registrations,
  saveEvent: RestHandlers<typeof eventCalls, UserRecord>["updateMyEventById"],
  onSaved: (before: StoredEvent, event: StoredEvent) => Promise<void>,
): RestHandlers<typeof eventDesignCalls, UserRecord> => ({
  updateWebinarEventById: async (change, caller, sender) => {
    const before = ownEvent(events.eventById(change.event.eventId ?? 0), caller);
    const { eventId } = before;
    const documents = await designs.media.ownedBy(eventId, sentDesigns(change.event));
    const saved = await saveEvent(change, caller, sender);
    designs.keep(eventId, documents);
    designs.media.forgetUnused(eventId, designs.of(eventId) ?? {});
    const event = events.eventById(eventId);
    if (event && isPremiumWebinar(event)) await onSaved(before, event);
    return saved;
  },
  getRegistrationPageData: ({ eventNumber }) => {
    const event = events.eventByNumber(eventNumber);
    if (!event || !isPremiumWebinar(event)) throw new Refusal("There is no such webinar, or it was deleted", 404);
    const page = designs.one(event.eventId, "registrationPageConfig");
    // Its schema leaves out what is nobody's business, such as passcode and addresses.
    return v.parse(eventDesignCalls.getRegistrationPageData.reply, {
      data: { ...event, ticketsSold: registrations.seatsTaken(event.eventId), registrationPageConfig: page },
    });
  },
});
