import { inject, NgZone, Service } from "@angular/core";
import type { CaptionSource, ReceivedCaption } from "../../protocol/room/captions.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../protocol/room/room.ts";
import { isLost, RoomError } from "../core/rest/remote.ts";
import { escapeMarkup } from "../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { ScreenRecorder } from "../recording/screen-recorder.ts";
import { GroupList } from "../room/client/group-list.ts";
import { Microphone } from "../room/client/microphone.ts";
import { RoomClock } from "../room/client/room-clock.ts";
import { RoomSocket } from "../room/client/room-socket.ts";
import { RoomSession } from "../room/client/session.ts";
import { newShortId } from "../room/client/short-id.ts";
import type { Topic } from "../room/client/topic.ts";
import { View } from "../room/client/view.ts";
import { type CaptionEntry, type LiveCaptionLine, takeCaption } from "./caption-lines.ts";
import { CaptionTokenService } from "./caption-token-service.ts";
import { SpeechService } from "./speech-service.ts";

type Timer = ReturnType<typeof setTimeout>;
type Said = Pick<ReceivedCaption, "id" | "text" | "is_final">;
interface KeptCaptions {
  readsCaptions: boolean;
  captionLines: CaptionEntry[];
}

const lineStays = 7000;
const slots = [
  { line: "currentSpeaker1Data", timer: "liveCCDataTimeOut1" },
  { line: "currentSpeaker2Data", timer: "liveCCDataTimeOut2" },
] as const;

/** How my voice is being transcribed. */
class TranscriptionFields {
  _ccSessionRunning = false;
  isProcessing = false;
  _ccUpdatePending = false;
  _ccRestartAttempts = 0;
  _ccRestartTimer: Timer | null = null;
}

/** What has been said, and who speaks. */
class CaptionFields extends TranscriptionFields {
  /** The transcript: everything that I could hear since I turned captions on. */
  ccData: CaptionEntry[] = [];
  /** Counts the changes of `ccData`, whose lines change in place. */
  ccChanges = 0;
  currentSpeaker1Data: LiveCaptionLine | null = null;
  currentSpeaker2Data: LiveCaptionLine | null = null;
  liveCCDataTimeOut1: Timer | undefined = undefined;
  liveCCDataTimeOut2: Timer | undefined = undefined;
  displayCloseCaptionFontDialog = false;
  closeCaptionFontSizeValue = 16;
}

/** Captions: I read what others say, and while somebody who hears me reads, my own words are transcribed. */
@Service()
export class CaptionsTopic extends CaptionFields implements Topic<KeptCaptions> {
  readonly #session = inject(RoomSession);
  readonly #clock = inject(RoomClock);
  readonly #groups = inject(GroupList);
  readonly #microphone = inject(Microphone);
  readonly #socket = inject(RoomSocket);
  readonly #toast = inject(ToastService);
  readonly #tokens = inject(CaptionTokenService);
  readonly #zone = inject(NgZone);
  readonly #recording = inject(ScreenRecorder).transcript;
  readonly speechService = inject(SpeechService);
  readonly _ccMaxRestartAttempts = 5;
  captionSource: CaptionSource | null = null;
  /** The id of my current sentence. */
  #sentence = newShortId();
  /** Sentences that the room hasn't confirmed yet. */
  #unsaid: Said[] = [];
  #readBeforeReload = false;
  /** Until when the room is telling what I have missed, by its clock. */
  #catchesUpTo = 0;
  /** Ids of sentences that were removed. */
  readonly #away = new Set<string>();

  constructor() {
    super();
    inject(View).hearersChanged.subscribe(() => void this.UpdateCCParameters());
    this.#session.entered.subscribe(() => this.#entered());
  }

