/*
 * Decides whether my microphone is transcribed, runs the speech service accordingly and sends the
 * recognised words to the room. Changes of hearers, of caption reading and the server's notices
 * all lead to `UpdateCCParameters`, which compares the wanted track with the one in use and stops
 * or starts. Recognised words come back through `passCCData`, which records them here and sends
 * them. A failed start or a lost session sets a timer with a growing delay, which leads back to
 * the same decision.
 */
import { inject, NgZone, Service } from "@angular/core";
import type { ReceivedCaption } from "../../protocol/room/captions.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../protocol/room/room.ts";
import { isLost } from "../core/rest/remote.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { GroupList } from "../room/client/group-list.ts";
import { Microphone } from "../room/client/microphone.ts";
import { RoomSocket } from "../room/client/room-socket.ts";
import { RoomSession } from "../room/client/session.ts";
import { newShortId } from "../room/client/short-id.ts";
import type { Topic } from "../room/client/topic.ts";
import { View } from "../room/client/view.ts";
import { CaptionTokenService } from "./caption-token-service.ts";
import { CaptionsTopic } from "./captions-topic.ts";
import { SpeechService } from "./speech-service.ts";

/**
 * What is needed to send a sentence again. Speaker and group are looked up anew at each sending.
 */
type Said = Pick<ReceivedCaption, "id" | "text" | "is_final">;

/**
 * The state that `clear` resets. It has a class of its own so that a new instance supplies all the
 * starting values at once; a field added here is reset too.
 */
class TranscriptionFields {
  _ccSessionRunning = false;
  isProcessing = false;
  _ccUpdatePending = false;
  /**
   * Restarts planned since the last successful start.
   */
  _ccRestartAttempts = 0;
  _ccRestartTimer: ReturnType<typeof setTimeout> | null = null;
}

/** Transcribes what I say while anybody who hears me reads captions, or I do. */
@Service()
export class OwnVoiceTopic extends TranscriptionFields implements Topic {
  readonly #session = inject(RoomSession);
  readonly #groups = inject(GroupList);
  readonly #microphone = inject(Microphone);
  readonly #captions = inject(CaptionsTopic);
  readonly #socket = inject(RoomSocket);
  readonly #toast = inject(ToastService);
  readonly #tokens = inject(CaptionTokenService);
  readonly #zone = inject(NgZone);
  readonly speechService = inject(SpeechService);
  readonly _ccMaxRestartAttempts = 5;
  /** The id of my current sentence. */
  #sentence = newShortId();
  /** Sentences that the room hasn't confirmed yet. */
  #unsaid: Said[] = [];

