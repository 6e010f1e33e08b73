import * as v from "valibot";
import { emailAddress } from "../email-address.ts";
import { shortText } from "../texts.ts";
import { signedIn } from "./call.ts";

const recording = {
  recordingId: v.string(),
  /** Where the video is. Whoever knows the address may watch; "?download" saves it, where that is allowed. */
  recordingUrl: v.string(),
  eventName: v.string(),
  eventId: v.string(),
  recordingStartTime: v.number(),
  recordingEndTime: v.number(),
  /** In bytes. */
  size: v.number(),
  isCCAvailable: v.boolean(),
  /** The name of the captions for `getFileCCFromURL`. */
  ccFileName: v.string(),
};
const cloudRecording = v.object(recording);
const sharedRecording = v.object({ ...recording, sharedBy: v.string(), download: v.boolean() });
export interface CloudRecording extends v.InferOutput<typeof cloudRecording> {}
export interface SharedRecording extends v.InferOutput<typeof sharedRecording> {}

const recordingShare = v.object({ email: emailAddress, download_access: v.boolean() });
export interface RecordingShare extends v.InferOutput<typeof recordingShare> {}

const fileName = shortText(1000);
const emails = { emails: v.array(v.string()) };

/** Recordings that the platform keeps. */
export const recordingCalls = {
  getCloudRecordingDetails: signedIn("GET /recording/mine", {}, { recordings: v.array(cloudRecording) }),
  getSharedRecordingDetails: signedIn("GET /recording/shared", {}, { recordings: v.array(sharedRecording) }),
  /** A line for each caption: speaker, text, when it was said and how far into the recording, separated by "|". */
  getFileCCFromURL: signedIn("POST /recording/captions", { ccFileName: fileName }, { cc: v.string() }),
  deleteRecording: signedIn("POST /recording/deleteRecording", { path: fileName, fileName }, {}, { once: true }),
  /** Shares a recording. The reply has the addresses that can watch it now. Sharing again changes what they may do. */
  shareRecording: signedIn(
    "POST /recording/shareRecording",
    {
      recording_id: fileName,
      emailList: v.pipe(v.array(recordingShare), v.maxLength(100, "Share with up to 100 people at once")),
    },
    emails,
  ),
  getSharedToEmails: signedIn("POST /recording/sharedTo", { recordingId: fileName }, emails),
  getStorageUsed: signedIn("GET /recording/storage", {}, { size: v.number() }),
};
