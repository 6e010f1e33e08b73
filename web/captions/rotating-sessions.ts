/*
 * Keeps one transcription going over a row of sessions: a second session is opened before the
 * current one reaches its limit, both hear the same sound for a while, and then the second takes
 * over. `current` and `next` hold these two roles, and the hooks pass on texts only from sessions
 * that count, so the overlap isn't written twice. `armRotation` leads to `rotate`, then to
 * `cutover`, which arms the timer again. After the waits in `start` and `rotate` the state is
 * checked anew, because the transcription may have been stopped meanwhile.
 */
import type { CaptionSessionConfig } from "../../protocol/rest/caption-calls.ts";
import { CaptionAudioCapture } from "./audio-capture.ts";
import { type LiveSessionHooks, LiveTranscriptionSession } from "./live-session.ts";

export type SpeechLog = (level: "info" | "warn" | "debug", message: string, details?: unknown) => void;

interface SpeechTimers {
  setTimeout(run: () => void, milliseconds: number): unknown;
  clearTimeout(timer: unknown): void;
  setInterval(run: () => void, milliseconds: number): unknown;
  clearInterval(timer: unknown): void;
}

/**
 * The global functions are called by name inside arrows: browsers refuse their timers when these
 * are called as methods of another object.
 */
export const defaultSpeechTimers: SpeechTimers = {
  setTimeout: (run, milliseconds) => setTimeout(run, milliseconds),
  clearTimeout: (timer) => clearTimeout(timer as number),
  setInterval: (run, milliseconds) => setInterval(run, milliseconds),
  clearInterval: (timer) => clearInterval(timer as number),
};

const defaults = {
  /** The service ends a session after this time. */
  hardLimitMs: 600_000,
  /** How long before that the next one is opened. */
  rotateBeforeMs: 90_000,
  /** How long both sessions hear the speaker: this time, then until a pause, but at most `maxOverlapMs`. */
  minOverlapMs: 2000,
  maxOverlapMs: 30_000,
  pollMs: 200,
  /** How long to wait for the last words after the end. */
  flushMs: 800,
};

export interface RotatingOptions extends Partial<typeof defaults> {
  fetchToken: () => Promise<CaptionSessionConfig>;
  log?: SpeechLog;
  timers?: SpeechTimers;
  now?: () => number;
  openSession?: (
    id: string,
    config: CaptionSessionConfig,
    hooks: LiveSessionHooks,
  ) => Promise<LiveTranscriptionSession>;
  createAudio?: (onChunk: (samples: Int16Array) => void) => Pick<CaptionAudioCapture, "start" | "stop">;
}

export interface RotatingCallbacks {
  onPartial(text: string): void;
  onFinal(text: string): void;
  /** Called when the transcription ends without being stopped. */
  onClosed(reason: string): void;
}

const goingAway = "the service ends the session";
/**
 * 1011 with "crash" gives "code 1011: crash"; no code and no reason give "code n/a".
 */
const codeAndReason = (code: number | undefined, reason: string) =>
  `code ${String(code || "n/a")}${reason && `: ${reason}`}`;

/** Transcribes one person without a gap, though each session with the service ends after a while. */
export class RotatingSessionManager {
  readonly o: Required<Omit<RotatingOptions, keyof typeof defaults>>;
  readonly cfg: typeof defaults;
  readonly cb: RotatingCallbacks;
  /** The session whose texts are delivered. */
  current: LiveTranscriptionSession | null = null;
  /** The session that hears the same sound, and will take over. */
  next: LiveTranscriptionSession | null = null;
  /**
   * True while a standby is being opened. `next` is still null in that time, so this alone keeps a
   * second one from being opened.
   */
  rotating = false;
  /** The session that the service is about to end, while its replacement opens. */
  goAwayFrom: LiveTranscriptionSession | null = null;
  audio: Pick<CaptionAudioCapture, "start" | "stop"> | null = null;
  counter = 0;
  stopped = false;
  rotationTimer: unknown = null;
  boundaryTimer: unknown = null;
  flushTimer: unknown = null;
  /** Sessions that may still write their last words. */
  readonly flushing = new Set<LiveTranscriptionSession>();

  /**
   * Given options come last and replace the defaults, even if their value is undefined. Leave an
   * option out to get its default.
   */
  constructor(options: RotatingOptions, callbacks: RotatingCallbacks) {
    this.o = {
      log: () => {},
      timers: defaultSpeechTimers,
      now: Date.now,
      openSession: (id, config, hooks) => LiveTranscriptionSession.open(id, config, hooks),
      createAudio: (onChunk) => new CaptionAudioCapture(onChunk),
      ...options,
    };
    this.cfg = { ...defaults, ...options };
    this.cb = callbacks;
  }

