import * as v from "valibot";
import { GroupLayout } from "../enumerations.ts";
import { eventRecord } from "../event-record.ts";
import { placeInRoom } from "../room/session.ts";
import { enteredCode, eventNumber, shortText } from "../texts.ts";
import { anyone, signedIn } from "./call.ts";

const eventId = v.number();
const fileName = v.nullish(shortText(1000));

/** Room for two thousand addresses, in two lists. */
const withInvitations = { mostBytes: 1_000_000 };

/** The file name that an event without a banner has. */
export const noBanner = "vimoNoEvent.png";

/** An event as editors send it. Fields that they leave out stay as they are. */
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
  /** `refunds` counts tickets for what doesn't take place now: paid ones, and those that may be. */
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
      /** The access code of somebody who registered for a webinar. It replaces the passcode. */
      accesscode: v.nullish(enteredCode, ""),
      isPreJoin: v.nullish(v.boolean(), false),
      /** The place of somebody who comes back to the running event. It replaces the passcode, too. */
      place: v.nullish(v.pick(placeInRoom, ["peerId", "secret"]), null),
    },
    { event: eventRecord },
  ),
};

/** Forms with the texts `eventId` and a `file`. The reply carries `success`. */
export const eventUploads = {
  uploadImg: "/event/uploadEventImage",
  updateImg: "/event/updateEventImage",
};

/** Where a banner's bytes are: followed by the event's id, and for picture elements by "/" and the banner's name. */
export const eventImagePath = "/event/getImageByEventId/";
