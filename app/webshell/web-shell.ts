// What the desktop shell needs of the program that shows its windows. The rest of `app/` knows only this.
import type {
  BridgeEvents,
  CaptureSource,
  DesktopBridge,
  RoomHandoff,
  SystemNotification,
  WindowRole,
} from "../../protocol/bridge.ts";

export const ownPage = Symbol("own page");

export interface WebShell {
  /** Resolves once the window is there. Its page finds `start` before its first script. */
  openWindow(start: PageStart): Promise<AppWindow>;
  /** Closes every window and ends the program behind them. */
  quit(): Promise<void>;

  listCaptureSources(): Promise<CaptureSource[]>;
  /** Answers the window's next display capture with the id of a source, or with the window's own page. */
  chooseCapture(window: AppWindow, capture: string | typeof ownPage): void;

  /** Shows a notification. A click on it brings the window forward. */
  notify(window: AppWindow, notification: SystemNotification): void;
  /** Opens the system's file dialog over the window. Resolves with null if it is cancelled. */
  pickFile(window: AppWindow, extensions: string[]): Promise<string | null>;
}

export interface AppWindow {
  readonly role: WindowRole;
  /** Whether a page opened it, such as the form of a webinar beside an event. */
  readonly isFromPage: boolean;
  readonly closed: Promise<void>;
  /** Called when the user closes the window, which stays if it returns false. */
  mayClose: () => boolean;
  title(): Promise<string>;
  focus(): Promise<void>;
  hide(): Promise<void>;
  /** Closes without asking. */
  close(): Promise<void>;
  send<E extends keyof BridgeEvents>(event: E, data: BridgeEvents[E]): void;
}

/** What a window's page finds on its bridge before its first script. */
export interface PageStart {
  windowRole: WindowRole;
  handoff: RoomHandoff | null;
}

export type LogLevel = "info" | "warn" | "error";

/** What the shell does for its windows. */
export interface WebShellHost {
  /** The same in every window. */
  readonly bridgeValues: Pick<DesktopBridge, "desktopRestUrl" | "canSignInWithGoogle">;
  /** Answers a call of the page, with values as the page sent them. Bytes hold until then: copy what is kept. */
  answerCall(window: AppWindow, name: string, values: unknown[]): Promise<unknown>;
  servePage(request: Request): Response | Promise<Response>;
  /** `path` is what follows "vimo-media://". */
  serveMedia(path: string, range: string | null): Promise<Response>;
  openExternal(url: string): void;
  /** Called when the window's page was left or loaded anew, so that what it had open is no longer its own. */
  pageLeft(window: AppWindow): void;
  /** Called when all windows are gone although nobody closed them. */
  crashed(): void;
  log(level: LogLevel, ...parts: unknown[]): void;
  /** Set to mirror what pages write to their console. */
  pageLog?: (level: LogLevel, words: string) => void;
}