  readonly hooks: LiveSessionHooks = {
    onPartial: (session, text) => {
      if (this.isSurfaced(session)) this.cb.onPartial(text);
    },
    onFinal: (session, text) => {
      if (this.isSurfaced(session)) this.cb.onFinal(text);
    },
    onClose: (session, code, reason, wasActive) => {
      // Must come before the session is removed from `flushing` or replaced as `current`, since
      // `isSurfaced` looks at both.
      if (this.isSurfaced(session)) this.#settle(session);
      this.flushing.delete(session);
      if (this.stopped) return;
      if (session === this.next) {
        this.o.log("warn", `the standby closed (code ${String(code || "n/a")}); keeping the current one`);
        this.next = null;
        this.clearBoundaryTimer();
      }
      // Only the sudden end of the current session needs an answer. `wasActive` is false when the
      // end was asked for.
      if (session !== this.current || !wasActive) return;
      const afterSeconds = Math.round((this.o.now() - session.startedAt) / 1000);
      this.o.log("warn", `session ${session.id} closed unexpectedly`, { code, reason, afterSeconds });
      // The standby has heard the same sound since it opened, so it can go on at once. Without an
      // active one the transcription ends.
      if (this.next?.status === "active") {
        this.o.log("warn", `standby ${this.next.id} takes over`);
        this.clearBoundaryTimer();
        this.current = this.next;
        this.next = this.goAwayFrom = null;
        this.armRotation();
      } else this.#giveUp(`Gemini closed the session (${codeAndReason(code, reason)})`);
    },
    onGoAway: (session, timeLeftMs) => {
      this.o.log("warn", `session ${session.id} will be ended by the service`, { timeLeftMs });
      // A notice for the standby or for a session already replaced changes nothing.
      if (this.stopped || session !== this.current) return;
      // Remembered for a `rotate` that is already waiting: it then switches as soon as its standby
      // is open, not at a pause.
      this.goAwayFrom = session;
      if (this.next?.status === "active") {
        this.clearBoundaryTimer();
        this.cutover(session, this.next, true, goingAway);
      } else if (!this.rotating) void this.rotate();
    },
  };

  /** Starts to transcribe a track. Resolves when the first session is accepted. */
  async start(track: MediaStreamTrack) {
    this.stopped = false;
    try {
      const startedAt = this.o.now();
      // The session comes before the microphone, because `sendAudio` drops sound while there is no
      // session.
      this.current = await this.openSession(await this.o.fetchToken());
      this.o.log("info", `session ${this.current.id} is ready after ${String(this.o.now() - startedAt)} ms`);
      // A `stop()` during the wait found no session to close. The error leads to the catch, where
      // `teardown` closes the one that has opened since.
      this.#expectRunning();
      this.audio = this.o.createAudio((chunk) => this.sendAudio(chunk));
      await this.audio.start(track);
      this.o.log("info", "the microphone is heard");
      this.#expectRunning();
      this.armRotation();
    } catch (error) {
      // Closes what was opened but leaves `stopped` as it is. The caller learns of the failure
      // from the error, not from `onClosed`.
      this.teardown(false);
      throw error;
    }
  }

