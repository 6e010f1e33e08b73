import { inject, NgZone, Service } from "@angular/core";
import { Subject } from "rxjs";
import type { DesktopBridge, PublicRecording, RecordingFileSession, RecordingStart } from "../../protocol/bridge.ts";
import { formatDurationLabel, startStamp } from "../../protocol/recording-name.ts";
import { desktopBridge, reasonOfApp } from "../core/bridge.ts";
import { CrashNote } from "../core/crash-note.ts";
import { timerLabel } from "../core/dates/clock-labels.ts";
import { addLoss } from "../core/losses.ts";
import { escapeMarkup } from "../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { SoundMix } from "../room/media/sound-mix.ts";
import { PageSound } from "./page-sound.ts";
import { createEncoder, getRecordingFormat, prewarmEncoder } from "./recording-encoder.ts";
import { RecordingTranscript } from "./recording-transcript.ts";
import { VideoClock } from "./video-clock.ts";

type RecordedEvent = Required<Pick<RecordingStart, "eventId" | "userId" | "mode">> & { eventName: string };

const warmUpAfter = 8000;
const longestPause = 180_000;
/** Seconds after which the pace tells how long the disk lasts, and how long before its end the user is warned. */
const [paceAfter, warnBefore] = [60, 1800];
/** Seconds that the desktop app's picture of the window is behind its sound. */
const pictureTime = 0.13;
const size = { width: { ideal: 1920, max: 1920 }, height: { ideal: 1080, max: 1080 } };
const picture: MediaTrackConstraints = { ...size, frameRate: { ideal: 30, max: 30 } };
const sound: MediaTrackConstraints = { echoCancellation: false, noiseSuppression: false, autoGainControl: false };

/** The state of one recording. */
class RecordingFields {
  /** Whether the encoder runs. */
  recording = false;
  recordingStarting = false;
  /** Whether its last seconds are being written. */
  recordingStopping = false;
  mediaRecorder: MediaRecorder | null = null;
  /** This window's picture and sound. */
  captureStream: MediaStream | null = null;
  soundMix: SoundMix | null = null;
  /** The page's own sound, where the capture has none. */
  pageSound: PageSound | null = null;
  fileSession: RecordingFileSession | null = null;
  /** The last write, as chunks have to reach the file one after the other. */
  chunkWriteChain: Promise<void> = Promise.resolve();
  writeError: unknown = null;
  bytesWritten = 0;
  isDiskTold = false;
  /** Whether the room was told that I record. */
  announcedStart = false;
  /** Whether it was ended before it had begun. */
  isUnwanted = false;
  timers: ReturnType<typeof setInterval>[] = [];
  reconnectGiveUpTimer: ReturnType<typeof setTimeout> | undefined = undefined;
}

/** Records this window as its user sees and hears it, with their microphone, into a file of the desktop app. */
@Service()
export class ScreenRecorder extends RecordingFields {
  readonly #toast = inject(ToastService);
  readonly #zone = inject(NgZone);
  readonly #bridge = desktopBridge();
  readonly #clock = new VideoClock();
  readonly transcript = new RecordingTranscript(this.#clock);
  /** Emits "started" also after each pause. */
  readonly recordingChanges = new Subject<"started" | "stopped">();
  readonly #note = new CrashNote(
    "recordsEvent",
    "Your recording has ended because the page was loaded again. What was recorded so far is saved",
  );
  /** The length of the recording without its pauses. */
  recordingDurationSeconds = 0;
  /** Recordings that have ended, and whose files the app is finishing. */
  filesInWork = 0;

  constructor() {
    super();
    addLoss({ text: () => (this.recording ? "Your recording will end." : null), asks: ["page"] });
    this.#bridge?.onStopRecordingForQuit(() => this.#zone.run(() => this.stopRecording()));
    if (this.isDesktopRecordingSupported)
      this.#zone.runOutsideAngular(() => setTimeout(() => void prewarmEncoder(), warmUpAfter));
  }

