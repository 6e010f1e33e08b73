/*
 * Connects the recording calls and the video route to CloudRecordings. The calls pass on the
 * user's proved address, and CloudRecordings compares it with the owner or holder. The route knows
 * no user and goes by the way it finds at the address in the path.
 */
import type { Hono } from "hono";
import type { recordingCalls } from "../../protocol/rest/recording-calls.ts";
import type { RestHandlers } from "../../protocol/rest/call.ts";
import type { UserRecord } from "../../protocol/user-record.ts";
import { provedEmailOf } from "../accounts/accounts.ts";
import { sendFile } from "../files/send-file.ts";
import { Refusal } from "../refusal.ts";
import type { CloudRecordings } from "./cloud-recordings.ts";

interface RecordingParts {
  recordings: CloudRecordings;
}

/** Recordings belong to the address that their user has proved. */
export const recordingHandlers = ({ recordings }: RecordingParts): RestHandlers<typeof recordingCalls, UserRecord> => ({
  getCloudRecordingDetails: (_, user) => ({ recordings: recordings.mine(provedEmailOf(user)) }),
  getSharedRecordingDetails: (_, user) => ({ recordings: recordings.shared(provedEmailOf(user)) }),
  getFileCCFromURL: ({ ccFileName }, user) => ({ cc: recordings.captions(ccFileName, provedEmailOf(user)) }),
  deleteRecording: ({ path }, user) => {
    // Takes the way's address from a `recordingUrl`: "/recording/file/abc" gives "abc". Without a
    // slash, `lastIndexOf` gives -1 and the whole text is used.
    recordings.delete(path.slice(path.lastIndexOf("/") + 1), provedEmailOf(user));
    return {};
  },
  shareRecording: ({ recording_id, emailList }, user) => ({
    emails: recordings.share(recording_id, provedEmailOf(user), emailList),
  }),
  getSharedToEmails: ({ recordingId }, user) => ({ emails: recordings.sharedTo(recordingId, provedEmailOf(user)) }),
  getStorageUsed: (_, user) => ({ size: recordings.usedBy(provedEmailOf(user)) }),
});

/** Serves videos. Players and downloads send no token, so the video's address is the right to see it. */
export function serveRecordings(app: Hono, { recordings }: RecordingParts) {
  app.get("/recording/file/:address", (context) => {
    const way = recordings.wayAt(context.req.param("address"));
    // A bare "?download" has an empty value, so the test is for undefined, not for truth.
    const isDownload = context.req.query("download") !== undefined;
    // Also the answer when the way exists but its file is gone from the folder.
    if (!way) throw new Refusal("This recording was deleted", 404);
    if (isDownload && !way.download) throw new Refusal("This recording can only be watched", 403);
    return sendFile(context, recordings.pathOf(way), isDownload ? { downloadAs: way.file } : {});
  });
}
