// The dashboard window and one window for each event route: how they open, come forward and close.
import { setTimeout as wait } from "node:timers/promises";
import type { BridgeEvents, RoomHandoff } from "../protocol/bridge.ts";
import type { Log } from "./log.ts";
import type { AppWindow, WebShell } from "./webshell/web-shell.ts";

/** What has to end before a window may go. */
export interface WindowWork {
  /** Whether the window's page has a recording file open or being finished. */
  isBusy(window: AppWindow): boolean;
  /** Ends what a closed window left open. */
  release(window: AppWindow, quitting: boolean): Promise<void>;
}

interface Room {
  route: string;
  handoff: RoomHandoff;
  opening: Promise<AppWindow>;
  /** Set once it is open. */
  window?: AppWindow;
  /** Whether its page has asked to be closed and is out of sight while its recording is saved. */
  isLeft?: boolean;
}

/** Milliseconds in which a second press on close counts, as the page may not answer. */
const secondPress = 5000;
/** Milliseconds that closing and quitting wait for a recording. What isn't saved by then is finished at the next start. */
const longestSave = 30_000;

export class Windows {
  readonly #shell: WebShell;
  readonly #work: WindowWork;
  readonly #log: Log;
  readonly #allClosed: () => void;
  readonly #rooms = new Set<Room>();
  readonly #closing = new WeakSet<AppWindow>();
  /** Windows whose pages ask before they close, with the time at which they last did. */
  readonly #asked = new WeakMap<AppWindow, number>();
  /** Windows that pages have opened and that ask before they close. The app stays open for them. */
  readonly #fromPages = new Set<AppWindow>();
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

  get hasEvents() {
    return this.#rooms.values().some(({ isLeft }) => !isLeft);
  }

  /** Whether something may be unsaved in a window that a page has opened. */
  get hasPageWindows() {
    return this.#fromPages.size > 0;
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
        if (!this.hasEvents) return this.#isMeant(window) && this.#mayGo(window);
        this.#hide(window);
        return false;
      };
      void window.closed.then(() => this.#dashboardClosed(window));
    } catch (error) {
      this.#dashboard = undefined;
      throw error;
    }
  }

  /** Opens an event's window or brings it forward, whatever passcode the query has. One about to close is replaced. */
  async openRoom(handoff: RoomHandoff) {
    const route = handoff.url.split(/[?#]/)[0] ?? handoff.url;
    const open = this.#rooms
      .values()
      .find((room) => room.route === route && !(room.window && this.#closing.has(room.window)));
    if (open) {
      open.handoff = handoff;
      const window = await open.opening;
      window.send("roomWanted", handoff); // it may still show that the event has ended
      await window.focus();
      return;
    }
    const room: Room = { route, handoff, opening: this.#shell.openWindow({ windowRole: "room", handoff }) };
    this.#rooms.add(room);
    try {
      const window = await room.opening;
      room.window = window;
      window.mayClose = () => this.#isMeant(window) && this.#mayGo(window);
      void window.closed.then(() => this.#roomClosed(room, window));
    } catch (error) {
      this.#rooms.delete(room);
      throw error;
    }
  }

  /** Closes the event's window, which is only out of sight while it saves its recording. */
  closeRoom(window: AppWindow) {
    const room = this.#rooms.values().find((open) => open.window === window);
    if (!room) return false;
    if (this.#work.isBusy(window)) {
      room.isLeft = true;
      this.#hide(window);
      void this.#bringDashboard();
    }
    void this.#closeWhenDone(window);
    return true;
  }

  /** Closes the dashboard, whose page has been asked, or hides it while events are open. Pages' own windows close. */
  closeDashboard(window: AppWindow) {
    if (window.role !== "main") return false;
    if (this.hasEvents && !window.isFromPage) this.#hide(window);
    else void this.#closeWhenDone(window);
    return true;
  }

  askBeforeClosing(window: AppWindow, isWanted: boolean) {
    if (isWanted) this.#asked.set(window, 0);
    else this.#asked.delete(window);
    if (window.isFromPage && !this.#fromPages.has(window)) this.#follow(window);
    return null;
  }

  #follow(window: AppWindow) {
    this.#fromPages.add(window);
    window.mayClose = () => this.#isMeant(window) && this.#mayGo(window);
    void window.closed.then(() => {
      this.#fromPages.delete(window);
      this.#quitAfterLast();
    });
  }

  /** Ends what the old page left open after the window's page was loaded anew. */
  pageLeft(window: AppWindow) {
    this.#asked.delete(window);
    void this.#release(window);
  }

  /** Resolves when no window is left and nothing of theirs is running. */
  async closeAll() {
    this.#quitting = true;
    const openings = [this.#dashboard, ...[...this.#rooms].map(({ opening }) => opening)];
    const closeOne = async (opening?: Promise<AppWindow>) => {
      const window = await opening?.catch(() => undefined);
      if (window) await this.#closeWhenDone(window);
    };
    await Promise.all(openings.map(closeOne));
    await Promise.race([Promise.all(this.#releasing), wait(longestSave)]);
  }

  tellDashboard<E extends keyof BridgeEvents>(event: E, data: BridgeEvents[E]) {
    void this.#dashboard?.then((window) => window.send(event, data));
  }

  /** Opens all windows again after a crash, unless that happened a moment ago too. */
  restore() {
    if (this.#quitting) return; // a logout ends the browser, too
    const rooms = [...this.#rooms].filter(({ isLeft }) => !isLeft).map(({ handoff }) => handoff);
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
    open().catch((error: unknown) => {
      this.#log.error("Opening the windows again:", error);
      if (!this.#dashboard) this.#allClosed(); // as when the user's desktop is gone
    });
  }

  #isMeant(window: AppWindow) {
    const askedAt = this.#asked.get(window);
    if (askedAt === undefined || Date.now() - askedAt < secondPress) return true;
    this.#asked.set(window, Date.now());
    window.send("closeAsked", null);
    return false;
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
      for (const end = Date.now() + longestSave; this.#work.isBusy(window) && Date.now() < end;) await wait(200);
    }
    return window.close();
  }

  async #roomClosed(room: Room, window: AppWindow) {
    const released = this.#release(window);
    const isLost = !this.#rooms.delete(room); // in a crash
    this.tellDashboard("roomClosed", null);
    if (!isLost && !room.isLeft) await this.#bringDashboard();
    await released;
  }

  #bringDashboard() {
    return this.showDashboard().catch((error: unknown) => this.#log.error("Dashboard:", error));
  }

  async #dashboardClosed(window: AppWindow) {
    const released = this.#release(window);
    if ((await this.#dashboard) !== window) return; // lost in a crash
    this.#dashboard = undefined;
    await released;
    this.#quitAfterLast();
  }

  #quitAfterLast() {
    if (!this.#dashboard && !this.hasEvents && !this.#fromPages.size && !this.#quitting) this.#allClosed();
  }

  #release(window: AppWindow) {
    const released = this.#work
      .release(window, this.#quitting)
      .catch((error: unknown) => this.#log.error("After a page:", error));
    this.#releasing.add(released);
    return released.finally(() => this.#releasing.delete(released));
  }

  #hide(window: AppWindow) {
    window.hide().catch((error: unknown) => this.#log.warn("Hiding a window:", error));
  }
}
