import * as v from "valibot";
import { GroupLayout } from "../enumerations.ts";
import { eventRecord } from "../event-record.ts";
import { placeInRoom } from "../room/session.ts";
import { enteredCode, eventNumber, shortText } from "../texts.ts";
import { anyone, signedIn } from "./call.ts";

const eventId = v.number();
const fileName = v.nullish(shortText(1000));

/** Two thousand people are invited, and named in two lists. */
const withInvitations = { mostBytes: 1_000_000 };

/** What an event without a banner answers in place of a file name. */
export const noBanner = "vimoNoEvent.png";

/** What an editor of events sends: fields that it leaves out stay as they are. */
export const changedEvent = v.object({ ...eventRecord.entries, layout: v.exactOptional(v.enum(GroupLayout)) });

/** Making, changing and entering events. */
export const eventCalls = {
  generateEventDetails: signedIn(
    "POST /event/generateEventDetail",
    {},
    { eventNumber: v.string(), eventPass: v.string() },
  ),
  verifyCustomEventId: signedIn("POST /event/checkEventNumberExists", { eventNumber }, { exist: v.boolean() }),
  createMyEvent: signedIn(
    "POST /event/createEvent",
    { event: eventRecord, img: fileName },
    { event: eventRecord },
    withInvitations,
  ),
  updateMyEventById: signedIn(
    "POST /event/updateEventById",
    { event: changedEvent, editImg: v.nullish(v.boolean()), imgFile: fileName },
    { event: eventRecord },
    withInvitations,
  ),
  getMyEventsById: signedIn("POST /event/getEventById", { eventId }, { event: v.nullable(eventRecord) }),
  getEventByEventNumber: signedIn(
    "POST /event/getEventByEventNumber",
    { eventnumber: eventNumber },
    { event: eventRecord },
  ),
  /** `refunds` counts tickets that are paid, or may be, for what doesn't take place now. */
  deleteMyEventById: signedIn(
    "POST /event/deleteEventById",
    { eventId },
    { refunds: v.optional(v.number(), 0) },
    { once: true },
  ),
  deleteMyEventImageById: signedIn("POST /event/deleteEventImageById", { eventId }),
  getImagePathByEventId: anyone("POST /event/getImagePathByEventId", { eventId }, { imagePath: v.string() }),
  roomJoinVerify: anyone(
    "POST /event/roomJoinVerify",
    {
      eventnumber: eventNumber,
      eventpass: v.nullish(enteredCode, ""),
      /** Of who registered for a webinar: it takes the place of the passcode. */
      accesscode: v.nullish(enteredCode, ""),
      isPreJoin: v.nullish(v.boolean(), false),
      /** Of who comes back to the running event: it takes the place of the passcode too. */
      place: v.nullish(v.pick(placeInRoom, ["peerId", "secret"]), null),
    },
    { event: eventRecord },
  ),
};

/** Forms with a file: `file` and `eventId`. The reply carries `success`. */
export const eventUploads = {
  uploadImg: "/event/uploadEventImage",
  updateImg: "/event/updateEventImage",
};

/** A banner's bytes: GET, followed by the event's id, and for picture elements by "/" and the banner's name. */
export const eventImagePath = "/event/getImageByEventId/";
