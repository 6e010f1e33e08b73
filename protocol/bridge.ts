// What the desktop app gives the page in each of its windows, on `window.vimo`. A plain browser has none. A failed
// call rejects with the app's own message after the words "Error: ".
import * as v from "valibot";

declare global {
  interface Window {
    vimo?: DesktopBridge | undefined;
  }
}

export interface DesktopBridge {
  /** "main" for the dashboard window, "room" for an event window. */
  readonly windowRole: WindowRole;
  /** The platform's address, for REST calls, sockets and files. */
  readonly desktopRestUrl: string;
  /** False when this build has no Google client id: then no button is offered. */
  readonly canSignInWithGoogle: boolean;

  /** Returns what an event window was opened with, once. Afterwards, and in the dashboard window, it is null. */
  takeRoomHandoff(): RoomHandoff | null;
  /** Opens the window of an event's route, or brings the open one forward and tells it by `onRoomWanted`. */
  openRoomWindow(handoff: RoomHandoff): Promise<boolean>;
  /** Called in an event's window when its event is wanted again. */
  onRoomWanted(callback: (handoff: RoomHandoff) => void): void;
  /** Called in the dashboard's window when an event's has closed. */
  onRoomClosed(callback: () => void): void;
  /** Closes the calling event window and brings the dashboard forward. Resolves with false for the dashboard window. */
  closeRoomWindow(): Promise<boolean>;
  /** Closes the dashboard's window, or hides it while events run. Resolves with false for an event window. */
  closeDashboard(): Promise<boolean>;

  getAppVersion(): Promise<string>;
  /** A click on the notification brings the calling window forward. */
  showNotification(notification: SystemNotification): Promise<boolean>;
  /** Signs in by the user's browser. Waits at most two minutes for the answer. */
  signInWithGoogle(): Promise<GoogleSignIn>;
  /** Seals a short secret with the system's keystore, so that the page can store it. */
  sealSecret(text: string): Promise<string>;
  unsealSecret(sealed: string): Promise<string>;

  /** Screens and windows that can be shared, each with a picture. */
  listCaptureSources(): Promise<CaptureSource[]>;
  /** Chooses the source that answers this window's next `getDisplayMedia`. */
  chooseCaptureSource(id: string): Promise<boolean>;

  /**
   * Resolves with this window's picture as its user sees it, until the track is stopped. The page goes on as before,
   * and nothing says that it is captured. Null if only `getDisplayMedia` gives it.
   */
  openWindowPicture(): Promise<MediaStreamTrack | null>;
  /** Whether a recording makes the window stutter on this machine. */
  recordsSlowly(): Promise<boolean>;
  /** Makes this window's next `getDisplayMedia` (within a minute) a capture of the page itself with its sound. */
  getRecordingSource(): Promise<RecordingSource | null>;
  startRecordingFile(recording: RecordingStart): Promise<RecordingFileSession>;
  /** Resolves with false if the file was closed already because the program is quitting. */
  writeRecordingChunk(sessionId: string, bytes: Uint8Array): Promise<boolean>;
  finishRecordingFile(sessionId: string): Promise<FinishedRecording | null>;
  discardRecordingFile(sessionId: string): Promise<null>;
  appendRecordingTranscript(recordingId: string, lines: TranscriptLine[]): Promise<boolean>;
  /** Called when the window is about to close, so that the page ends its recording. */
  onStopRecordingForQuit(callback: () => void): void;
  /** Sets whether the page is asked before its window closes. */
  askBeforeClosing(isWanted: boolean): Promise<null>;
  /** Called when the user closes such a window. Ask them, then call `closeRoomWindow` or `closeDashboard`. */
  onCloseAsked(callback: () => void): void;

  listRecordings(userId?: string | null): Promise<PublicRecording[]>;
  getRecordingTranscript(id: string): Promise<TranscriptLine[]>;
  renameRecording(id: string, title: string): Promise<PublicRecording>;
  /** If `deleteFile` is false the video stays on disk and only leaves the list. */
  deleteRecording(id: string, deleteFile?: boolean | null): Promise<boolean>;
  revealRecording(id: string): Promise<boolean>;
  /** Lets the user pick the moved video. Resolves with null if they cancel. */
  locateRecording(id: string): Promise<PublicRecording | null>;

