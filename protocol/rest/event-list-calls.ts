import * as v from "valibot";
import { eventRecord, recordingVisibility } from "../event-record.ts";
import type { LinkType } from "../party-kinds.ts";
import { anyId, count, instant, shortText } from "../texts.ts";
import { anyone, signedIn } from "./call.ts";

const events = v.array(eventRecord);
const index = count(100_000);
const searched = shortText(200);

/** Most events in one part of a list. */
export const eventsOnPage = 200;
const page = { pageIndex: v.optional(index, 0) };
const ofPage = { hasMore: v.optional(v.boolean(), false) };

const pastEvent = v.object({ event: eventRecord, status: v.nullable(recordingVisibility) });
export interface PastEvent extends v.InferOutput<typeof pastEvent> {}

const eventSearchHit = v.object({
  event: eventRecord,
  typeOfEvent: v.picklist(["Today's Event", "Upcoming Event", "Past Event", "Invitation", "Public Event"]),
  status: v.nullish(recordingVisibility),
  highlightlink: v.nullish(v.string()),
});
export interface EventSearchHit extends v.InferOutput<typeof eventSearchHit> {}

/** The days with events, by the start of each as text: the user's own ones, and those to which they are invited. */
const calendarDots = v.record(v.string(), v.object({ myE: v.boolean(), invE: v.boolean() }));

const calendarRange = v.picklist(["today", "tomorrow", "2day", "date"]);
export type CalendarRange = v.InferOutput<typeof calendarRange>;

/** What studios show live: the kind of event that anybody can find while it runs. */
export const generalEventType = "cricket-studio" satisfies LinkType;

/** Lists of events: dashboard, calendar, search. */
export const eventListCalls = {
  getOnlyMyEvents: signedIn(
    "POST /event/getOnlyMyEvents",
    { startTime: instant, endTime: v.optional(instant), ...page },
    { events, ...ofPage },
  ),
  getMyEvents: signedIn("POST /event/getMyEvents", page, { events, ...ofPage }),
  getMyViewAllEvents: signedIn(
    "POST /event/getMyViewAllEvents",
    {
      pageSize: v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(500)),
      pageIndex: index,
      startTime: instant,
    },
    { events },
  ),
  getInvitationEvents: signedIn("POST /event/getInvitationEvents", {}, { events }),
  getPastEvents: signedIn("POST /event/getMyPastEvents", page, { events: v.array(pastEvent), ...ofPage }),
  getCalendarDots: signedIn(
    "POST /event/getCalendarDots",
    { data: v.object({ startTime: instant, endTime: instant }) },
    { data: calendarDots },
  ),
  /** `customVal` is the local midnight that starts the chosen day, `until` the one after the last day. */
  getCustomCalendarEvents: signedIn(
    "POST /event/getCustomCalendarEvents",
    { data: v.object({ type: calendarRange, customVal: instant, until: v.optional(instant) }) },
    { events },
  ),
  /** `until` is the midnight that ends the user's day. */
  getEventsByName: signedIn(
    "POST /event/getEventsByName",
    { name: searched, until: v.optional(instant) },
    { events: v.array(eventSearchHit) },
  ),
  getAllWatchPartyPastEvent: signedIn(
    "POST /event/getAllWatchPartyPastEvent",
    { text: searched },
    { events: v.array(eventSearchHit) },
  ),
  getPublicWatchParty: signedIn(
    "POST /event/getPublicWatchParty",
    { type: searched },
    { events: v.array(eventSearchHit) },
  ),
  /** For visitors without an account: past matches, coming streams ("future") or running ones ("live"). */
  getHomeScreenPastGames: anyone(
    "POST /event/getHomeScreenPastGames",
    { type: searched, eventavailable: v.picklist(["", "future", "live"]) },
    { events: v.array(eventSearchHit) },
    { forAll: true },
  ),
  pastEventPrivacyUpate: signedIn("POST /event/pastEventPrivacyUpdate", {
    data: v.object({
      eventId: v.number(),
      iswatchpartypublic: v.boolean(),
      linkType: v.nullish(searched),
      status: v.nullable(recordingVisibility),
    }),
  }),
  playHighlightWatchParty: signedIn(
    "POST /event/createWatchpartyHighlight",
    { eventId: v.number(), linkType: v.nullish(searched) },
    { event: eventRecord },
    { once: true },
  ),
  /** The recordings behind a link that this user may see. */
  resolveHighlightLink: signedIn(
    "POST /event/resolveHighlightLink",
    { teamName: searched, highlightKey: anyId },
    { data: events },
  ),
  /** Tells that somebody begins to watch a recording, or stops. */
  playWatchParty: anyone("POST /event/playWatchParty", { eventId: v.number() }),
  stopWatchParty: anyone("POST /event/stopWatchParty", { eventId: v.number() }),
};
