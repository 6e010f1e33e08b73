import type { TranscriptLine } from "../../../protocol/bridge.ts";
import type { CloudRecording, SharedRecording } from "../../../protocol/rest/recording-calls.ts";

/** A recording that the platform keeps: mine, or one that was shared with me. */
export interface RecordedEventItem {
  recording_id: string;
  /** The address of the video. */
  path: string;
  eventName: string;
  eventId: string;
  startTimeOfRecording: number;
  endTimeOfRecording: number;
  size: number;
  isRecordingContainsCC: boolean;
  /** The name for its captions. */
  fileName: string;
  /** Whether it may be saved. */
  download: boolean;
  /** Who shares it; empty for my own. */
  sharedBy: string;
}

export const recordedEvent = (
  { sharedBy = "", download = true, ...told }: CloudRecording & Partial<SharedRecording>,
  platform: string,
): RecordedEventItem => ({
  recording_id: told.recordingId,
  path: new URL(told.recordingUrl, platform || location.href).href,
  eventName: told.eventName,
  eventId: told.eventId,
  startTimeOfRecording: told.recordingStartTime,
  endTimeOfRecording: told.recordingEndTime,
  size: told.size,
  isRecordingContainsCC: told.isCCAvailable,
  fileName: told.ccFileName,
  download,
  sharedBy,
});

/** Reads a caption file. Each line has speaker, text, time and place in the video, separated by "|". */
export function captionsOf(cc: string): TranscriptLine[] {
  const lines = cc.split(/\r?\n/).map((line) => line.split("|"));
  return lines
    .filter((fields) => fields.length >= 4)
    .map(([speaker = "", text = "", at, t]) => ({
      speaker,
      text,
      at: Number(at) || 0,
      t: Number(t) || 0,
      groupId: "",
      groupName: "",
    }))
    .sort((one, other) => one.t - other.t);
}
