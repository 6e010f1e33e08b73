/*
 * Handles the mails that a host sends by hand, and the links that people follow from their mails.
 * Calls of the host go through ownEvent, and those that send also need permission to mail. People
 * who come by a link are known by the access code in it, without an account. The calendar entry is
 * served by a plain route beside the other calls, because it answers with a file.
 */
import type { Hono } from "hono";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import { calendarEntryPath, type registrationMailCalls } from "../../protocol/rest/registration-calls.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import type { Attempts } from "../brakes/attempts.ts";
import { ownEvent } from "../events/event-rights.ts";
import { type EventStore, invitedTo } from "../events/event-store.ts";
import type { Invitations } from "../events/invitations.ts";
import { notProved } from "../outbox/mail-counts.ts";
import type { Outbox } from "../outbox/outbox.ts";
import { Refusal } from "../refusal.ts";
import type { Seal } from "../sealed.ts";
import { senderOf } from "../rest.ts";
import { calendarEntry } from "./calendar-entry.ts";
import type { RegistrationMails } from "./registration-mails.ts";
import { ownCodeOf, type Registrations } from "./registrations.ts";
import type { Reminders } from "./reminders.ts";

/** How often a host may send reminders of one webinar by hand. */
const mostReminders = { person: 5, within: 24 * 60 * 60_000 };
/**
 * Turns the type in the call into the name by which reminders.sendNow knows it.
 */
const reminderKeys = { "24h": "reminder24", "1h": "reminder1", "10m": "reminder10" } as const;

interface MailHandlerParts {
  events: EventStore;
  registrations: Registrations;
  registrationMails: RegistrationMails;
  reminders: Reminders;
  invitations: Invitations;
  outbox: Outbox;
  attempts: Attempts;
}

/** Calls for mails that a host sends by hand, and for what people answer to them. */
export function registrationMailHandlers({
  events,
  registrations,
  registrationMails,
  reminders,
  invitations,
  outbox,
  attempts,
}: MailHandlerParts): RestHandlers<typeof registrationMailCalls, UserRecord> {
  // Both sending calls begin here. Ownership is checked first, so a stranger is refused before
  // anything about the host's mails is told.
  const sendable = (eventId: number, caller: UserRecord) => {
    const event = ownEvent(events.eventById(eventId), caller);
    if (!registrationMails.maySend(event)) throw notProved();
    return event;
  };
  return {
    resendInvitationForWebinar: ({ eventId, toList, ccList, bccList }, caller) => {
      const event = sendable(eventId, caller);
      const invited = invitedTo(event); // people the host has written to; others are invited by the form
      // The set keeps an address that is in several lists from being mailed twice, and the filter
      // drops those whom the host never invited. With a and b in toList, b in ccList and only b
      // invited, b gets one mail.
      const addresses = [...new Set([...toList, ...ccList, ...bccList])].filter((address) => invited.has(address));
      return { sent: invitations.send(event, addresses) };
    },
    sendReminderEmail: async ({ eventId, type }, caller, sender) => {
      const event = sendable(eventId, caller);
      // Stands before the count, so asking for a webinar that is over uses up none of the day's
      // reminders.
      if (event.endTime < Date.now()) throw new Refusal("This webinar is over", 409);
      attempts.expectFrom(sender, `reminders of webinar ${String(eventId)}`, mostReminders);
      return { sent: await reminders.sendNow(event, reminderKeys[type]) };
    },
    getMailState: ({ eventId }, caller) => {
      // Asks for ownership alone, so a host who may not send yet can still see what is waiting.
      const event = ownEvent(events.eventById(eventId), caller);
      return { delivers: outbox.isEmptied, waiting: registrationMails.waiting(event) };
    },
    endReminders: ({ accessCode }, _, sender) => {
      const registration = registrations.byCode(accessCode, sender);
      // Finding a registration isn't enough: the code must be its own one, not the one given to
      // whoever merely typed the address. Spaces around it and small letters don't matter.
      const isOwn = registration && ownCodeOf(registration) === accessCode.trim().toUpperCase(); // not of a stranger
      // An unknown code and one that isn't the person's own get the same answer.
      if (!isOwn) throw new Refusal("This link is no longer valid", 404);
      reminders.end(registration);
      return {};
    },
  };
}

interface CalendarParts {
  events: EventStore;
  registrations: Registrations;
  /**
   * A function, so the address is asked for at each request and not fixed when the route is set
   * up.
   */
  addressOfPlatform: () => string;
  calendarSeal: Seal;
}

/** Serves a webinar for somebody's calendar, by the link in their mail. */
export function serveCalendarEntries(
  app: Hono,
  { events, registrations, addressOfPlatform, calendarSeal }: CalendarParts,
) {
  app.get(`${calendarEntryPath}:accessCode`, (context) => {
    const accessCode = context.req.param("accessCode");
    // There is no signed-in caller here, hence the null; the sender is passed on to the lookup by
    // code.
    const registration = registrations.byCode(accessCode, senderOf(context, null));
    const event = registration && events.eventById(registration.eventId);
    // Also covers a registration whose webinar can't be found.
    if (!event) throw new Refusal("This link is no longer valid", 404);
    // The link in the entry carries the same code that opened it, encoded because it comes
    // straight from the path.
    const link = `${addressOfPlatform()}/home/${event.eventNumber}?accessCode=${encodeURIComponent(accessCode)}`;
    return context.body(calendarEntry(event, link, calendarSeal), 200, {
      "content-type": "text/calendar; charset=utf-8",
      "content-disposition": 'attachment; filename="webinar.ics"',
    });
  });
}
