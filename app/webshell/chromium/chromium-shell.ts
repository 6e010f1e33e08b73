// The web shell on an installed Chromium.
import { randomUUID } from "node:crypto";
import type { WebSocket } from "ws";
import type { SystemNotification } from "../../../protocol/bridge.ts";
import { desktopOrigin } from "../../../protocol/page-policy.ts";
import type { AppWindow, PageStart, WebShell, WebShellHost } from "../web-shell.ts";
import { Browser, type BrowserSettings } from "./browser.ts";
import { ChromiumWindow } from "./chromium-window.ts";
import { type Capture, DisplayCapture } from "./display-capture.ts";
import { followDownloads } from "./downloads.ts";
import { pickFile } from "./file-dialog.ts";
import { PageServer } from "./page-server.ts";
import { type PlaceInFile, SharedFile } from "./shared-file.ts";
import { canTakePicture, WindowPicture } from "./window-picture.ts";

export interface ChromiumSettings extends BrowserSettings {
  /** Whether the keys and the menu that reload a page and open its tools are off. Developers keep them. */
  hidesBrowser: boolean;
}

/**
 * A window that was asked for and isn't ready yet. `#attached` resolves its promise, for which
 * both `openWindow` and `#admit` wait.
 */
interface Opening {
  start: PageStart;
  window: PromiseWithResolvers<ChromiumWindow>;
}

/**
 * A request from the page's script. Its answer carries the same `id`, since a later call may be
 * answered first.
 */
interface PageCall {
  id: number;
  name: string;
  values: unknown[];
  /** Place of the last value in the window's shared file, if it consists of bytes, or null if they come next. */
  inFile: PlaceInFile | null;
  /**
   * Whether a binary message follows with the last value. The call is then kept until that
   * arrives.
   */
  inNextFrame: boolean;
}

const openingTimeLimit = 60_000;
const permissions = ["notifications", "camera", "microphone", "clipboard-read", "clipboard-write", "local-fonts"];

/**
 * Runs one Chromium for all windows and brings together what arrives separately: the opening that
 * was asked for, the target that Chromium attaches and the socket that the page connects. The
 * window id joins them: `openWindow` puts it into the address, `#attached` reads it from the
 * target's URL and `#connect` gets it from the page server. Chromium's events name a session or a
 * target instead, so windows are found by these as well.
 */
export class ChromiumShell implements WebShell {
  readonly #host: WebShellHost;
  readonly #settings: ChromiumSettings;
  readonly #server: PageServer;
  /**
   * By window id, from the call of `openWindow` until it settles.
   */
  readonly #openings = new Map<string, Opening>();
  readonly #windows = new Map<string, ChromiumWindow>();
  /**
   * The same windows as in `#windows`, by DevTools session. `#closed` takes a window out of both.
   */
  readonly #sessions = new Map<string, ChromiumWindow>();
  readonly #capture: DisplayCapture;
  /**
   * Weak, so a closed picture needs no removal and goes with its window.
   */
  readonly #pictures = new WeakMap<ChromiumWindow, WindowPicture>();
  /**
   * Ids of targets already handed to the user's browser. A changed URL and a paused request can
   * both report the same window, which must open there only once.
   */
  readonly #sentOut = new Set<string>();
  #port = 0;
  /**
   * Undefined before the first window and after Chromium's end, so that the next `openWindow`
   * starts it anew.
   */
  #browser: Browser | undefined;
  #quitting = false;