  readonly frequent = ["newCC"] as const;
  readonly notifications = {
    startCC: () => void this.startClosedCaptions(),
    stopCC: () => void this.stopClosedCaptions(),
    newCC: (said) => {
      if (!this.#session.ME_me?.isCCDisplaying) return;
      this.#write(said);
      if (said.time >= this.#catchesUpTo) this.#record(said);
    },
  } satisfies NotificationHandlers;

  applySnapshot({ isCaptioned = false }: RoomSnapshot) {
    const me = this.#session.ME_me;
    if (me) me.isCCGenerating = isCaptioned;
  }

  /** Ends the transcription with the connection. The transcript stays. */
  clear() {
    if (this._ccRestartTimer) clearTimeout(this._ccRestartTimer);
    if (this._ccSessionRunning || this.isProcessing) this.stopTranscription();
    Object.assign(this, new TranscriptionFields());
  }

  forget() {
    this.CC_clearData();
    this.#unsaid = [];
    this.#readBeforeReload = false;
    this.#away.clear();
  }

  keep() {
    return { readsCaptions: this.#session.ME_me?.isCCDisplaying ?? false, captionLines: this.ccData };
  }

  restore({ readsCaptions = false, captionLines = [] }: Partial<KeptCaptions>) {
    this.#readBeforeReload = readsCaptions;
    this.ccData = captionLines;
  }

  CC_clearData() {
    this.#clearLiveLines();
    Object.assign(this, new CaptionFields());
  }

  /** Removes lines from the transcript for good, even if the room tells them again after a lost connection. */
  putAway(entries: CaptionEntry[]) {
    const keyOf = ({ peerId, id }: CaptionEntry) => `${peerId} ${id}`;
    const gone = new Set(entries.map(keyOf));
    for (const key of gone) this.#away.add(key);
    this.ccData = this.ccData.filter((entry) => !gone.has(keyOf(entry)));
  }

  async enableClosedCaption() {
    const me = this.#session.ME_me;
    if (!me) return;
    try {
      this.captionSource = await this.#socket.request("enableCC", { peerID: me.id });
      me.isCCDisplaying = me.isCCGenerating = true;
      this._ccRestartAttempts = 0;
      void this.UpdateCCParameters();
    } catch (error) {
      me.isCCDisplaying = false;
      console.error("[CC] enableClosedCaption failed:", error);
      if (error instanceof RoomError) this.#toast.toast(escapeMarkup(error.message), ToastKind.Warning, 5000);
    }
  }

  async disableClosedCaption() {
    const me = this.#session.ME_me;
    if (!me) return;
    await this.#socket.request("disableCC", { peerID: me.id });
    me.isCCDisplaying = false;
    this.#recording.clearUtteranceStarts();
    this.#clearLiveLines();
    await this.UpdateCCParameters();
  }

  /** Somebody who hears me has turned captions on. */
  async startClosedCaptions() {
    if (this.#session.ME_me) this.#session.ME_me.isCCGenerating = true;
    await this.UpdateCCParameters();
  }

  /** Nobody who hears me reads captions any more. */
  async stopClosedCaptions() {
    await this.UpdateCCParameters();
  }

  /** Decides whether my voice is transcribed. Called again meanwhile, it decides once more at the end. */
  async UpdateCCParameters() {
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
    const { ME_audioUnmute: isOn, ME_audioTrack: microphone } = this.#microphone;
    const track = me.isCCGenerating && isOn ? microphone : null;
    if (this._ccSessionRunning && this.speechService.tracks !== track) await this.clearAudioFilterData();
    if (track && !this._ccSessionRunning) await this.initAudioFilter(track);
  }

  /** Begins to transcribe my voice. Tries again later if that fails. */
  async initAudioFilter(track: MediaStreamTrack) {
    this.speechService.tracks = track;
    try {
      await this.initializeSpeechService();
      await this.startTranscription();
      this._ccSessionRunning = this.speechService.streamCount > 0; // unless it was stopped meanwhile
      this._ccRestartAttempts = 0;
    } catch (error) {
      console.error("[CC] the transcription could not start:", error);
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
    if (this._ccRestartTimer) return;
    if (this._ccRestartAttempts >= this._ccMaxRestartAttempts) {
      console.warn(`[CC] restart: giving up after ${String(this._ccRestartAttempts)}`);
      const text = "Captions can't follow your voice. Turn your microphone off and on to try again.";
      this.#zone.run(() => this.#toast.toast(text, ToastKind.Warning, 8000));
      return;
    }
    const delay = Math.min(1000 * 2 ** this._ccRestartAttempts++, 15_000);
    const count = `${String(this._ccRestartAttempts)}/${String(this._ccMaxRestartAttempts)}`;
    console.warn(`[CC] restart ${count} in ${String(delay)}ms`);
    this._ccRestartTimer = setTimeout(() => {
      this._ccRestartTimer = null;
      void this.UpdateCCParameters();
    }, delay);
  }

  /** Tells the room that I still read captions after a lost connection. */
  async _reRegisterCC() {
    const me = this.#session.ME_me;
    if (!me?.isCCDisplaying) return;
    this.#catchesUpTo = this.#clock.now();
    const reply = await this.#socket.requestUntilAnswered("registerCC", { peerID: me.id });
    this.#catchesUpTo = 0;
    if (!reply) return;
    this.captionSource = reply.data;
    await this.UpdateCCParameters();
  }

  async _reportCCSessionState(count: number) {
    if (!this.#socket.socket?.connected) return;
    if (count > 1) console.error(`[CC] LEAK: this tab has ${String(count)} streams open`);
    await this.#socket.attempt("ccSessionState", { active: count > 0, openStreams: count });
  }

  /** Takes recognised words of mine, and sends them. A finished sentence is sent again after a lost connection. */
  async passCCData(text: string, isFinal: boolean) {
    const said: Said = { id: this.#sentence, text, is_final: isFinal };
    if (isFinal) this.#sentence = newShortId();
    const me = this.#session.ME_me;
    if (me?.isCCDisplaying)
      this.#record({ ...said, peerId: me.id, peerName: me.displayName, group_id: this.#groups.GS_myGroupId });
    await this.#say(said);
  }

  ccfontSetting({ value }: { value: number }) {
    this.closeCaptionFontSizeValue = value;
  }

  get #isWanted() {
    const me = this.#session.ME_me;
    return !!me && (me.isCCDisplaying || me.isCCGenerating);
  }

  #entered() {
    const me = this.#session.ME_me;
    if (this.#readBeforeReload && me) me.isCCDisplaying = true;
    this.#readBeforeReload = false;
    this.speechService.preWarm();
    void this._reRegisterCC();
    for (const said of this.#unsaid.splice(0)) void this.#say(said);
  }

  async #say(said: Said) {
    const me = this.#session.ME_me;
    if (!me) return;
    try {
      const { time } = await this.#socket.request("sendCC", said);
      const { id: peerId, displayName: peerName } = me;
      if (me.isCCDisplaying) this.#write({ ...said, time, peerId, peerName, group_id: this.#groups.GS_myGroupId });
    } catch (error) {
      if (said.is_final && isLost(error)) this.#unsaid.push(said);
    }
  }

  #write(said: ReceivedCaption) {
    if (this.#away.has(`${said.peerId} ${said.id}`) || !takeCaption(this.ccData, said)) return;
    this.ccChanges++;
    const { peerId, peerName, text: message, time, group_id } = said;
    const own = slots.find(({ line }) => this[line]?.peerId === peerId);
    if (!message && !own) return; // a cough takes nobody's place
    const slot =
      own ??
      slots.find(({ line }) => !this[line]) ??
      ((this.currentSpeaker1Data?.time ?? 0) <= (this.currentSpeaker2Data?.time ?? 0) ? slots[0] : slots[1]);
    clearTimeout(this[slot.timer]);
    this[slot.line] = message ? { peerId, peerName, message, time, group_id } : null;
    this[slot.timer] = setTimeout(() => (this[slot.line] = null), lineStays);
  }

  /** Adds captions to my recording. */
  #record({ id, peerId, peerName, text, is_final: isFinal, group_id }: Omit<ReceivedCaption, "time">) {
    const groupName = this.#groups.GS_Groups.find(({ id }) => id === group_id)?.name ?? "";
    const groupId = group_id ?? "";
    this.#recording.noteCaption({ id, speakerId: peerId, speaker: peerName, text, isFinal, groupId, groupName });
  }

  #clearLiveLines() {
    for (const { line, timer } of slots) {
      clearTimeout(this[timer]);
      this[line] = null;
    }
  }
}
