/*
 * Transcribes one microphone track through one session manager at a time, and passes its texts to
 * the caller. `tokenFetcher` and `tracks` must be set before `startSession`, which throws without
 * them. `provider` is the session that counts now, while `live` also keeps one that was just
 * stopped, so its last words still arrive. Opening, stopping and closing all go through
 * `setOpenStreams`, which tells the listener when the count changes.
 */
import { Service } from "@angular/core";
import type { CaptionSessionConfig } from "../../protocol/rest/caption-calls.ts";
import { type RotatingCallbacks, RotatingSessionManager, type SpeechLog } from "./rotating-sessions.ts";

/** Milliseconds after the end in which the last words may still come. */
const lateTextsMs = 1500;

export const captionSttLogger: SpeechLog = (level, message, ...details) => {
  if (level === "debug") return;
  console[level](`[CC] stt: ${message}`, ...details);
};

/** Transcribes my microphone: one transcription at a time. */
@Service()
export class SpeechService {
  tokenFetcher: (() => Promise<CaptionSessionConfig>) | null = null;
  onStreamCountChange: ((count: number) => void) | null = null;
  tracks: MediaStreamTrack | null = null;
  createProvider = (fetchToken: () => Promise<CaptionSessionConfig>, callbacks: RotatingCallbacks) =>
    new RotatingSessionManager({ fetchToken, log: captionSttLogger }, callbacks);
  provider: RotatingSessionManager | null = null;
  /** Transcriptions whose texts are passed on. */
  readonly live = new Set<RotatingSessionManager>();
  openStreams = 0;

  get streamCount() {
    return this.openStreams;
  }

  /** `onClosed` is called when it ends and nobody stopped it. */
  async startSession(onText: (text: string, isFinal: boolean) => void, onClosed?: () => void) {
    this.stopSession();
    const { tokenFetcher, tracks } = this;
    if (!tokenFetcher) throw new Error("Nothing gives the speech service a token.");
    if (!tracks) throw new Error("No microphone track to transcribe.");
    const provider = this.createProvider(() => tokenFetcher(), {
      onPartial: (text) => {
        if (this.live.has(provider)) onText(text, false);
      },
      onFinal: (text) => {
        if (this.live.has(provider)) onText(text, true);
      },
      onClosed: (reason) => {
        // A session that was stopped or replaced is no longer `provider`, so its end is not
        // reported. `stopSession` clears the field before it calls `stop` for this reason.
        if (this.provider !== provider) return;
        captionSttLogger("warn", reason);
        this.#forget(provider);
        onClosed?.();
      },
    });
    this.provider = provider;
    this.live.add(provider);
    try {
      await provider.start(tracks);
    } catch (error) {
      // The session was stopped or replaced while it was starting, so its failure concerns nobody
      // and the promise resolves.
      if (this.provider !== provider) return;
      this.#forget(provider);
      throw error;
    }
    // If `stopSession` came during the wait, the start has finished after that stop, so the
    // session is stopped once more and the count is left alone.
    if (this.provider === provider) this.setOpenStreams(1);
    else provider.stop();
  }

  stopSession() {
    const { provider } = this;
    if (!provider) return;
    this.provider = null;
    this.setOpenStreams(0);
    provider.stop();
    setTimeout(() => this.live.delete(provider), lateTextsMs);
  }

  async ensureReady() {
    if (!this.tokenFetcher) throw new Error("Speech service has no Gemini token source (tokenFetcher is not set).");
  }

  setOpenStreams(count: number) {
    if (count === this.openStreams) return;
    this.openStreams = count;
    try {
      // A listener that throws is logged here, so `stopSession` still goes on to stop the
      // provider.
      this.onStreamCountChange?.(count);
    } catch (error) {
      console.error("[CC] stt:", error);
    }
  }

  /** Does nothing: a token lives for a minute, and is fetched when it is needed. */
  prefetchNextToken() {}
  preWarm() {}

  #forget(provider: RotatingSessionManager) {
    this.provider = null;
    this.live.delete(provider);
    this.setOpenStreams(0);
  }
}