  rtmpAvailable(): Promise<boolean>;
  startRtmpStream(stream: RtmpStart): Promise<RtmpStarted>;
  writeRtmpChunk(bytes: Uint8Array): Promise<RtmpWriteAnswer>;
  stopRtmpStream(): Promise<RtmpStopped | null>;
  getRtmpStats(): Promise<RtmpProgress | null>;

  getUpdateState(): Promise<UpdateState>;
  /** Resolves with "none" if this is the newest version. */
  checkForUpdates(): Promise<UpdateState>;
  /** Downloads an update, which is installed when the program quits. `onUpdateState` tells the progress. */
  downloadUpdate(): Promise<UpdateState>;
  /** Quits, installs the downloaded update and starts again. */
  installUpdate(): Promise<boolean>;
  onUpdateState(callback: (state: UpdateState) => void): void;
}

export type WindowRole = "main" | "room";

const roomHandoff = v.object({
  /** The event route, with its query. */
  url: v.pipe(v.string(), v.regex(/^\/(?![/\\])/)),
  /** Copy of the dashboard window's session storage. */
  session: v.record(v.string(), v.string()),
});
export interface RoomHandoff extends v.InferOutput<typeof roomHandoff> {}

/** One with a `tag` replaces the last one that had the same. */
const systemNotification = v.object({ title: v.string(), body: v.string(), tag: v.optional(v.string()) });
export interface SystemNotification extends v.InferOutput<typeof systemNotification> {}

export interface GoogleSignIn {
  idToken: string;
  /** A random text. It stands in the token, too, and whoever checks the token compares both. */
  nonce: string;
}

export interface CaptureSource {
  id: string;
  name: string;
  type: "screen" | "window";
  /** Data URL, or "" if the system gives no picture. */
  thumbnail: string;
}

export interface RecordingSource extends CaptureSource {
  videoSourceId: string;
  audioSourceId: string;
}

const optionalText = v.nullish(v.pipe(v.union([v.string(), v.number()]), v.transform(String)), "");

const recordingStart = v.object({
  fileName: v.string(),
  extension: v.string(),
  userId: optionalText,
  eventId: optionalText,
  eventName: optionalText,
  /** "webinar", or anything else for a meeting. */
  mode: optionalText,
});
export interface RecordingStart extends v.InferInput<typeof recordingStart> {}

export interface RecordingFileSession {
  sessionId: string;
  filePath: string;
  recordingId: string;
  /** Bytes that are free on the disk. */
  freeBytes: number;
}

export interface FinishedRecording {
  filePath: string;
  recording: PublicRecording | null;
}

export interface PublicRecording {
  id: string;
  eventId: string;
  title: string;
  mode: "meeting" | "webinar";
  /** The file's name, without its folder. */
  fileName: string;
  /** "interrupted" means that it is marked as being written, but nothing writes it any more. */
  status: "recording" | "ready" | "interrupted";
  fileExists: boolean;
  startedAt: number;
  endedAt: number | null;
  durationMs: number;
  sizeBytes: number;
  hasTranscript: boolean;
  transcriptLines: number;
  /** "vimo-media://…", which media elements can play as it is. */
  videoUrl: string;
  /** Empty while there is no picture. */
  thumbnailUrl: string;
}

export const transcriptLine = v.object({
  /** Milliseconds from the start of the video. */
  t: v.number(),
  /** When it was spoken, in milliseconds since 1970. */
  at: v.number(),
  speaker: v.string(),
  text: v.string(),
  groupId: v.string(),
  groupName: v.string(),
});
export interface TranscriptLine extends v.InferOutput<typeof transcriptLine> {}