  get isDesktopRecordingSupported() {
    return this.#bridge !== undefined;
  }

  get isRecordingBusy() {
    return this.recordingStarting || this.recordingStopping;
  }

  get isPausedForReconnect() {
    return this.#clock.pausedAt > 0;
  }

  /** Whether the meeting would stutter while it is recorded. */
  async recordsSlowly() {
    return (await this.#bridge?.recordsSlowly()) ?? false;
  }

  get recordButtonTitle() {
    if (this.recordingStarting) return "Starting the recording";
    if (this.recordingStopping) return "Saving recording";
    return this.recording ? "Stop recording" : "Record this event";
  }

  get recordingDurationLabel() {
    return timerLabel(this.recordingDurationSeconds * 1000);
  }

  /** Starts to record. Never rejects, but says what went wrong. The microphone is only recorded while `isAudible`. */
  async startRecording(event: RecordedEvent, microphone: () => MediaStreamTrack | null, isAudible: () => boolean) {
    if (!this.#bridge || this.recording || this.isRecordingBusy) return;
    this.recordingStarting = true;
    this.recordingDurationSeconds = 0;
    try {
      // First of all, as the browser only allows this right after a press.
      this.captureStream = await this.#captureWindow(this.#bridge);
      await this.#zone.runOutsideAngular(prewarmEncoder);
      const format = getRecordingFormat();
      const fileName = `${event.eventName} - ${startStamp(Date.now())}`;
      this.fileSession = await this.#bridge.startRecordingFile({ ...event, fileName, extension: format.extension });
      if (this.isUnwanted) await this.#discard();
      else {
        const stream = this.#mix(this.#bridge, this.captureStream, microphone, isAudible);
        this.#encode(createEncoder(stream, format), this.fileSession);
      }
    } catch (error) {
      console.error("Could not start recording", error);
      await this.#discard();
      this.#toast.toast(getStartErrorMessage(error), ToastKind.Danger, 5000);
    }
  }

  /** Ends the recording. Its file is finished after that. */
  stopRecording() {
    if (this.recordingStarting) this.isUnwanted = true;
    if (this.isRecordingBusy || !this.mediaRecorder) return;
    this.recordingStopping = true;
    this.#endPause();
    this.mediaRecorder.stop();
  }

  /** Pauses while the connection is lost, so that the video has no gap. */
  pauseForReconnect() {
    if (this.recordingStopping || this.mediaRecorder?.state !== "recording") return;
    this.mediaRecorder.requestData();
    this.mediaRecorder.pause();
    this.#clock.pause();
    void this.transcript.flushTranscript();
    this.reconnectGiveUpTimer = setTimeout(() => {
      const text = "<b>The meeting is still reconnecting.</b><br/>Your recording so far has been saved.";
      this.#toast.toast(text, ToastKind.Warning, 8000);
      this.#tellEnd("Your recording has ended because the meeting could not be reached for three minutes");
      this.stopRecording();
    }, longestPause);
  }

  resumeAfterReconnect() {
    if (!this.isPausedForReconnect) return;
    this.#endPause();
    this.mediaRecorder?.resume();
    this.recordingChanges.next("started");
  }

  /** This window's picture, with its sound where the browser can capture that. */
  async #captureWindow(bridge: DesktopBridge) {
    const track = await bridge.openWindowPicture();
    if (!track) return this.#captureTab(bridge);
    track.contentHint = "detail";
    track.onended = () => this.#breakOff();
    return new MediaStream([track]);
  }

  /** Captures this tab. The user still hears its sound. */
  async #captureTab(bridge: DesktopBridge) {
    const capture = async (audio: MediaTrackConstraints | false) => {
      if (!(await bridge.getRecordingSource())) throw new Error("Could not find the Vimo window to record.");
      return navigator.mediaDevices.getDisplayMedia({ video: picture, audio });
    };
    const stream = await capture(sound).catch((error: unknown) => {
      console.warn("The window is captured without its sound", error);
      return capture(false);
    });
    for (const track of stream.getVideoTracks()) {
      track.contentHint = "detail";
      track.onended = () => this.#breakOff(); // the system has taken it away
    }
    return stream;
  }

