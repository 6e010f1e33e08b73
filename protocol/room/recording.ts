import * as v from "valibot";
import { RecordAccessRole } from "../enumerations.ts";
import { nothing, request } from "./message.ts";
import { shortId } from "./peer-record.ts";

const count = { totalRecordCount: v.number() };
const access = v.enum(RecordAccessRole);

export const recording = {
  requests: {
    enableRecording: request(nothing, nothing, count),
    disableRecording: request(nothing, nothing, count),
    recordAccessRequest: request(),
    cancleRecordAccessRequest: request(),
    recordHostAccess: request(
      v.object({ toggleButton: v.boolean(), value: v.union([access, v.boolean(), v.number()]) }),
    ),
    recordAllow: request(v.object({ id: shortId, value: access, notificationID: v.optional(v.string()) })),
  },
  notifications: {
    recordAllow: v.object({ value: access }),
    recordHostAccess: v.object({ value: v.union([access, v.boolean(), v.number()]) }),
    recordingStarted: v.object({ peerId: shortId, ...count }),
    recordingStopped: v.object({ peerId: shortId, ...count }),
    newRecordAccessRequest: v.object({ peerId: shortId }),
    recordAccessRequestCancelled: v.object({ peerId: shortId }),
  },
  snapshot: { isRecordPermission: v.boolean(), totalRecordCount: v.number() },
};
