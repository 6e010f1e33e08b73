import * as v from "valibot";
import { RecordAccessRole } from "../enumerations.ts";
import { anyId, count } from "../texts.ts";
import { nothing, request, requestUpTo } from "./message.ts";
import { shortId } from "./peer-record.ts";

const counted = { totalRecordCount: v.number() };
const access = v.enum(RecordAccessRole);
/** Whoever records. Left out for a webinar's audience, which doesn't know people. */
const recorder = v.object({ peerId: v.optional(shortId), ...counted });

export const recording = {
  requests: {
    enableRecording: request(nothing, nothing, counted),
    disableRecording: request(nothing, nothing, counted),
    /** Few of them, as they interrupt the hosts. */
    recordAccessRequest: requestUpTo({ times: 5 })(),
    cancleRecordAccessRequest: request(),
    /** Lets everybody record, or only hosts and presenters. */
    recordHostAccess: request(v.object({ toggleButton: v.boolean(), value: v.union([access, v.boolean(), count(1)]) })),
    /** Lets one person record, or not. */
    recordAllow: request(v.object({ id: shortId, value: access, notificationID: v.optional(anyId) })),
  },
  notifications: {
    recordAllow: v.object({ value: access }),
    recordHostAccess: v.object({ value: v.union([access, v.boolean(), v.number()]) }),
    recordingStarted: recorder,
    recordingStopped: recorder,
    newRecordAccessRequest: v.object({ peerId: shortId }),
    /** A request was withdrawn or answered, so nothing is left to decide. */
    recordAccessRequestCancelled: v.object({ peerId: shortId, recRole: access }),
  },
  snapshot: { isRecordPermission: v.boolean(), totalRecordCount: v.number() },
};
