import type { TranscriptLine } from "../../protocol/bridge.ts";
import { desktopBridge } from "../core/bridge.ts";
import type { VideoClock } from "./video-clock.ts";

export interface HeardCaption {
  speakerId: string;
  speaker: string;
  text: string;
  isFinal: boolean;
  groupId: string;
  groupName: string;
}

/** After so long, what is said is another sentence. */
const longestSentence = 30_000;

/** What is said while a recording runs, timed by its video. */
export class RecordingTranscript {
  readonly #clock: VideoClock;
  /** Empty while nothing is recorded. */
  #recordingId = "";
  /** By speaker: a sentence is known when it is whole, and stands where it began. */
  readonly #utteranceStarts = new Map<string, number>();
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
    this.clearUtteranceStarts();
  }

  noteCaption({ speakerId, speaker, text: heard, isFinal, groupId, groupName }: HeardCaption) {
    if (!this.#recordingId || this.#clock.pausedAt) return;
    const now = Date.now();
    const begun = this.#utteranceStarts.get(speakerId) ?? 0;
    const at = now - begun < longestSentence ? begun : now;
    if (!isFinal) {
      this.#utteranceStarts.set(speakerId, at);
      return;
    }
    this.#utteranceStarts.delete(speakerId);
    const text = heard.trim();
    const t = this.#clock.videoTime(at);
    if (text) this.#pendingTranscript.push({ t, at, speaker: speaker || "Speaker", text, groupId, groupName });
  }

  clearUtteranceStarts() {
    this.#utteranceStarts.clear();
  }

  /** Hands over what was said since the last time. Resolves when all of it is written. */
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
