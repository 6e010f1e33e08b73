/*
 * Keeps the transcript and the two live caption lines, and asks the room to start, stop or resume
 * sending captions. A `newCC` notification goes through `writeCaption` into `ccData` and a live
 * line, then through `recordCaption` to the recording. Both do nothing while `isCCDisplaying` on
 * my own session entry is false, so that flag decides whether anything is read. `keep` and
 * `restore` carry the flag and the transcript over a reload, and `#entered` puts the flag back
 * before it registers with the room again.
 */
import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import type { CaptionSource, ReceivedCaption } from "../../protocol/room/captions.ts";
import type { NotificationHandlers } from "../../protocol/room/room.ts";
import { RoomError } from "../core/rest/remote.ts";
import { escapeMarkup } from "../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { ScreenRecorder } from "../recording/screen-recorder.ts";
import { GroupList } from "../room/client/group-list.ts";
import { RoomClock } from "../room/client/room-clock.ts";
import { RoomSocket } from "../room/client/room-socket.ts";
import { RoomSession } from "../room/client/session.ts";
import type { Topic } from "../room/client/topic.ts";
import { type CaptionEntry, keyOfLine, type LiveCaptionLine, takeCaption } from "./caption-lines.ts";

type Timer = ReturnType<typeof setTimeout>;
interface KeptCaptions {
  readsCaptions: boolean;
  captionLines: CaptionEntry[];
}

/**
 * Milliseconds that a live line stays after its speaker's latest words.
 */
const lineStays = 7000;
/**
 * Pairs each live line with its own timer by field name, so that a chosen slot can be written
 * without a branch. The order counts: the first slot is filled first, and it also gives way first
 * when both lines are equally old.
 */
const slots = [
  { line: "currentSpeaker1Data", timer: "liveCCDataTimeOut1" },
  { line: "currentSpeaker2Data", timer: "liveCCDataTimeOut2" },
] as const;

/** What has been said, and who speaks. */
class CaptionFields {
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

/** The captions that I read. `OwnVoiceTopic` transcribes what I say. */
@Service()
export class CaptionsTopic extends CaptionFields implements Topic<KeptCaptions> {
  readonly #session = inject(RoomSession);
  readonly #clock = inject(RoomClock);
  readonly #groups = inject(GroupList);
  readonly #socket = inject(RoomSocket);
  readonly #toast = inject(ToastService);
  readonly #recording = inject(ScreenRecorder).transcript;
  /** Emits when I have turned captions on or off, or have them again after a lost connection. */
  readonly readingChanged = new Subject<void>();
  captionSource: CaptionSource | null = null;
  #readBeforeReload = false;
  /** Until when the room is telling what I have missed, by its clock. */
  #catchesUpTo = 0;
  /** Ids of sentences that were removed. */
  readonly #away = new Set<string>();

  constructor() {
    super();
    this.#session.entered.subscribe(() => this.#entered());
  }

