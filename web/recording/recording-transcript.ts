import type { TranscriptLine } from "../../protocol/bridge.ts";
import { desktopBridge } from "../core/bridge.ts";
import type { VideoClock } from "./video-clock.ts";

export interface HeardCaption {
  /** The id of the sentence, which grows from one caption to the next. */
  id: string;
  speakerId: string;
  speaker: string;
  text: string;
  isFinal: boolean;
  groupId: string;
  groupName: string;
}

/** Milliseconds without a word after which a new sentence begins. */
const longestSilence = 30_000;

/** The transcript of a running recording, timed by its video. */
export class RecordingTranscript {
  readonly #clock: VideoClock;
  /** Empty while nothing is recorded. */
  #recordingId = "";
  /**
   * The current sentence of each speaker. It is written when it is complete or cut short, and stands where it began.
   * `t` is when it began, and `heardAt` when it was last heard, both in the video.
   */
  readonly #utterances = new Map<string, { caption: HeardCaption; at: number; t: number; heardAt: number }>();
  #pendingTranscript: TranscriptLine[] = [];
  #transcriptQueue = Promise.resolve();

  constructor(clock: VideoClock) {
    this.#clock = clock;
  }

  begin(recordingId: string) {
    this.#recordingId = recordingId;
  }

  end() {
    this.#recordingId = "";
    this.#pendingTranscript = [];
    this.#utterances.clear();
  }

  noteCaption(caption: HeardCaption) {
    if (!this.#recordingId || this.#clock.pausedAt) return;
    const { id, speakerId } = caption;
    const before = this.#utterances.get(speakerId);
    const known = before?.caption.id === id ? before : undefined;
    if (before && !known) this.#write(speakerId); // its end came while the room was gone
    const at = Date.now();
    const heardAt = this.#clock.videoTime(at);
    const begun = known && heardAt - known.heardAt < longestSilence ? known : { at, t: heardAt };
    this.#utterances.set(speakerId, { ...begun, caption, heardAt });
    if (caption.isFinal) this.#write(speakerId);
  }

  /** Writes everybody's unfinished sentences as they are. */
  clearUtteranceStarts() {
    for (const speakerId of [...this.#utterances.keys()]) this.#write(speakerId);
  }

  #write(speakerId: string) {
    const utterance = this.#utterances.get(speakerId);
    this.#utterances.delete(speakerId);
    if (!utterance) return;
    const { caption, at, t } = utterance;
    const { speaker, groupId, groupName } = caption;
    const text = caption.text.trim();
    if (text) this.#pendingTranscript.push({ t, at, speaker: speaker || "Speaker", text, groupId, groupName });
  }

  /** Writes what was said since the last time. Resolves when that is done. */
  flushTranscript() {
    const recordingId = this.#recordingId;
    const lines = this.#pendingTranscript;
    if (!recordingId || !lines.length) return this.#transcriptQueue;
    this.#pendingTranscript = [];
    this.#transcriptQueue = this.#transcriptQueue.then(async () => {
      try {
        await desktopBridge()?.appendRecordingTranscript(recordingId, lines);
      } catch (error) {
        console.error("Could not save captions for the recording", error);
      }
    });
    return this.#transcriptQueue;
  }
}
