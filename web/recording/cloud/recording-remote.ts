/*
 * Wraps the platform's calls about cloud recordings in methods, most of which unwrap the one field
 * of the answer that callers need. The inherited call makes the request, and no error is caught
 * here, so a failure rejects to the caller.
 */
import { Service } from "@angular/core";
import { recordingCalls, type RecordingShare } from "../../../protocol/rest/recording-calls.ts";
import { Remote } from "../../core/rest/remote.ts";
import { captionsOf } from "./recorded-event.ts";

/** Recordings that the platform keeps. */
@Service()
export class RecordingRemote extends Remote {
  getCloudRecordingDetails = async () => (await this.call(recordingCalls.getCloudRecordingDetails, {})).recordings;
  getSharedRecordingDetails = async () => (await this.call(recordingCalls.getSharedRecordingDetails, {})).recordings;
  /**
   * Parses the caption text as well, so callers receive lines sorted by their place in the video.
   */
  getFileCCFromURL = async (ccFileName: string) =>
    captionsOf((await this.call(recordingCalls.getFileCCFromURL, { ccFileName })).cc);
  deleteRecording = (path: string, fileName: string) => this.call(recordingCalls.deleteRecording, { path, fileName });
  shareCloudRecording = async (recording_id: string, emailList: RecordingShare[]) =>
    (await this.call(recordingCalls.shareRecording, { recording_id, emailList })).emails;
  getSharedToEmails = async (recordingId: string) =>
    (await this.call(recordingCalls.getSharedToEmails, { recordingId })).emails;
  getStorageUsed = async () => (await this.call(recordingCalls.getStorageUsed, {})).size;
}
