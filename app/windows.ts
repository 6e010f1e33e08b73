// The dashboard window and one window for each event route: how they open, come forward and close.
import { setTimeout as wait } from "node:timers/promises";
import type { BridgeEvents, RoomHandoff } from "../protocol/bridge.ts";
import type { Log } from "./log.ts";
import type { AppWindow, WebShell } from "./webshell/web-shell.ts";

/** What has to end before a window may go. */
export interface WindowWork {
  /** The window's page has a recording file open or being finished. */
  isBusy(window: AppWindow): boolean;
  /** The window is gone: end what it left open. */
  release(window: AppWindow, quitting: boolean): Promise<void>;
}

export class Windows {
  readonly #shell: WebShell;
  readonly #work: WindowWork;
  readonly #log: Log;
  readonly #allClosed: () => void;
  readonly #rooms = new Map<string, { handoff: RoomHandoff; opening: Promise<AppWindow> }>();
  readonly #closing = new WeakSet<AppWindow>();
  readonly #releasing = new Set<Promise<void>>();
  #dashboard: Promise<AppWindow> | undefined;
  #quitting = false;
  #crashedAt = 0;

  constructor(shell: WebShell, work: WindowWork, log: Log, allClosed: () => void) {
    this.#shell = shell;
    this.#work = work;
    this.#log = log;
    this.#allClosed = allClosed;
  }

  /** Opens the dashboard, or brings it forward. */
  async showDashboard() {
    if (this.#quitting) return;
    if (this.#dashboard) return (await this.#dashboard).focus();
    const opening = this.#shell.openWindow({ windowRole: "main", handoff: null });
    this.#dashboard = opening;
    try {
      const window = await opening;
      window.mayClose = () => {
        if (!this.#rooms.size) return this.#mayGo(window);
        this.#hide(window);
        return false;
      };
      void window.closed.then(() => this.#dashboardClosed(window));
    } catch (error) {
      this.#dashboard = undefined;
      throw error;
    }
  }

  /** Passcodes in the query don't make another event. */
  async openRoom(handoff: RoomHandoff) {
    const route = handoff.url.split(/[?#]/)[0] ?? handoff.url;
    const open = this.#rooms.get(route);
    if (open) {
      await (await open.opening).focus();
      return;
    }
    const opening = this.#shell.openWindow({ windowRole: "room", handoff });
    this.#rooms.set(route, { handoff, opening });
    try {
      const window = await opening;
      window.mayClose = () => this.#mayGo(window);
      void window.closed.then(() => this.#roomClosed(route, window));
    } catch (error) {
      this.#rooms.delete(route);
      throw error;
    }
  }

  /** Closes the event window; one that is still saving its recording is out of sight until then. */
  closeRoom(window: AppWindow) {
    if (window.role !== "room") return false;
    if (this.#work.isBusy(window)) this.#hide(window);
    void this.#closeWhenDone(window);
    return true;
  }

  /** Resolves when no window is left and nothing of theirs is running. */
  async closeAll() {
    this.#quitting = true;
    const openings = [this.#dashboard, ...this.#rooms.values().map(({ opening }) => opening)];
    const closeOne = async (opening?: Promise<AppWindow>) => {
      const window = await opening?.catch(() => undefined);
      if (window) await this.#closeWhenDone(window);
    };
    await Promise.all(openings.map(closeOne));
    await Promise.all(this.#releasing);
  }

  tellDashboard<E extends keyof BridgeEvents>(event: E, data: BridgeEvents[E]) {
    void this.#dashboard?.then((window) => window.send(event, data));
  }

  /** All windows crashed: they open again, unless that happened a moment ago too. */
  restore() {
    const rooms = [...this.#rooms.values()].map(({ handoff }) => handoff);
    const isFirst = Date.now() - this.#crashedAt > 60_000;
    this.#crashedAt = Date.now();
    this.#log.error(isFirst ? "The windows crashed and open again." : "The windows crashed again.");
    this.#rooms.clear();
    this.#dashboard = undefined;
    if (!isFirst) {
      this.#allClosed();
      return;
    }
    const open = async () => {
      await this.showDashboard();
      for (const handoff of rooms) await this.openRoom(handoff);
    };
    open().catch((error: unknown) => this.#log.error("Opening the windows again:", error));
  }

  #mayGo(window: AppWindow) {
    if (!this.#work.isBusy(window)) return true;
    void this.#closeWhenDone(window);
    return false;
  }

  /** Asks the page to end its recording and closes the window once that is saved, or after half a minute. */
  async #closeWhenDone(window: AppWindow) {
    if (this.#closing.has(window)) return window.closed;
    this.#closing.add(window);
    if (this.#work.isBusy(window)) {
      this.#log.info("A window waits for its recording before it closes.");
      window.send("stopRecordingForQuit", null);
      for (const end = Date.now() + 30_000; this.#work.isBusy(window) && Date.now() < end;) await wait(200);
    }
    return window.close();
  }

  async #roomClosed(route: string, window: AppWindow) {
    const released = this.#release(window);
    const isLost = (await this.#rooms.get(route)?.opening) !== window;
    if (!isLost) this.#rooms.delete(route);
    if (!this.#quitting && !isLost)
      await this.showDashboard().catch((error: unknown) => this.#log.error("Dashboard:", error));
    await released;
  }

  async #dashboardClosed(window: AppWindow) {
    const released = this.#release(window);
    if ((await this.#dashboard) !== window) return; // lost in a crash
    this.#dashboard = undefined;
    await released;
    if (!this.#rooms.size && !this.#quitting) this.#allClosed();
  }

  #release(window: AppWindow) {
    const released = this.#work
      .release(window, this.#quitting)
      .catch((error: unknown) => this.#log.error("After closing a window:", error));
    this.#releasing.add(released);
    return released.finally(() => this.#releasing.delete(released));
  }

  #hide(window: AppWindow) {
    window.hide().catch((error: unknown) => this.#log.warn("Hiding a window:", error));
  }
}
