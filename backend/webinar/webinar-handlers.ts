/*
 * Answers the calls of a webinar's page: it checks access codes through the registrations and
 * leaves the calls about documents to their own handlers, which get the remaining parts.
 */
import type { RestHandlers } from "../../protocol/rest/call.ts";
import { guestName } from "../../protocol/rest/registration-calls.ts";
import type { webinarCalls } from "../../protocol/rest/webinar-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { EventStore } from "../events/event-store.ts";
import { type DocumentParts, webinarDocumentHandlers } from "../room/document-calls.ts";
import type { Registrations } from "./registrations.ts";

interface WebinarParts extends DocumentParts {
  events: EventStore;
  registrations: Registrations;
}

/** Calls of pages at a webinar's door, or in it. */
export const webinarHandlers = ({
  events,
  registrations,
  ...ofDocuments
}: WebinarParts): RestHandlers<typeof webinarCalls, UserRecord> => ({
  // The eventId of this call is looked up as an event number, not as the database's id.
  verifyAccessCode: ({ eventId, accessCode }, _, sender) => {
    const event = events.eventByNumber(eventId);
    const attendee = event && registrations.attendeeOf(event, accessCode, sender);
    // Whoever is registered under guestName gets an empty name, as does a code that lets nobody
    // in.
    const name = attendee?.name === guestName ? "" : (attendee?.name ?? "");
    return { valid: attendee !== null, isPresenter: attendee?.isPresenter ?? false, name };
  },
  ...webinarDocumentHandlers(ofDocuments),
});
