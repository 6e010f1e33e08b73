import type { Hono } from "hono";
import type { recordingCalls } from "../../protocol/rest/recording-calls.ts";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { addressOf } from "../accounts/accounts.ts";
import { sendFile } from "../files/send-file.ts";
import { Refusal } from "../refusal.ts";
import type { CloudRecordings } from "./cloud-recordings.ts";

interface RecordingParts {
  recordings: CloudRecordings;
}

/** Recordings belong to the address that is a user's own. */
export const recordingHandlers = ({ recordings }: RecordingParts): RestHandlers<typeof recordingCalls, UserRecord> => ({
  getCloudRecordingDetails: (_, user) => ({ recordings: recordings.mine(addressOf(user)) }),
  getSharedRecordingDetails: (_, user) => ({ recordings: recordings.shared(addressOf(user)) }),
  getFileCCFromURL: ({ ccFileName }, user) => ({ cc: recordings.captions(ccFileName, addressOf(user)) }),
  deleteRecording: ({ path }, user) => {
    recordings.delete(path.slice(path.lastIndexOf("/") + 1), addressOf(user));
    return {};
  },
  shareRecording: ({ recording_id, emailList }, user) => ({
    emails: recordings.share(recording_id, addressOf(user), emailList),
  }),
  getSharedToEmails: ({ recordingId }, user) => ({ emails: recordings.sharedTo(recordingId, addressOf(user)) }),
  getStorageUsed: (_, user) => ({ size: recordings.usedBy(addressOf(user)) }),
});

/** Serves videos. Players and downloads send no token, so the video's address is the right to see it. */
export function serveRecordings(app: Hono, { recordings }: RecordingParts) {
  app.get("/recording/file/:address", (context) => {
    const way = recordings.wayAt(context.req.param("address"));
    const isDownload = context.req.query("download") !== undefined;
    if (!way) throw new Refusal("This recording is gone", 404);
    if (isDownload && !way.download) throw new Refusal("This recording can only be watched", 403);
    return sendFile(context, recordings.pathOf(way), isDownload ? { downloadAs: way.file } : {});
  });
}