  async #captureTabSound(bridge: DesktopBridge) {
    const stream = await this.#captureTab(bridge).catch(() => new MediaStream());
    for (const track of stream.getVideoTracks()) track.stop(); // capturing them would slow down the page
    const [track] = stream.getAudioTracks();
    if (!track) this.#toast.toast("The video's sound is missing in this recording.", ToastKind.Warning, 5000);
    return track;
  }

  /** Mixes the page's sound with the user's own microphone, which the page doesn't play. */
  #mix(
    bridge: DesktopBridge,
    capture: MediaStream,
    microphone: () => MediaStreamTrack | null,
    isAudible: () => boolean,
  ) {
    const [room] = capture.getAudioTracks();
    const mix = (this.soundMix = new SoundMix(room ? 0 : pictureTime));
    if (room) mix.add(room);
    else this.pageSound = new PageSound(mix, () => this.#captureTabSound(bridge));
    const own = mix.add();
    const follow = () => {
      own.track = microphone();
      own.volume = isAudible() ? 1 : 0;
      this.pageSound?.follow();
    };
    follow();
    this.#every(250, follow);
    return new MediaStream([...capture.getVideoTracks(), mix.track]);
  }

  #encode(encoder: MediaRecorder, { recordingId }: RecordingFileSession) {
    this.mediaRecorder = encoder;
    encoder.ondataavailable = ({ data }) => this.#enqueueChunk(data);
    encoder.onerror = (event) => {
      console.error("Recording failed", event);
      this.#breakOff();
    };
    encoder.onstop = () => void this.#zone.run(() => this.#finish());
    this.#clock.start(); // the video begins here, though on a busy machine the encoder says so seconds later
    encoder.start(1000);
    this.recording = true;
    this.recordingStarting = false;
    this.#note.isRunning = true;
    this.transcript.begin(recordingId);
    this.timers.push(setInterval(() => (this.recordingDurationSeconds = Math.floor(this.#clock.length / 1000)), 1000));
    this.#every(2000, () => void this.transcript.flushTranscript());
    this.announcedStart = true;
    this.recordingChanges.next("started");
  }

  #breakOff() {
    if (this.recordingStopping) return;
    this.#toast.tellAtOnce("The recording had to stop. What was recorded so far is saved.");
    this.stopRecording();
  }

  /** Tells why a recording has ended by itself, also who presents and sees no toast. */
  #tellEnd(text: string) {
    this.#toast.pushToHistory(text, "orange");
    this.#toast.notifyAtOnce(text);
  }

  #enqueueChunk(chunk: Blob) {
    const session = this.fileSession;
    if (!session || !chunk.size) return;
    this.chunkWriteChain = this.chunkWriteChain.then(async () => {
      if (this.writeError) return;
      try {
        const bytes = new Uint8Array(await chunk.arrayBuffer());
        await this.#bridge?.writeRecordingChunk(session.sessionId, bytes);
        this.bytesWritten += bytes.length;
        this.#lookAtDisk(session);
      } catch (error) {
        console.error("The recording can't be written any more", error);
        this.writeError = error;
        this.#zone.run(() => this.#tellEnd("Your recording has ended because this computer's disk is full"));
        this.stopRecording(); // otherwise the user would think that it goes on
      }
    });
  }

  /** Warns when the disk is nearly full. */
  #lookAtDisk({ freeBytes }: RecordingFileSession) {
    const recorded = this.recordingDurationSeconds;
    const left = ((freeBytes - this.bytesWritten) * recorded) / this.bytesWritten;
    if (this.isDiskTold || recorded < paceAfter || left > warnBefore) return;
    this.isDiskTold = true;
    const minutes = Math.max(1, Math.floor(left / 60));
    const when = minutes === 1 ? "a minute" : `${String(minutes)} minutes`;
    this.#zone.run(() => {
      this.#toast.tellAtOnce(`This computer's disk is nearly full: your recording ends in about ${when}`);
    });
  }

  /** Ends the recording once the encoder has stopped. The next one can begin while the app finishes the file. */
  async #finish() {
    this.recordingStopping = true; // it may have stopped by itself
    this.#announceEnd();
    this.#stopTimers();
    this.transcript.clearUtteranceStarts();
    await Promise.all([this.chunkWriteChain, this.transcript.flushTranscript()]);
    const { fileSession, bytesWritten, writeError } = this;
    this.#cleanUp();
    if (!fileSession) return;
    this.filesInWork++;
    await this.#save(fileSession, bytesWritten > 0, writeError !== null);
    this.filesInWork--;
  }

  /** Lets the app finish the file and add it to the library. */
  async #save({ sessionId }: RecordingFileSession, hasVideo: boolean, isCutShort: boolean) {
    try {
      if (!hasVideo) throw new Error("Recording did not produce any video data.");
      const finished = await this.#bridge?.finishRecordingFile(sessionId);
      if (isCutShort) {
        const text =
          "<b>Recording saved, but it is cut short.</b><br/>Vimo could not write to disk after a point; the part before it is in <b>Dashboard &rsaquo; Recordings</b>. Check that your PC has free disk space.";
        this.#toast.toast(text, ToastKind.Warning, 8000);
      } else this.#toast.toast(savedMessage(finished?.recording), ToastKind.Success, 8000);
    } catch (error) {
      console.error("Could not save recording", error);
      const text =
        "<b>Recording stopped, but it could not be saved.</b><br/>Check that your PC has free disk space, then try recording again.";
      this.#toast.toast(text, ToastKind.Danger, 8000);
      this.#tellEnd("Your recording could not be saved");
      if (!hasVideo) await this.#discardFile(sessionId);
    }
  }

  async #discard() {
    if (this.fileSession) await this.#discardFile(this.fileSession.sessionId);
    this.#cleanUp();
  }

  async #discardFile(sessionId: string) {
    await this.#bridge?.discardRecordingFile(sessionId).catch(() => null);
  }

  #cleanUp() {
    this.#stopTimers();
    this.#clock.stop();
    this.transcript.end();
    for (const track of this.captureStream?.getTracks() ?? []) track.stop();
    this.pageSound?.close();
    this.soundMix?.close();
    this.#note.isRunning = false;
    Object.assign(this, new RecordingFields());
  }

  #announceEnd() {
    if (this.announcedStart) this.recordingChanges.next("stopped");
    this.announcedStart = false;
  }

  #endPause() {
    clearTimeout(this.reconnectGiveUpTimer);
    this.#clock.resume();
  }

  /** Repeats something outside Angular's zone, so that it doesn't redraw the page. */
  #every(milliseconds: number, run: () => void) {
    this.#zone.runOutsideAngular(() => this.timers.push(setInterval(run, milliseconds)));
  }

  #stopTimers() {
    for (const timer of this.timers.splice(0)) clearInterval(timer);
    clearTimeout(this.reconnectGiveUpTimer);
  }
}

function getStartErrorMessage(error: unknown) {
  const reason = String(error).toLowerCase();
  if (/permission|notallowed/.test(reason))
    return "Your system doesn't let Vimo record its window. Allow it in the system's settings, then try again.";
  if (reason.includes("no space")) return "There is no room left on the disk for a recording.";
  if (/source|window/.test(reason)) return "Vimo's window could not be captured. Please try again.";
  return escapeMarkup(reasonOfApp(error, "Could not start recording. Please try again."));
}

function savedMessage(recording: PublicRecording | null | undefined) {
  const { title = "", hasTranscript = false, durationMs = 0 } = recording ?? {};
  const length = durationMs ? ` (${formatDurationLabel(durationMs)})` : "";
  return `<b>Recording saved${hasTranscript ? " with captions" : ""}.</b><br/>"${escapeMarkup(title || "Your recording")}"${length} is in <b>Dashboard &rsaquo; Recordings</b>, ready to watch.`;
}
