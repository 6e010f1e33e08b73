/*
 * Keeps the state of one window and turns its methods into DevTools commands, which `command`
 * sends over the window's session. `prepare` installs a script that gives each load of the page
 * its bridge, with the window's start values written into it; `forgetHandoff` replaces that script
 * when the values change. Events for the page take another way, through `send` and the socket that
 * the shell puts here. The shell also calls `markClosed`, for which `close` waits.
 */
import { readFileSync } from "node:fs";
import { stripTypeScriptTypes } from "node:module";
import { join } from "node:path";
import type { WebSocket } from "ws";
import {
  bridgeArguments,
  type BridgeEvents,
  type DesktopBridge,
  type SystemNotification,
  type WindowRole,
} from "../../../protocol/bridge.ts";
import { desktopOrigin } from "../../../protocol/page-policy.ts";
import type { AppWindow, PageStart } from "../web-shell.ts";
import type { DevTools, Parameters } from "./devtools.ts";
import { mediaPath } from "./page-server.ts";
import type { SharedFile } from "./shared-file.ts";

interface PageEvents extends BridgeEvents {
  notify: SystemNotification;
  pictureLost: null;
}

interface WindowStart extends PageStart, Pick<DesktopBridge, "desktopRestUrl" | "canSignInWithGoogle"> {
  socketPath: string;
  hidesBrowser: boolean;
}

interface WindowPlace {
  windowId: number;
  bounds: { windowState: string };
}

export class ChromiumWindow implements AppWindow {
  readonly role: WindowRole;
  readonly isFromPage: boolean;
  readonly closed: Promise<void>;
  /**
   * Asked by the shell before a page closes; false keeps the window open.
   */
  mayClose = () => true;
  socket: WebSocket | undefined;
  /** The id of this load of the page, as each one has its own. */
  page = "";
  /**
   * In milliseconds like `Date.now()`. At 0, no closing question passes for a navigation.
   */
  navigatedAt = 0;
  sharedFile: SharedFile | undefined;
  readonly markClosed: () => void;
  readonly targetId: string;
  readonly #devtools: DevTools;
  readonly #session: string;
  #start: WindowStart;
  #script = "";

  constructor(devtools: DevTools, targetId: string, session: string, isFromPage: boolean, start: WindowStart) {
    this.#devtools = devtools;
    this.targetId = targetId;
    this.#session = session;
    this.#start = start;
    this.isFromPage = isFromPage;
    this.role = start.windowRole;
    const closed = Promise.withResolvers<void>();
    this.closed = closed.promise;
    this.markClosed = closed.resolve;
  }

  async prepare() {
    // The first brings the events of loading, dialogs and navigation, the second the news of a
    // crash.
    await Promise.all([this.command("Page.enable"), this.command("Inspector.enable"), this.#installScript()]);
  }

  command<T>(method: string, params?: Parameters) {
    return this.#devtools.send<T>(method, params, this.#session);
  }

  /**
   * Without a socket the event is dropped, not kept for later.
   */
  send<E extends keyof PageEvents>(event: E, data: PageEvents[E]) {
    this.socket?.send(JSON.stringify({ event, data }));
  }

  /** Keeps a page that is loaded anew from getting the hand-off a second time. */
  async forgetHandoff() {
    this.#start = { ...this.#start, handoff: null };
    // Noted first, as `#installScript` overwrites it. The old script goes only when the new one is
    // there, so a reload in between still gets a bridge.
    const old = this.#script;
    await this.#installScript();
    await this.command("Page.removeScriptToEvaluateOnNewDocument", { identifier: old });
  }

  /** Makes what follows count as the user's doing, which captures and questions before closing need. */
  async giveUserGesture() {
    await this.command("Runtime.evaluate", { expression: "0", userGesture: true });
  }

  async evaluate<T>(expression: string) {
    const { result } = await this.command<{ result: { value: T } }>("Runtime.evaluate", { expression });
    return result.value;
  }

  async title() {
    const { targetInfo } = await this.command<{ targetInfo: { title: string } }>("Target.getTargetInfo");
    return targetInfo.title;
  }

  async focus() {
    const { windowId, bounds } = await this.#place();
    if (bounds.windowState === "minimized") await this.#setState(windowId, "normal");
    await this.command("Page.bringToFront");
  }

  async hide() {
    const { windowId, bounds } = await this.#place();
    if (bounds.windowState === "fullscreen") await this.#setState(windowId, "normal"); // Chromium insists
    await this.#setState(windowId, "minimized");
  }

  /**
   * A target that is already gone is no error, and `closed` settles either way once the shell has
   * noticed.
   */
  async close() {
    await this.#devtools.send("Target.closeTarget", { targetId: this.targetId }).catch(() => {});
    await this.closed;
  }

  #place() {
    const { targetId } = this;
    // Sent without the session, since window bounds are the browser's matter and not the page's.
    return this.#devtools.send<WindowPlace>("Browser.getWindowForTarget", { targetId });
  }

  #setState(windowId: number, windowState: "normal" | "minimized") {
    return this.#devtools.send("Browser.setWindowBounds", { windowId, bounds: { windowState } });
  }

  async #installScript() {
    const start = {
      ...this.#start,
      origin: desktopOrigin,
      mediaPath,
      calls: Object.keys(bridgeArguments),
      fileWorker: pageScript("shared-file"),
    };
    // The file's text becomes a function's body, so its names stay out of the page's globals. JSON
    // is a valid JavaScript expression and can stand as the argument.
    const source = `(function (start) {${pageScript("page-bridge")}})(${JSON.stringify(start)});`;
    const script = await this.command<{ identifier: string }>("Page.addScriptToEvaluateOnNewDocument", {
      source,
      runImmediately: true,
    });
    this.#script = script.identifier;
  }
}

/**
 * Each script is read once and kept, as every window needs both.
 */
const pageScripts = new Map<string, string>();

function pageScript(name: "page-bridge" | "shared-file") {
  let text = pageScripts.get(name);
  if (text === undefined) {
    // This only takes types out, so the scripts can't use syntax that needs code generated, such
    // as enums.
    text = stripTypeScriptTypes(readFileSync(join(import.meta.dirname, "page", `${name}.ts`), "utf8"));
    pageScripts.set(name, text);
  }
  return text;
}