  readonly frequent = ["newCC"] as const;
  readonly notifications = {
    // Captions retold after a lost connection are older than `#catchesUpTo` and go to the
    // transcript only, as they would come into the recording too late. With `#catchesUpTo` at
    // 5000, a caption of 4200 is written but not recorded, and one of 5000 is both.
    newCC: (said) => {
      this.writeCaption(said);
      if (said.time >= this.#catchesUpTo) this.recordCaption(said);
    },
  } satisfies NotificationHandlers;

  forget() {
    this.CC_clearData();
    this.#readBeforeReload = false;
    this.#away.clear();
  }

  keep() {
    return { readsCaptions: this.#session.ME_me?.isCCDisplaying ?? false, captionLines: this.ccData };
  }

  /**
   * The defaults cover kept data that lacks a field. The flag is only noted here, until `#entered`
   * finds `ME_me` to put it on.
   */
  restore({ readsCaptions = false, captionLines = [] }: Partial<KeptCaptions>) {
    this.#readBeforeReload = readsCaptions;
    this.ccData = captionLines;
  }

  CC_clearData() {
    // Must come before the fields are replaced: that overwrites the timer handles, and a timer
    // still running could then blank a later line.
    this.#clearLiveLines();
    Object.assign(this, new CaptionFields());
  }

  /** Removes lines from the transcript for good, even if the room tells them again after a lost connection. */
  putAway(entries: CaptionEntry[]) {
    const gone = new Set(entries.map(keyOfLine));
    for (const key of gone) this.#away.add(key);
    // Makes a new array instead of changing the old one, so an array that `keep` has handed out
    // still holds the removed lines.
    this.ccData = this.ccData.filter((entry) => !gone.has(keyOfLine(entry)));
  }

  async enableClosedCaption() {
    const me = this.#session.ME_me;
    if (!me) return;
    try {
      this.captionSource = await this.#socket.request("enableCC", { peerID: me.id });
      me.isCCDisplaying = me.isCCGenerating = true;
      this.readingChanged.next();
    } catch (error) {
      me.isCCDisplaying = false;
      console.error("[CC] enableClosedCaption failed:", error);
      // Only a `RoomError` is told to the user, escaped first; anything else is just logged.
      if (error instanceof RoomError) this.#toast.toast(escapeMarkup(error.message), ToastKind.Warning, 5000);
    }
  }

  async disableClosedCaption() {
    const me = this.#session.ME_me;
    if (!me) return;
    // A refusal rejects to the caller before the flag changes, so captions then stay on.
    await this.#socket.request("disableCC", { peerID: me.id });
    me.isCCDisplaying = false;
    this.#recording.clearUtteranceStarts();
    this.#clearLiveLines();
    this.readingChanged.next();
  }

  /** Tells the room that I still read captions after a lost connection. */
  async _reRegisterCC() {
    const me = this.#session.ME_me;
    if (!me?.isCCDisplaying) return;
    // Set before the request, because old captions may arrive before the answer does. Back at 0,
    // it holds nothing from the recording.
    this.#catchesUpTo = this.#clock.now();
    const reply = await this.#socket.requestUntilAnswered("registerCC", { peerID: me.id });
    this.#catchesUpTo = 0;
    if (!reply) return;
    this.captionSource = reply.data;
    this.readingChanged.next();
  }

  ccfontSetting({ value }: { value: number }) {
    this.closeCaptionFontSizeValue = value;
  }

  writeCaption(said: ReceivedCaption) {
    if (!this.#session.ME_me?.isCCDisplaying) return;
    // The check for removed lines comes first, because `takeCaption` changes `ccData`. If it
    // returns false, the live lines stay as they are too.
    if (this.#away.has(keyOfLine(said)) || !takeCaption(this.ccData, said)) return;
    this.ccChanges++;
    const { peerId, peerName, text: message, time, group_id } = said;
    const own = slots.find(({ line }) => this[line]?.peerId === peerId);
    if (!message && !own) return; // a cough takes nobody's place
    // A speaker keeps their own line, a new one takes a free line, and otherwise the older line
    // gives way. With lines of times 1 and 3, a third speaker replaces the one of time 1.
    const slot =
      own ??
      slots.find(({ line }) => !this[line]) ??
      ((this.currentSpeaker1Data?.time ?? 0) <= (this.currentSpeaker2Data?.time ?? 0) ? slots[0] : slots[1]);
    // Without this, the timer of the earlier words would blank the new ones too soon.
    clearTimeout(this[slot.timer]);
    this[slot.line] = message ? { peerId, peerName, message, time, group_id } : null;
    this[slot.timer] = setTimeout(() => (this[slot.line] = null), lineStays);
  }

  /** Adds captions to my recording. */
  recordCaption({ id, peerId, peerName, text, is_final: isFinal, group_id }: Omit<ReceivedCaption, "time">) {
    if (!this.#session.ME_me?.isCCDisplaying) return;
    // The inner `id` is a group's, not the sentence's. No group, or one that isn't in the list,
    // gives an empty name.
    const groupName = this.#groups.GS_Groups.find(({ id }) => id === group_id)?.name ?? "";
    const groupId = group_id ?? "";
    this.#recording.noteCaption({ id, speakerId: peerId, speaker: peerName, text, isFinal, groupId, groupName });
  }

  #entered() {
    const me = this.#session.ME_me;
    // Must happen before `_reRegisterCC`, which returns at once while the flag is false.
    if (this.#readBeforeReload && me) me.isCCDisplaying = true;
    this.#readBeforeReload = false;
    void this._reRegisterCC();
  }

  #clearLiveLines() {
    for (const { line, timer } of slots) {
      clearTimeout(this[timer]);
      this[line] = null;
    }
  }
}