  constructor() {
    super();
    inject(View).hearersChanged.subscribe(() => void this.UpdateCCParameters());
    this.#captions.readingChanged.subscribe(() => {
      if (this.#session.ME_me?.isCCDisplaying) this._ccRestartAttempts = 0;
      void this.UpdateCCParameters();
    });
    this.#session.entered.subscribe(() => {
      this.speechService.preWarm();
      // `splice(0)` empties the list before anything is sent. A sentence that fails again is
      // pushed into the emptied list and waits for the next entry, without being sent twice in
      // this round.
      for (const said of this.#unsaid.splice(0)) void this.#say(said);
    });
  }

  readonly notifications = {
    startCC: () => void this.startClosedCaptions(),
    stopCC: () => void this.stopClosedCaptions(),
  } satisfies NotificationHandlers;

  applySnapshot({ isCaptioned = false }: RoomSnapshot) {
    const me = this.#session.ME_me;
    if (me) me.isCCGenerating = isCaptioned;
  }

  /**
   * The timer is stopped first, because the assignment overwrites its handle. `isProcessing`
   * counts as well, since a start may be under way before `_ccSessionRunning` is set. Unconfirmed
   * sentences survive this; only `forget` drops them.
   */
  clear() {
    if (this._ccRestartTimer) clearTimeout(this._ccRestartTimer);
    if (this._ccSessionRunning || this.isProcessing) this.stopTranscription();
    Object.assign(this, new TranscriptionFields());
  }

  forget() {
    this.#unsaid = [];
  }

  /** Somebody who hears me has turned captions on. */
  async startClosedCaptions() {
    if (this.#session.ME_me) this.#session.ME_me.isCCGenerating = true;
    await this.UpdateCCParameters();
  }

  /** Nobody who hears me reads captions any more. */
  async stopClosedCaptions() {
    // The flag isn't lowered here. The update asks the server how many still read, and that count
    // decides.
    await this.UpdateCCParameters();
  }

  /** Decides whether my voice is transcribed. Called again meanwhile, it decides once more at the end. */
  async UpdateCCParameters() {
    // One run at a time. Several calls during a run leave just one mark, so they cause a single
    // further run, and these callers return before it is done.
    if (this.isProcessing) {
      this._ccUpdatePending = true;
      return;
    }
    this.isProcessing = true;
    try {
      await this._applyUpdateCCParameters();
    } catch (error) {
      console.error("[CC] UpdateCCParameters error:", error);
    }
    // Reached after an error too, as the catch above ends it. Otherwise each later call would only
    // leave its mark, and nothing would be decided again.
    this.isProcessing = false;
    if (!this._ccUpdatePending) return;
    this._ccUpdatePending = false;
    await this.UpdateCCParameters();
  }

  async _applyUpdateCCParameters() {
    const me = this.#session.ME_me;
    if (!me || this.#session.status !== "connected") return;
    if (me.isCCDisplaying || me.isCCGenerating) {
      const counts = await this.#socket.requestUntilAnswered("getCCCounts");
      if (!counts) return;
      me.isCCGenerating = me.isCCDisplaying || counts.data.groupCCCount > 0;
    }
    // Read after the wait for the server, so that a microphone switched meanwhile is seen.
    const { ME_audioUnmute: isOn, ME_audioTrack: microphone } = this.#microphone;
    const track = me.isCCGenerating && isOn ? microphone : null;
    // Stopping comes first, because it lowers `_ccSessionRunning`, on which the next line depends.
    // A changed track is thus stopped and started in one run, a null track is only stopped, and an
    // unchanged one is left alone.
    if (this._ccSessionRunning && this.speechService.tracks !== track) await this.clearAudioFilterData();
    if (track && !this._ccSessionRunning) await this.initAudioFilter(track);
  }

  /** Begins to transcribe my voice. Tries again later if that fails. */
  async initAudioFilter(track: MediaStreamTrack) {
    // Remembers the track in use, with which the next update compares the wanted one.
    this.speechService.tracks = track;
    try {
      await this.initializeSpeechService();
      await this.startTranscription();
      this._ccSessionRunning = this.speechService.streamCount > 0; // unless it was stopped meanwhile
      this._ccRestartAttempts = 0;
    } catch (error) {
      console.error("[CC] the transcription could not start:", error);
      // Ends whatever part of the start had succeeded before a new attempt is planned.
      this.stopTranscription();
      this._ccSessionRunning = false;
      if (this.#isWanted) this._scheduleCCRestart();
    }
  }

  async clearAudioFilterData() {
    this.stopTranscription();
    this.speechService.prefetchNextToken();
    this._ccSessionRunning = false;
  }

  async initializeSpeechService() {
    // Assigned before `ensureReady`, so the service has both functions when it gets ready. A
    // repeated start replaces them and adds none. The room number is read only when a token is
    // asked for.
    this.speechService.onStreamCountChange = (count) => void this._reportCCSessionState(count);
    this.speechService.tokenFetcher = () => this.requestGeminiToken();
    await this.speechService.ensureReady();
  }

  requestGeminiToken() {
    return this.#tokens.getGeminiToken(this.#session.roomNumber);
  }

  /** Outside Angular's zone: ten messages a second would each redraw the page. */
  startTranscription() {
    return this.#zone.runOutsideAngular(() =>
      this.speechService.startSession(
        (text, isFinal) => void this.passCCData(text, isFinal),
        () => {
          // Nothing to do if the session was stopped on purpose or hasn't finished starting. In
          // the latter case `initAudioFilter` plans the restart itself.
          if (!this._ccSessionRunning) return;
          this._ccSessionRunning = false;
          if (this.#isWanted) this._scheduleCCRestart();
        },
      ),
    );
  }

  stopTranscription() {
    this.speechService.stopSession();
  }

  _scheduleCCRestart() {
    // One restart at a time: a second failure while the timer runs neither adds a timer nor uses
    // up an attempt.
    if (this._ccRestartTimer) return;
    if (this._ccRestartAttempts >= this._ccMaxRestartAttempts) {
      console.warn(`[CC] restart: giving up after ${String(this._ccRestartAttempts)}`);
      const text = "Captions can't follow your voice. Turn your microphone off and on to try again.";
      // The callbacks of the speech service run outside Angular's zone, so the toast is brought
      // back in to be drawn.
      this.#zone.run(() => this.#toast.toast(text, ToastKind.Warning, 8000));
      return;
    }
    // The count is raised after its use: five attempts wait 1000, 2000, 4000, 8000 and 15,000 ms,
    // the last cut down from 16,000. The sixth call gives up above.
    const delay = Math.min(1000 * 2 ** this._ccRestartAttempts++, 15_000);
    const count = `${String(this._ccRestartAttempts)}/${String(this._ccMaxRestartAttempts)}`;
    console.warn(`[CC] restart ${count} in ${String(delay)}ms`);
    this._ccRestartTimer = setTimeout(() => {
      // Emptied before the update, or a further failure would find a timer and plan nothing.
      this._ccRestartTimer = null;
      void this.UpdateCCParameters();
    }, delay);
  }

  async _reportCCSessionState(count: number) {
    if (!this.#socket.socket?.connected) return;
    if (count > 1) console.error(`[CC] LEAK: this tab has ${String(count)} streams open`);
    await this.#socket.attempt("ccSessionState", { active: count > 0, openStreams: count });
  }

  /** Takes recognised words of mine, and sends them. A finished sentence is sent again after a lost connection. */
  async passCCData(text: string, isFinal: boolean) {
    // Partial texts and their final one share an id, and the next sentence gets a new one. Both
    // lines run before any wait, so words that arrive during the sending already carry the right
    // id.
    const said: Said = { id: this.#sentence, text, is_final: isFinal };
    if (isFinal) this.#sentence = newShortId();
    const me = this.#session.ME_me;
    const group_id = this.#groups.GS_myGroupId;
    if (me) this.#captions.recordCaption({ ...said, peerId: me.id, peerName: me.displayName, group_id });
    await this.#say(said);
  }

  get #isWanted() {
    const me = this.#session.ME_me;
    return !!me && (me.isCCDisplaying || me.isCCGenerating);
  }

  /**
   * Sends the words and, once the server has answered with the time, writes them as a caption. The
   * group is read after the answer, since it may have changed during the wait. Only finished
   * sentences are kept after a lost connection, and the next entry into the room sends them; a
   * lost partial text is let go.
   */
  async #say(said: Said) {
    const me = this.#session.ME_me;
    if (!me) return;
    try {
      const { time } = await this.#socket.request("sendCC", said);
      const group_id = this.#groups.GS_myGroupId;
      this.#captions.writeCaption({ ...said, time, peerId: me.id, peerName: me.displayName, group_id });
    } catch (error) {
      if (said.is_final && isLost(error)) this.#unsaid.push(said);
    }
  }
}