const rtmpStart = v.object({
  rtmpUrl: v.string(),
  videoIsH264: v.boolean(),
  /** "mp4", or anything else for Matroska and WebM. */
  inputFormat: v.string(),
  /** Seconds since the stream began, when it is resumed. */
  timestampOffset: v.nullish(v.number(), 0),
});
export interface RtmpStart extends v.InferInput<typeof rtmpStart> {}

export interface RtmpStarted {
  started: true;
  encoding: "copy" | "transcode";
}

/** "slow" means that it was written, but the uplink is behind. */
export type RtmpWriteAnswer = "ok" | "slow" | "closed";

export interface RtmpStopped {
  stopped: true;
  /** The last lines that the encoder wrote. */
  log: string;
}

export interface RtmpProgress {
  kbps: number;
  totalBytes: number;
  /** How fast it encodes: 1 is real time. */
  speed: number;
  droppedFrames: number;
  /** When the encoder last told how it does, as it does each second unless the line stands still. */
  at: number;
  /** Milliseconds that the oldest piece of the stream has waited for the line. */
  waited: number;
}

export interface UpdateState {
  /** "unsupported" means that this build has no release address, "ready" that an update is installed on quit. */
  status: "unsupported" | "idle" | "checking" | "none" | "available" | "downloading" | "ready" | "error";
  /** The new version, or "" if there is none. */
  version: string;
  notes: string;
  totalBytes: number;
  receivedBytes: number;
  /** What went wrong, for the user. */
  error: string;
}

/** Operations that go to the app and come back with an answer. */
export type BridgeCall = Exclude<
  keyof DesktopBridge,
  | "windowRole"
  | "desktopRestUrl"
  | "canSignInWithGoogle"
  | "takeRoomHandoff"
  | "openWindowPicture"
  | "recordsSlowly"
  | "onStopRecordingForQuit"
  | "onCloseAsked"
  | "onRoomWanted"
  | "onRoomClosed"
  | "onUpdateState"
>;

/** What the app tells a page unasked. */
export interface BridgeEvents {
  stopRecordingForQuit: null;
  closeAsked: null;
  roomWanted: RoomHandoff;
  roomClosed: null;
  updateState: UpdateState;
}

const bytes = v.instance(Uint8Array);
const id = v.string();

/** The app checks what a page sends against these. */
export const bridgeArguments = {
  openRoomWindow: v.tuple([roomHandoff]),
  closeRoomWindow: v.tuple([]),
  closeDashboard: v.tuple([]),
  askBeforeClosing: v.tuple([v.boolean()]),
  getAppVersion: v.tuple([]),
  showNotification: v.tuple([systemNotification]),
  signInWithGoogle: v.tuple([]),
  sealSecret: v.tuple([v.string()]),
  unsealSecret: v.tuple([v.string()]),
  listCaptureSources: v.tuple([]),
  chooseCaptureSource: v.tuple([id]),
  getRecordingSource: v.tuple([]),
  startRecordingFile: v.tuple([recordingStart]),
  writeRecordingChunk: v.tuple([id, bytes]),
  finishRecordingFile: v.tuple([id]),
  discardRecordingFile: v.tuple([id]),
  appendRecordingTranscript: v.tuple([id, v.array(v.looseObject({}))]),
  listRecordings: v.tuple([v.nullish(v.union([v.string(), v.number()]))]),
  getRecordingTranscript: v.tuple([id]),
  renameRecording: v.tuple([id, v.string()]),
  deleteRecording: v.tuple([id, v.nullish(v.boolean(), true)]),
  revealRecording: v.tuple([id]),
  locateRecording: v.tuple([id]),
  rtmpAvailable: v.tuple([]),
  startRtmpStream: v.tuple([rtmpStart]),
  writeRtmpChunk: v.tuple([bytes]),
  stopRtmpStream: v.tuple([]),
  getRtmpStats: v.tuple([]),
  getUpdateState: v.tuple([]),
  checkForUpdates: v.tuple([]),
  downloadUpdate: v.tuple([]),
  installUpdate: v.tuple([]),
} satisfies Record<BridgeCall, v.GenericSchema>;
