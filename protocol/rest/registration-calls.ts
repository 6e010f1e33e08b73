import * as v from "valibot";
import { flag } from "../enumerations.ts";
import { emailAddress } from "../email-address.ts";
import { between, ofRows, rowsAfter, shortText } from "../texts.ts";
import { anyone, signedIn } from "./call.ts";

const eventId = v.number();
const registrationId = v.number();

const answer = v.union([
  v.pipe(v.string(), v.maxLength(1000, "Use at most 1000 letters in an answer")),
  between(-1e15, 1e15),
  v.null(),
  v.pipe(v.array(v.pipe(v.string(), v.maxLength(1000))), v.maxLength(100)),
]);

/** The most fields of a form. The email address comes with its answers even if no field asks for it. */
export const mostFormFields = 200;
/** Answers by the labels of the form's fields. */
const registrationAnswers = v.pipe(v.record(shortText(500), answer), v.maxEntries(mostFormFields + 1));
export type RegistrationAnswers = v.InferOutput<typeof registrationAnswers>;

export const registrationStatuses = ["pending", "confirmed", "paid", "rejected", "cancelled"] as const;

/** Calls for visitors of a registration page. */
export const registerCalls = {
  registerForWebinar: anyone(
    "POST /webinar/register",
    {
      eventid: eventId,
      responses: registrationAnswers,
      marketingConsent: v.optional(v.boolean(), false),
      /** The address has a place already: only it is looked up, and nobody is registered. */
      isReturning: v.optional(v.boolean(), false),
    },
    {
      registration: v.object({
        /** Absent where the code only comes by mail. */
        accessCode: v.nullish(v.string()),
        /** Whether that mail has to wait, as the host's address isn't verified. */
        isMailHeld: v.optional(v.boolean(), false),
        /** The page where the ticket is paid. */
        paymentUrl: v.nullish(v.string()),
        requiresPayment: v.optional(v.boolean(), false),
      }),
      message: v.optional(v.string(), ""),
      /** The times, beside a code: the host may have moved the webinar while the form stood open. */
      startTime: v.exactOptional(v.number()),
      endTime: v.exactOptional(v.number()),
    },
    { mostBytes: 200_000, once: true },
  ),
  /** `sessionId` is the secret in the address to which the checkout leads back. */
  getRegistrationConfirmation: anyone(
    "GET /webinar/registration-success/:sessionId",
    { sessionId: v.pipe(v.string(), v.maxLength(200)) },
    {
      /** "confirmed" once the ticket is paid. */
      status: v.string(),
      accessCode: v.nullish(v.string()),
      eventName: v.nullish(v.string()),
      eventNumber: v.nullish(v.string()),
      eventPass: v.nullish(v.string()),
      /** Milliseconds since 1970. */
      startTime: v.nullish(v.number()),
      endTime: v.nullish(v.number()),
    },
  ),
};

const attendee = v.object({
  id: v.number(),
  registration_id: v.number(),
  full_name: v.string(),
  email: v.string(),
  price: v.nullish(v.union([v.number(), v.string()])),
  currency: v.nullish(v.string()),
  role: v.picklist(["presenter", "attendee"]),
  status: v.picklist(registrationStatuses),
  payment_method: v.nullish(v.string()),
  transaction_id: v.nullish(v.string()),
  /** Whether their checkout is over, but nobody could ask yet whether they have paid. */
  is_unclear: v.optional(v.boolean(), false),
  /** Milliseconds since 1970. */
  registered_at: v.number(),
  access_code: v.nullish(v.string()),
  responses: registrationAnswers,
});
export interface AttendeeEntry extends v.InferOutput<typeof attendee> {}

const decided = { attendee: v.object({ accessCode: v.nullish(v.string()) }), message: v.optional(v.string(), "") };
/** The webinar's presenters afterwards: addresses joined by commas. */
const presenters = { presenterInviteList: v.string() };

export const mostImported = 5000;
/** The name of somebody of whom a list has only the address. */
export const guestName = "Guest Attendee";
const addresses = v.pipe(v.array(emailAddress), v.maxLength(mostImported));

/** Calls for a host about people who have registered. */
export const attendeeCalls = {
  getAttendees: signedIn(
    "POST /webinar/getAttendees",
    { eventid: eventId, ...rowsAfter },
    { attendees: v.array(attendee), ...ofRows },
  ),
  approveAttendee: signedIn("POST /webinar/approveAttendee", { registrationId }, decided),
  rejectAttendee: signedIn(
    "POST /webinar/reject-attendee",
    { registrationId, reason: v.pipe(v.string(), v.maxLength(1000, "Use at most 1000 letters for the reason")) },
    decided,
  ),
  promoteAttendee: signedIn("POST /webinar/promoteAttendee", { registrationId, eventId }, presenters),
  downgradeAttendee: signedIn("POST /webinar/downgradeAttendee", { registrationId, eventId }, presenters),
  importAttendees: signedIn(
    "POST /webinar/importAttendees",
    {
      eventId,
      attendees: v.pipe(
        v.array(v.object({ name: v.pipe(v.string(), v.trim(), v.maxLength(200)), email: shortText(1000) })),
        v.maxLength(mostImported, `Import at most ${String(mostImported)} people at once`),
      ),
    },
    {
      results: v.object({
        successCount: v.number(),
        failedCount: v.number(),
        errors: v.array(v.object({ email: v.string(), reason: v.string() })),
      }),
    },
    { mostBytes: 3_000_000, once: true },
  ),
};

/** Calls for mails that a host sends by hand. */
export const registrationMailCalls = {
  resendInvitationForWebinar: signedIn(
    "POST /event/resendInvitationForWebinar",
    { eventId, toList: addresses, ccList: addresses, bccList: addresses },
    { sent: v.number() },
    { mostBytes: 2_000_000, once: true },
  ),
  sendReminderEmail: signedIn(
    "POST /event/sendReminderEmail",
    { eventId, type: v.picklist(["24h", "1h", "10m"]) },
    { sent: v.number() },
    { once: true },
  ),
  /** Whether mails leave the platform, and how many of this webinar still wait. */
  getMailState: signedIn("GET /webinar/mailState/:eventId", { eventId }, { delivers: flag, waiting: v.number() }),
  /** Ends the reminders of one webinar for somebody who registered. */
  endReminders: anyone("POST /webinar/endReminders", { accessCode: v.pipe(v.string(), v.maxLength(100)) }),
};

/** Where a webinar's calendar entry is, followed by an access code. */
export const calendarEntryPath = "/webinar/calendar/";
