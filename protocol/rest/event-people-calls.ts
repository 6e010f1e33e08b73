/*
 * Declares the calls around the people of an event: strangers ask to come, the host answers their
 * requests, and the host reads afterwards who attended. Schemas that several calls share are built
 * first, then spread or passed into `anyone` and `signedIn`, which turn them into the body and
 * reply of a `RestCall`. Times in a request are turned into milliseconds while the body is parsed,
 * so handlers receive numbers whichever form was sent.
 */
import * as v from "valibot";
import { flag } from "../enumerations.ts";
import { eventNumber, shortList, shortText } from "../texts.ts";
import { emailAddress } from "../email-address.ts";
import { anyone, signedIn } from "./call.ts";

/**
 * A reply without `isLinkSent` parses as if the link had been mailed, so only an explicit false
 * marks a person as not mailed.
 */
const rsvpReply = v.object({
  eventId: v.number(),
  email: v.string(),
  firstName: v.string(),
  lastName: v.string(),
  companyName: v.string(),
  region: v.string(),
  isVimoUser: v.boolean(),
  isAccepted: v.boolean(),
  isRejected: v.boolean(),
  /** Whether they were mailed the link. Not every platform says it. */
  isLinkSent: v.optional(v.boolean(), true),
});
/**
 * Describes the row after parsing: `isLinkSent` is a plain boolean here, though a handler may omit
 * it.
 */
export interface RsvpReply extends v.InferOutput<typeof rsvpReply> {}

/** One person's stay in one run of an event. */
const participantLogRecord = v.object({
  peerName: v.string(),
  eventJoinDateTime: v.number(),
  eventLeftDateTime: v.number(),
  /** How long each of their stays was: `["12m 5s","3m 10s"]`. */
  durationList: v.string(),
  wasHost: flag,
  iskickout: flag,
  totalHandRaised: v.number(),
});
export interface ParticipantLogRecord extends v.InferOutput<typeof participantLogRecord> {}

/** One run of an event. */
const occurrenceLogRecord = v.object({
  eventId: v.number(),
  eventName: v.string(),
  eventDate: v.number(),
  eventStartTime: v.number(),
  eventEndTime: v.number(),
  eventDuration: v.string(),
});
export interface OccurrenceLogRecord extends v.InferOutput<typeof occurrenceLogRecord> {}

/**
 * Spreads the entries of a run, so a field added there reaches the export as well.
 */
const occurrenceExportRecord = v.object({
  ...occurrenceLogRecord.entries,
  peerLogs: v.array(participantLogRecord),
});
export interface OccurrenceExportRecord extends v.InferOutput<typeof occurrenceExportRecord> {}

/**
 * The body for accepting, rejecting and cancelling. `eventId` is a number here, while the call
 * that lists the replies checks the same name with `eventNumber`.
 */
const asker = { eventId: v.number(), email: shortText(254) };
/**
 * Deciding on one person answers with a list of the same shape as reading the replies, not with a
 * single row.
 */
const replies = { rsvpData: v.array(rsvpReply) };
/**
 * `getPeerLog` returns these rows under `data`, the other logs under `event`.
 */
const participants = v.array(participantLogRecord);
/** A time in milliseconds, or as a text such as "2021-10-14 07:08:29" in UTC. */
const instant = v.pipe(
  v.union([v.number(), shortText(50)]),
  v.transform((at) => (typeof at === "number" ? at : Date.parse(at.trim().replace(" ", "T") + "Z"))),
  v.number("Give a date and a time"),
  v.minValue(0),
  v.maxValue(Date.UTC(10_000, 0)), // "always"
);
/**
 * "2021-10-14 07:08:29" becomes "2021-10-14T07:08:29Z" and then 1634195309000. Text that is no
 * date gives NaN, which the number check after the transform refuses. `getPeerLog` must spread
 * this before its own `eventid`, as the later key wins.
 */
const stretch = { eventid: v.number(), joindatetime: instant, enddatetime: instant };

/**
 * Trimming comes before the length check, so outer spaces don't count. Spaces alone become an
 * empty text, which passes here; only `firstName` adds a check that refuses it.
 */
const word = v.pipe(v.string(), v.trim(), v.maxLength(100, "Use fewer letters"));

/** Who asks to come, and who was there. Except for asking, this is for the event's host. */
export const eventPeopleCalls = {
  askForInvitation: anyone("POST /event/askForInvitation", {
    eventNumber,
    firstName: v.pipe(word, v.nonEmpty("Enter your name")),
    lastName: word,
    email: emailAddress,
    companyName: word,
    region: word,
  }),
  /** The event that somebody is about to ask for. */
  getRequestedEvent: anyone(
    "POST /event/getRequestedEvent",
    { eventNumber },
    { eventName: v.string(), hostName: v.string(), startTime: v.nullable(v.number()) },
  ),
  getWatchPartyRsvpReplies: signedIn("POST /event/getWatchPartyRsvpReplies", { eventId: eventNumber }, replies),
  acceptWatchPartyRsvpReply: signedIn("POST /event/acceptWatchPartyRsvpReply", asker, replies),
  rejectWatchPartyRsvpReply: signedIn("POST /event/rejectWatchPartyRsvpReply", asker, replies),
  cancelWatchPartyRsvpReply: signedIn("POST /event/cancelWatchPartyRsvpReply", asker, replies),
  sendEmailToRsvpReply: signedIn(
    "POST /event/sendEmailToRsvpReply",
    { eventId: v.number(), emailsData: shortList(v.object({ id: shortText(254), isVimoUser: v.boolean() }), 2000) },
    {},
    { mostBytes: 500_000, once: true },
  ),
  getEventLog: signedIn(
    "POST /event/getEventLogByEventNumber",
    { eventid: eventNumber },
    { data: v.array(occurrenceLogRecord) },
  ),
  getPeerLog: signedIn(
    "POST /event/getEventPeerLogByEventNumber",
    { ...stretch, eventid: eventNumber },
    { data: participants },
  ),
  getPastEventTableLog: signedIn("POST /event/getPastEventTableLog", stretch, { event: participants }),
  findOccurrenceParticipants: signedIn(
    "POST /event/findOccurrenceParticipants",
    { peername: shortText(200), ...stretch },
    { event: participants },
  ),
  getViewPastEventTableLog: signedIn(
    "POST /event/getViewPastEventTableLog",
    { eventid: eventNumber },
    { event: participants },
  ),
  getParticipantExportLogs: signedIn(
    "POST /event/getEventExcelLogByEventNumber",
    { eventid: v.number() },
    { data: v.array(occurrenceExportRecord) },
  ),
};
