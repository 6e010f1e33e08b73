import type { Hono } from "hono";
import type { recordingCalls } from "../../protocol/rest/recording-calls.ts";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { sendFile } from "../files/send-file.ts";
import { Refusal } from "../refusal.ts";
import type { CloudRecordings } from "./cloud-recordings.ts";

export const recordingHandlers = (recordings: CloudRecordings): RestHandlers<typeof recordingCalls, UserRecord> => ({
  getCloudRecordingDetails: (_, { email }) => ({ recordings: recordings.mine(email) }),
  getSharedRecordingDetails: (_, { email }) => ({ recordings: recordings.shared(email) }),
  getFileCCFromURL: ({ ccFileName }, { email }) => ({ cc: recordings.captions(ccFileName, email) }),
  deleteRecording: ({ path }, { email }) => {
    recordings.delete(path.slice(path.lastIndexOf("/") + 1), email);
    return {};
  },
  shareRecording: ({ recording_id, emailList }, { email }) => ({
    emails: recordings.share(recording_id, email, emailList),
  }),
  getSharedToEmails: ({ recordingId }, { email }) => ({ emails: recordings.sharedTo(recordingId, email) }),
  getStorageUsed: (_, { email }) => ({ size: recordings.usedBy(email) }),
});

/** Players and downloads send no token: the address says who may. */
export function serveRecordings(app: Hono, recordings: CloudRecordings) {
  app.get("/recording/file/:address", (context) => {
    const way = recordings.wayAt(context.req.param("address"));
    const isDownload = context.req.query("download") !== undefined;
    if (!way) throw new Refusal("This recording is gone", 404);
    if (isDownload && !way.download) throw new Refusal("This recording can only be watched", 403);
    return sendFile(context, recordings.pathOf(way), isDownload ? { downloadAs: way.file } : {});
  });
}