  /** Stops. The last words are still delivered. */
  stop() {
    if (this.stopped) return;
    this.stopped = true;
    this.o.log("info", `stopping: ${String(this.cfg.flushMs)} ms for the last words`);
    this.clearTimers();
    this.audio?.stop();
    this.audio = null;
    for (const session of [this.current, this.next]) {
      if (!session) continue;
      session.endAudio();
      // Only the current session writes its last words: the next one has heard the same.
      if (session === this.current) this.flushing.add(session);
      else session.close();
    }
    // From here on the last session counts only through `flushing`, until the timer below closes
    // it.
    this.current = this.next = this.goAwayFrom = null;
    this.rotating = false;
    this.flushTimer = this.o.timers.setTimeout(() => this.#closeFlushing(), this.cfg.flushMs);
  }

  sendAudio(chunk: Int16Array) {
    if (this.stopped) return;
    this.current?.sendAudio(chunk);
    // The standby hears each chunk too, so that it knows the sentence in progress when it takes
    // over.
    this.next?.sendAudio(chunk);
  }

  isSurfaced(session: LiveTranscriptionSession) {
    return session === this.current || this.flushing.has(session);
  }

  openSession(config: CaptionSessionConfig) {
    return this.o.openSession(`s${String(++this.counter)}`, config, this.hooks);
  }

  armRotation() {
    this.o.timers.clearTimeout(this.rotationTimer);
    // With the defaults 600,000 - 90,000 = 510,000 ms. If the lead is longer than the limit, the
    // rotation begins at once.
    const wait = Math.max(0, this.cfg.hardLimitMs - this.cfg.rotateBeforeMs);
    this.rotationTimer = this.o.timers.setTimeout(() => void this.rotate(), wait);
  }

  /** Opens the session that takes over from the current one. */
  async rotate() {
    // Kept for comparison after the wait, when `current` may be another session or null.
    const old = this.current;
    if (this.stopped || !old || this.next || this.rotating) return;
    this.rotating = true;
    this.o.log("info", `rotation: opening a standby session ahead of ${old.id}'s limit`);
    let standby: LiveTranscriptionSession;
    try {
      standby = await this.openSession(await this.o.fetchToken());
    } catch (error) {
      this.rotating = false;
      const words = error instanceof Error ? error.message : String(error);
      this.o.log("warn", "rotation: could not open a standby session", { error: words });
      // The failure ends the transcription only if the service has announced the end of the very
      // session still in use. Otherwise that session simply goes on.
      if (this.goAwayFrom === old && !this.#hasMovedOn(old))
        this.#giveUp("GoAway received and no standby session could be opened");
      return;
    }
    this.rotating = false;
    // Stopped or replaced during the wait: the new session never became `next`, so it has to be
    // closed here.
    if (this.#hasMovedOn(old)) {
      standby.close();
      return;
    }
    this.next = standby;
    if (this.goAwayFrom === old) {
      this.o.log("info", `rotation: standby ${standby.id} is up and takes over now: ${goingAway}`);
      this.cutover(old, standby, true, goingAway);
    } else {
      this.o.log("info", `rotation: standby ${standby.id} waits for a pause`);
      this.watchForBoundary(old, standby);
    }
  }

  watchForBoundary(old: LiveTranscriptionSession, standby: LiveTranscriptionSession) {
    const since = this.o.now();
    // With the defaults it looks every 200 ms. From 2000 ms on it switches as soon as the old
    // session has no open sentence and the standby is active. At 30,000 ms it switches in any
    // case.
    this.boundaryTimer = this.o.timers.setInterval(() => {
      const overlap = this.o.now() - since;
      if (this.stopped) this.clearBoundaryTimer();
      else if (overlap >= this.cfg.minOverlapMs && standby.status === "active" && !old.partialText)
        this.cutover(old, standby, false);
      else if (overlap >= this.cfg.maxOverlapMs) this.cutover(old, standby, true);
    }, this.cfg.pollMs);
  }

  cutover(old: LiveTranscriptionSession, standby: LiveTranscriptionSession, forced: boolean, reason?: string) {
    this.clearBoundaryTimer();
    // A forced change can fall within a sentence. Its text is delivered as finished now, since the
    // old session's later texts are no longer passed on. At a pause nothing is open.
    if (forced) this.#settle(old);
    const why = reason ?? (forced ? "forced: speaker did not pause" : "at a pause");
    this.o.log("info", `rotation: switched ${old.id} -> ${standby.id} (${why})`);
    this.current = standby;
    this.next = this.goAwayFrom = null;
    old.endAudio();
    // Leaves the old session a moment to take in the end of the sound before its socket closes.
    this.o.timers.setTimeout(() => old.close(), 300);
    // Counts from the change, not from the opening. After a full overlap of 30 seconds, the next
    // standby is opened when this session is about 540 seconds old, still before the limit of 600.
    this.armRotation();
  }

  clearBoundaryTimer() {
    this.o.timers.clearInterval(this.boundaryTimer);
    this.boundaryTimer = null;
  }

  /**
   * Leaves the flush timer alone, which only `teardown` clears.
   */
  clearTimers() {
    this.o.timers.clearTimeout(this.rotationTimer);
    this.rotationTimer = null;
    this.clearBoundaryTimer();
  }

  /**
   * Ends everything at once, where `stop` still waits for last words. With `isFinal` the manager
   * also counts as stopped, so a pending `rotate` closes its late standby.
   */
  teardown(isFinal: boolean) {
    if (isFinal) this.stopped = true;
    this.clearTimers();
    this.o.timers.clearTimeout(this.flushTimer);
    this.audio?.stop();
    this.audio = null;
    const open = [this.current, this.next];
    // Emptied before the sessions are closed, so that their close events find no current session
    // and start no takeover.
    this.current = this.next = this.goAwayFrom = null;
    this.rotating = false;
    for (const session of open) session?.close();
    this.#closeFlushing();
  }

  #giveUp(reason: string) {
    // Comes before the callback, so whoever starts anew from `onClosed` isn't torn down
    // afterwards.
    this.teardown(true);
    this.cb.onClosed(reason);
  }

  #closeFlushing() {
    for (const session of this.flushing) {
      this.#settle(session);
      session.close();
    }
    this.flushing.clear();
  }

  /** Delivers a session's unfinished sentence, which everybody has read already. */
  #settle(session: LiveTranscriptionSession) {
    // Taken and emptied first, so settling the same session again, for instance when its socket
    // closes, delivers nothing more.
    const { partialText } = session;
    session.partialText = "";
    if (partialText) this.cb.onFinal(partialText);
  }

  /** Whether the session needs no replacement any more. */
  #hasMovedOn(old: LiveTranscriptionSession) {
    return this.stopped || this.current !== old;
  }

  #expectRunning() {
    if (this.stopped) throw new Error("stopped while starting");
  }
}