  constructor(host: WebShellHost, settings: ChromiumSettings) {
    this.#host = host;
    this.#settings = settings;
    this.#capture = new DisplayCapture(!settings.headless);
    this.#server = new PageServer(host, {
      admit: (id) => this.#admit(id),
      connect: (id, page, socket) => this.#connect(id, page, socket),
    });
  }

  /**
   * Resolves when `#attached` has prepared the window with this id. Rejects if Chromium ends or
   * the time runs out first.
   */
  async openWindow(start: PageStart): Promise<AppWindow> {
    const id = randomUUID();
    const window = Promise.withResolvers<ChromiumWindow>();
    window.promise.catch(() => {}); // if Chromium doesn't even start, nobody waits for it yet
    this.#openings.set(id, { start, window });
    const limit = setTimeout(() => window.reject(new Error("The window did not open in time.")), openingTimeLimit);
    try {
      const address = this.#server.openAddress(id);
      // A Chromium that has to be started gets the address on its command line and opens the
      // window by itself.
      if (this.#browser) await this.#browser.openWindow(address);
      else await this.#startBrowser(address);
      return await window.promise;
    } finally {
      clearTimeout(limit);
      this.#openings.delete(id);
    }
  }

  async quit() {
    // Set first, as `#askedToClose` then accepts every question and `#browserEnded` reports no
    // crash.
    this.#quitting = true;
    await this.#browser?.quit();
    this.#server.close();
  }

  listCaptureSources = () => this.#capture.listSources();

  chooseCapture(window: AppWindow, capture: Capture) {
    this.#capture.choose(window, capture);
  }

  notify(window: AppWindow, notification: SystemNotification) {
    (window as ChromiumWindow).send("notify", notification);
  }

  pickFile = (window: AppWindow, extensions: string[]) => pickFile(window as ChromiumWindow, extensions);

  /**
   * Registers the handlers before it sends the commands that set the events going, so that no
   * window is missed.
   */
  async #startBrowser(address: string) {
    // The server outlives a browser that ended, so a second start uses the same port again.
    this.#port ||= await this.#server.listen();
    const browser = new Browser(this.#settings, this.#port, address);
    this.#browser = browser;
    // This also covers a program that can't be started, as `ended` resolves with a reason then
    // too.
    void browser.ended.then((reason) => this.#browserEnded(reason));
    const { devtools } = browser;
    devtools.on<{ sessionId: string; targetInfo: Target }>("Target.attachedToTarget", ({ sessionId, targetInfo }) =>
      this.#attached(sessionId, targetInfo).catch((error: unknown) => this.#host.log("error", "Window:", error)),
    );
    // A page's own window has no address yet when it opens.
    devtools.on<{ targetInfo: Target }>("Target.targetInfoChanged", ({ targetInfo: { targetId, url } }) => {
      // The slash matters: without it, a longer host that begins like ours would count as our
      // page. Addresses such as `about:blank` don't match the first test and stay.
      if (/^https?:/.test(url) && !url.startsWith(`${desktopOrigin}/`)) this.#sendOut(targetId, url);
    });
    // What a frame opens has to leave as well, even if it leads to the platform itself.
    devtools.on<{ frameId: string; request: { url: string } }>("Fetch.requestPaused", ({ frameId, request }) =>
      this.#sendOut(frameId, request.url.replace(desktopOrigin, this.#host.bridgeValues.desktopRestUrl)),
    );
    devtools.on<{ sessionId: string }>("Target.detachedFromTarget", ({ sessionId }) => this.#closed(sessionId));
    devtools.on<{ type: string }>("Page.javascriptDialogOpening", ({ type }, session) => {
      if (type === "beforeunload") this.#askedToClose(session);
    });
    // A `beforeunload` question that follows within a second belongs to this navigation, and
    // `#askedToClose` lets it pass.
    devtools.on<{ frameId: string }>("Page.frameRequestedNavigation", ({ frameId }, session) => {
      const window = this.#sessions.get(session ?? "");
      // The page itself has the window's id, frames within it have others.
      if (window?.targetId === frameId) window.navigatedAt = Date.now();
    });
    devtools.on("Page.loadEventFired", (_, session) => {
      const window = this.#sessions.get(session ?? "");
      // Without a gesture since loading, Chromium closes a window unasked.
      window?.giveUserGesture().catch(() => {});
    });
    devtools.on<ConsoleCall>("Runtime.consoleAPICalled", ({ type, args }) => {
      // Objects and errors come with a description. A string has only its value and is logged with
      // its quotes.
      const words = args.map(({ value, description }) => description ?? JSON.stringify(value));
      this.#host.pageLog?.(levelOf(type), words.join(" "));
    });
    devtools.on<Thrown>("Runtime.exceptionThrown", ({ exceptionDetails: { text, exception } }) =>
      this.#host.pageLog?.("error", `${text} ${exception?.description ?? ""}`),
    );
    devtools.on<{ entry: LogEntry }>("Log.entryAdded", ({ entry: { level, text, url = "" } }) =>
      this.#host.pageLog?.(levelOf(level), `${text} ${url}`),
    );
    // The `sessionId` in the data is a number that belongs to the cast, while `session` tells the
    // window.
    devtools.on<{ data: string; sessionId: number }>("Page.screencastFrame", ({ data, sessionId }, session) => {
      const window = this.#sessions.get(session ?? "");
      const picture = window && this.#pictures.get(window);
      picture?.takeCast(Buffer.from(data, "base64"), sessionId).catch(() => {}); // the window is closing
    });
    devtools.on("Inspector.targetCrashed", (_, session) => {
      this.#host.log("error", "A window's page crashed; it is loaded again.");
      void this.#sessions.get(session ?? "")?.command("Page.reload");
    });
    // A page's main frame has the id of its target, so a download finds its window by that. One
    // begun in an inner frame finds none and stays unreported.
    await followDownloads(devtools, (frameId, news) => {
      const window = this.#windows.values().find(({ targetId }) => targetId === frameId);
      if (window) this.notify(window, news);
    });
    // Pages are attached only after this, and `#admit` waits for that, so Chromium has the cookie
    // before an opening is admitted.
    await devtools.send("Storage.setCookies", { cookies: [this.#server.pass] });
    const filter = [{ type: "page" }];
    await devtools.send("Target.setDiscoverTargets", { discover: true, filter });
    // New pages stand still until `#attached` lets them run, which gives time to install the
    // bridge. With `flatten`, all sessions share one connection and each message names its own.
    const attach = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true, filter };
    await devtools.send("Target.setAutoAttach", attach);
    // Nothing waits for these, so a name that Chromium refuses holds up neither the others nor the
    // start.
    for (const name of permissions) {
      const permission = { name, ...(name.startsWith("clipboard") && { allowWithoutSanitization: true }) };
      void devtools
        .send("Browser.setPermission", { permission, setting: "granted", origin: desktopOrigin })
        .catch(() => {});
    }
  }

  /**
   * Sorts a new target: a window opened by a frame is turned away, a tab of the browser's own is
   * closed, and the rest become windows, whether `openWindow` asked for them or a page opened
   * them.
   */
  async #attached(session: string, target: Target) {
    const devtools = this.#browser?.devtools;
    if (!devtools) return;
    // The opener is a known target only if a page itself opened the window; a frame within it has
    // another id. Windows from `openWindow` have no opener and skip this.
    if (target.openerFrameId && !this.#windows.values().some(({ targetId }) => targetId === target.openerFrameId)) {
      await this.#turnAway(session, target);
      return;
    }
    const id = this.#server.windowOf(target.url);
    const opening = this.#openings.get(id ?? "");
    if (!opening && target.url.startsWith("chrome:")) {
      await devtools.send("Target.closeTarget", { targetId: target.targetId }); // a tab of the browser's own
      return;
    }
    // A window that a page opened may have no id in its address. It gets one here, so that its
    // socket path leads back to it.
    const windowId = id ?? randomUUID();
    const window = new ChromiumWindow(devtools, target.targetId, session, opening === undefined, {
      // A window that a page opened itself, such as its help, is like the dashboard's.
      ...(opening?.start ?? { windowRole: "main", handoff: null }),
      ...this.#host.bridgeValues,
      socketPath: this.#server.socketPath(windowId),
      hidesBrowser: this.#settings.hidesBrowser,
    });
    // Entered before the page runs, as its events and its socket may arrive while the commands
    // below are still under way.
    this.#sessions.set(session, window);
    this.#windows.set(windowId, window);
    // Together, as a window without an opener answers nothing before it runs.
    await Promise.all([window.prepare(), window.command("Runtime.runIfWaitingForDebugger")]);
    if (this.#host.pageLog) await Promise.all([window.command("Runtime.enable"), window.command("Log.enable")]);
    // Only now do `openWindow` and `#admit` go on, when the bridge script is in place.
    opening?.window.resolve(window);
  }

  /** Opens a foreign address in the user's browser and closes its window here. */
  #sendOut(targetId: string, url: string) {
    if (this.#sentOut.has(targetId)) return;
    this.#sentOut.add(targetId);
    this.#host.openExternal(url);
    this.#close(targetId);
  }

  /**
   * Sends out the window of a frame in our page, such as a player's, as whatever it wrote there would pass for ours.
   * Its first request tells where it leads, and one that leads nowhere is closed.
   */
  async #turnAway(session: string, { targetId }: Target) {
    // Set before the commands, so the window is closed even if they fail. If a request has led to
    // `#sendOut` by then, this second attempt does nothing.
    setTimeout(() => this.#close(targetId), 2000);
    // Without patterns this pauses every request, and as nobody continues it, the page never
    // loads. It has to come before the window is let run.
    await this.#browser?.devtools.send("Fetch.enable", {}, session);
    await this.#browser?.devtools.send("Runtime.runIfWaitingForDebugger", {}, session);
  }

  #close(targetId: string) {
    this.#browser?.devtools.send("Target.closeTarget", { targetId }).catch(() => {}); // it is gone
  }

  /**
   * Waits for an opening that is still under way and rejects if that fails. Otherwise it tells at
   * once whether the window is known.
   */
  async #admit(id: string) {
    await this.#openings.get(id)?.window.promise;
    return this.#windows.has(id);
  }

  /**
   * Resolves nothing itself: false means that there is no such window. A new socket with the same
   * `page` is a reconnection and keeps the picture; another `page` is a new load, so the picture
   * ends and the host hears that the old page has left.
   */
  #connect(id: string, page: string, socket: WebSocket) {
    const window = this.#windows.get(id);
    if (!window) return false;
    if (window.page && window.page !== page) {
      this.#pictures.get(window)?.close();
      this.#host.pageLeft(window);
    }
    window.page = page;
    window.socket?.close();
    window.socket = socket;
    socket.on("error", () => {});
    // Only one call can wait, so its bytes have to be the very next message. Bytes without a
    // waiting call are ignored.
    let waiting: PageCall | undefined;
    socket.on("message", (data: Buffer, isBinary) => {
      const call = isBinary ? waiting : (JSON.parse(data.toString()) as PageCall);
      waiting = undefined;
      if (!isBinary && call?.inNextFrame) waiting = call;
      else if (call) this.#answerOver(socket, window, call, isBinary ? data : undefined);
    });
    return true;
  }

  /**
   * Answers over the socket that the call came from, even if the window has a newer one. A missing
   * result becomes null, as JSON would drop the key.
   */
  #answerOver(socket: WebSocket, window: ChromiumWindow, call: PageCall, frame?: Buffer) {
    const { id, name } = call;
    this.#answer(window, call, frame)
      .then((result) => ({ id, result: result ?? null }))
      .catch((error: unknown) => {
        const message = error instanceof Error ? error.message : String(error);
        this.#host.log("warn", `Bridge, ${name}:`, message);
        return { id, error: message };
      })
      .then((answer) => socket.send(JSON.stringify(answer)))
      .catch((error: unknown) => this.#host.log("error", "Bridge:", name, error));
  }

  /**
   * Handles what concerns the window and Chromium here and passes other names to the host, with
   * the bytes as the last value.
   */
  async #answer(window: ChromiumWindow, { name, values, inFile }: PageCall, frame?: Buffer): Promise<unknown> {
    const bytes = inFile ? window.sharedFile?.read(inFile) : frame;
    switch (name) {
      case "handoffTaken":
        return window.forgetHandoff();
      case "shareFile":
        void window.sharedFile?.close();
        // The field is empty if no such file is found, and false tells the page so.
        window.sharedFile = await SharedFile.find(this.#settings.profile, String(values[0]));
        return window.sharedFile !== undefined;
      case "openPicture":
        return this.#openPicture(window, values.map(Number));
      case "resizePicture":
        return this.#pictures.get(window)?.resize(sizeOf(values.map(Number)));
      case "closePicture":
        return this.#pictures.get(window)?.close();
      case "recordsSlowly":
        return this.#recordsSlowly(window);
      case "focusWindow":
        return window.focus();
      case "openExternal":
        return this.#host.openExternal(String(values[0]));
      case "beginSmallWindow":
        return window.giveUserGesture();
      case "beginDisplayCapture":
        await window.giveUserGesture();
        return this.#capture.begin(window);
      case "endDisplayCapture":
        return this.#capture.end(window);
      default:
        return this.#host.answerCall(window, name, bytes ? [...values, bytes] : values);
    }
  }

  /** Starts pictures of the window. Resolves with false if only Chromium can capture it, as on other systems. */
  async #openPicture(window: ChromiumWindow, [at = 0, ...size]: number[]) {
    // The values `[4096, 1280, 720]` give an `at` of 4096 and a page of 1280 by 720.
    const file = window.sharedFile;
    if (!file || this.#settings.headless) return false;
    const lost = (reason: unknown) => {
      this.#host.log("error", "The window's picture is lost:", reason);
      window.send("pictureLost", null);
    };
    this.#pictures.get(window)?.close();
    const picture = new WindowPicture({ window, file, at, page: sizeOf(size), lost });
    // Entered before `open`, so that frames arriving meanwhile already find their picture.
    this.#pictures.set(window, picture);
    try {
      await picture.open();
      return true;
    } catch (error) {
      this.#host.log("info", "Chromium captures the window itself:", error);
      return false;
    }
  }

  /** Whether a recording would be slow. Without a graphics card Chromium draws a captured page 5 to 10 times slower. */
  async #recordsSlowly(window: ChromiumWindow) {
    const { gpu } = (await this.#browser?.devtools.send<SystemInfo>("SystemInfo.getInfo")) ?? {};
    // Without a status, or without a browser, this is true. A status that merely begins with
    // `enabled` counts as drawn by the card.
    const drawsInSoftware = !gpu?.featureStatus?.["gpu_compositing"]?.startsWith("enabled");
    return drawsInSoftware && (this.#settings.headless || !(await canTakePicture(window)));
  }

  #askedToClose(session = "") {
    const window = this.#sessions.get(session);
    if (!window) return;
    // The question also comes before a page is left for another address.
    const isNavigating = Date.now() - window.navigatedAt < 1000;
    // With a navigation 300 ms ago the page may go without `mayClose` being asked; after 1500 ms
    // it is asked, unless the program quits.
    const accept = isNavigating || this.#quitting || window.mayClose();
    void window.command("Page.handleJavaScriptDialog", { accept }).catch(() => {});
  }

  /**
   * Runs when a target detaches and for each session left when Chromium ends. A second call for
   * the same session finds nothing.
   */
  #closed(session: string) {
    const window = this.#sessions.get(session);
    if (!window) return;
    this.#sessions.delete(session);
    for (const [id, other] of this.#windows) if (other === window) this.#windows.delete(id);
    window.socket?.terminate();
    this.#pictures.get(window)?.close();
    void window.sharedFile?.close();
    // Last, so that whoever waits for `closed` finds the window gone from both maps.
    window.markClosed();
  }

  #browserEnded(reason: string) {
    this.#browser = undefined;
    for (const opening of this.#openings.values()) opening.window.reject(new Error(reason));
    this.#openings.clear();
    // Has to come before the loop below, which empties `#sessions`.
    if (this.#sessions.size && !this.#quitting) this.#host.crashed();
    for (const session of [...this.#sessions.keys()]) this.#closed(session);
  }
}

const sizeOf = ([width = 0, height = 0]: number[]) => ({ width, height });

interface SystemInfo {
  gpu: { featureStatus?: Record<string, string> };
}

interface ConsoleCall {
  type: string;
  args: { value?: unknown; description?: string }[];
}

interface Thrown {
  exceptionDetails: { text: string; exception?: { description?: string } };
}

/** Chromium's own messages about a page. */
interface LogEntry {
  level: string;
  text: string;
  url?: string;
}

/**
 * So `assert` becomes an error, `warning` a warning, and `log` or `verbose` mere information.
 */
const levelOf = (type: string) => (/error|assert/.test(type) ? "error" : type === "warning" ? "warn" : "info");

interface Target {
  targetId: string;
  url: string;
  /** The page or the frame in it that opened this window. */
  openerFrameId?: string;
}
