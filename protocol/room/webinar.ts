import * as v from "valibot";
import { shortText } from "../texts.ts";
import { nothing, request } from "./message.ts";
import { shortId } from "./peer-record.ts";

export const webinar = {
  requests: {
    /** Ends the webinar for everyone. */
    endWebinarEvent: request(),
    /** The key with which my page streams the stage to this platform. It is always the same, and so is the link. */
    getLiveStreamKey: request(nothing, shortText(100)),
  },
  notifications: {
    /** Tells that somebody on the stage lost the connection and is expected back, or is back. */
    presenterAway: v.object({ peerId: shortId, isAway: v.boolean() }),
    /** Told only to the stage. */
    WEBINAR_TIME_WARNING: v.object({ message: v.string(), minutesLeft: v.number() }),
  },
  snapshot: {},
};
