import * as v from "valibot";
import { shortText } from "../texts.ts";
import { nothing, request } from "./message.ts";
import { shortId } from "./peer-record.ts";

export const webinar = {
  requests: {
    /** For everyone. */
    endWebinarEvent: request(),
    /** With it my page streams the stage to this platform: the same key, and so the same link, each time that I ask. */
    getLiveStreamKey: request(nothing, shortText(100)),
  },
  notifications: {
    /** Somebody on the stage lost the connection and is expected back, or is back. */
    presenterAway: v.object({ peerId: shortId, isAway: v.boolean() }),
    /** To the stage alone. */
    WEBINAR_TIME_WARNING: v.object({ message: v.string(), minutesLeft: v.number() }),
  },
  snapshot: {},
};
