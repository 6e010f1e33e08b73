/*
 * Decides what a press on the record button leads to and asks the user where a choice is needed.
 * The press goes through the platform check first, then stops a running recording, starts one,
 * withdraws a pending request or sends a new one, in that order of precedence. The dialog's texts
 * depend on the mode it is opened with. The service also passes the recorder's changes on to the
 * room, and ends a recording when the room takes the access away.
 */
import { ChangeDetectionStrategy, Component, inject, Service } from "@angular/core";
import { MAT_DIALOG_DATA, MatDialog } from "@angular/material/dialog";
import { EventKind, RecordAccessRole } from "../../protocol/enumerations.ts";
import { isPanelist } from "../../protocol/room/rules.ts";
import { deviceKind } from "../core/device.ts";
import { type Answer, Question } from "../core/dialogs/question.ts";
import { saysYes } from "../core/dialogs/says-yes.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { RoomClient } from "../room/room-client.ts";
import { ScreenRecorder } from "./screen-recorder.ts";

interface AccessQuestion {
  mode: "request" | "cancel" | "slow";
}

const COPY = {
  request: {
    title: "Ask the host to record?",
    body: "The recording is saved on your computer.",
    confirm: "Ask the host",
    cancel: "Not now",
  },
  cancel: {
    title: "Withdraw your request?",
    body: "The host hasn't answered yet.",
    confirm: "Withdraw request",
    cancel: "Keep waiting",
  },
  slow: {
    title: "Record on this computer?",
    body: "This computer has no graphics card that helps with it: while you record, the video is less smooth, both here and in the recording.",
    confirm: "Record",
    cancel: "Not now",
  },
};

@Component({
  selector: "recording-access-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [Question],
  template: `<dialog-question [heading]="copy.title" [question]="question" [answers]="answers" />`,
})
export class RecordingAccessDialogComponent {
  /**
   * Fields are set from top to bottom, and the texts below are built from this one, so it has to
   * stay first.
   */
  readonly #mode = inject<AccessQuestion>(MAT_DIALOG_DATA).mode;
  readonly copy = COPY[this.#mode];
  /** Whether others see that somebody records. In a studio they don't. */
  readonly #isSeen = this.#mode === "request" && inject(RoomClient).Event_mode !== EventKind.Studio;
  readonly question = this.copy.body + (this.#isSeen ? " Everyone in the event sees that you record." : "");
  readonly answers: Answer[] = [
    { text: this.copy.cancel, result: "no" },
    { text: this.copy.confirm, result: "yes" },
  ];
}

/** What a press on Record does: hosts record at once, others ask for permission. */
@Service()
export class RecordingAccessService {
  readonly #room = inject(RoomClient);
  readonly #recorder = inject(ScreenRecorder);
  readonly #toast = inject(ToastService);
  readonly #dialog = inject(MatDialog);
  /**
   * Set while a question is open, so that a second press can't put another one on top.
   */
  #dialogOpen = false;
  /**
   * Once true it stays so for the life of the service, and the speed isn't measured or asked about
   * again. A refusal leaves it false, so the next press asks anew.
   */
  #acceptsSlowness = false;

  constructor() {
    this.#recorder.recordingChanges.subscribe((change) => {
      // Whatever change isn't "started" is reported to the room as the end of recording.
      void (change === "started" ? this.#room.enableRecording() : this.#room.disableRecording());
    });
    this.#room.recordAccessRemovedSubject.subscribe(() => this.onRecordingAccessRemoved());
  }

  get isRequestPending() {
    // The role alone isn't enough: as soon as one may record, the request no longer counts as
    // pending.
    return !this.#room.mayRecord && this.#room.ME_me?.recordingRole === RecordAccessRole.Request;
  }

  /** Whether it records, is about to, or is saving. */
  get isActive() {
    return this.#recorder.recording || this.#recorder.isRecordingBusy;
  }

  get buttonTitle() {
    if (this.isActive || this.#room.mayRecord) return this.#recorder.recordButtonTitle;
    return this.isRequestPending ? "Request sent - waiting for the host" : "Ask the host to record";
  }

  /** The button's tooltip. It tells beforehand where one records, and that there is no transcript without captions. */
  get buttonHint() {
    if (!this.#recorder.isDesktopRecordingSupported) return "Record with the Vimo app on a computer";
    // While it records, the title is about stopping, so the hint on captions is left out.
    const isMissingCaptions = this.#room.mayRecord && !this.isActive && !this.#room.ME_me?.isCCDisplaying;
    return isMissingCaptions ? `${this.buttonTitle}. Turn on captions to get a transcript` : this.buttonTitle;
  }

  async onRecordButton() {
    const room = this.#room;
    if (!this.checkPlatform()) return;
    // Comes before the question of permission, so that someone who may no longer record can still
    // stop.
    if (this.isActive) this.#recorder.stopRecording();
    else if (room.mayRecord) {
      if (!(await this.#isFastEnough())) return;
      // The last two are passed as functions, so that each call gives the room's value at that
      // moment rather than the one at the start.
      await this.#recorder.startRecording(
        room.recordingContext,
        () => room.ME_audioTrack,
        () => room.ME_audioUnmute,
      );
      // The start may have ended without a recording, so this looks at the recorder before it
      // speaks of one.
      if (this.#recorder.recording && !room.ME_me?.isCCDisplaying)
        this.#toast.toast(
          "Without captions this recording has no transcript. Turn them on for one.",
          ToastKind.Info,
          8000,
        );
    } else if (this.isRequestPending) {
      if (await this.confirm("cancel")) await room.cancleRecordAccessRequest();
    } else if (await this.confirm("request")) await room.recordAccessRequest();
  }

  /** Whether the computer is fast enough to record, or its user accepts that it isn't. */
  async #isFastEnough() {
    // The steps run only as far as needed: a computer that isn't slow passes without a question,
    // and a slow one passes only if the user says yes.
    this.#acceptsSlowness ||= !(await this.#recorder.recordsSlowly()) || (await this.confirm("slow"));
    return this.#acceptsSlowness;
  }

  /** Tells people who can't record here where they can. */
  checkPlatform() {
    if (this.#recorder.isDesktopRecordingSupported) return true;
    const place = deviceKind === "computer" ? "in a browser" : `on a ${deviceKind}`;
    this.#toast.toast(`Recording isn't available ${place}. Join with the Vimo app on a computer to record.`);
    return false;
  }

  async confirm(mode: AccessQuestion["mode"]) {
    // A press while a question is open counts as a no, so the caller does nothing. The open
    // question keeps its own answer.
    if (this.#dialogOpen) return false;
    this.#dialogOpen = true;
    const focus = { autoFocus: "button:last-child" };
    // The flag is cleared even if the dialog fails; otherwise each later question would be
    // answered with no until the page is loaded again.
    return saysYes<AccessQuestion>(this.#dialog, RecordingAccessDialogComponent, { mode }, focus).finally(
      () => (this.#dialogOpen = false),
    );
  }

  onRecordingAccessRemoved() {
    // Panelists go on recording without this access, and someone who isn't recording has nothing
    // to be told.
    if (isPanelist(this.#room.ME_me) || !this.isActive) return;
    this.#recorder.stopRecording();
    this.#toast.tellAtOnce("The host turned off your recording access. Your recording so far has been saved.");
  }
}
