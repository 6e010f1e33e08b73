/*
 * Runs `Windows` against a fake shell whose windows are plain objects, so that opening, hiding,
 * asking and closing can be checked without a browser. The tests act as the user, the page or the
 * shell on what `openApp` gives them, then look at the calls that the mocks have noted. Much of
 * the closing goes on in promises after a call has returned, so its results are polled for.
 */
import { setTimeout } from "node:timers/promises";
import { expect, it, vi } from "vitest";
import { Log } from "./log.ts";
import type { AppWindow, PageStart, WebShell } from "./webshell/web-shell.ts";
import { Windows } from "./windows.ts";

type FakeWindow = AppWindow & { start: PageStart; clickClose(): void };

/** Windows without a browser, of which `busy` have a recording open. */
function openApp() {
  const opened: FakeWindow[] = [];
  const busy = new Set<AppWindow>();
  const allClosed = vi.fn();
  const shell = {
    openWindow: (start: PageStart) => {
      const closed = Promise.withResolvers<void>();
      // Ends `closed` as a real window would, since `Windows` tidies up only when that resolves.
      const close = vi.fn(() => {
        closed.resolve();
        return closed.promise;
      });
      const done = () => vi.fn(() => Promise.resolve());
      const window: FakeWindow = {
        start,
        role: start.windowRole,
        isFromPage: false,
        closed: closed.promise,
        mayClose: () => true,
        title: () => Promise.resolve(""),
        focus: done(),
        hide: done(),
        close,
        send: vi.fn(),
        // Reads `mayClose` at the click, as `Windows` puts its own in place after opening. It
        // doesn't go through `close`, so that mock counts only what `Windows` closes itself.
        clickClose: () => void (window.mayClose() && closed.resolve()),
      };
      // Noted at once, so the order is that of the calls to `openWindow`.
      opened.push(window);
      return Promise.resolve(window);
    },
  } as Partial<WebShell> as WebShell;
  const work = {
    isBusy: (window: AppWindow) => busy.has(window),
    release: () => Promise.resolve(),
  };
  return { shell, opened, busy, allClosed, windows: new Windows(shell, work, new Log("/dev/null"), allClosed) };
}
const room = (url: string) => ({ url, session: {} });

it("has one window for an event, whatever its query", async () => {
  const { windows, opened } = openApp();
  // The second call comes while the first window is still opening. It finds the same route,
  // "/room/7", and waits for that window.
  await Promise.all([windows.openRoom(room("/room/7?pwd=a")), windows.openRoom(room("/room/7?accessCode=b"))]);
  await windows.openRoom(room("/room/8"));
  expect(opened.map(({ start }) => start.handoff?.url)).toEqual(["/room/7?pwd=a", "/room/8"]);
  expect(opened[0]?.focus).toHaveBeenCalledOnce();
  expect(opened[0]?.send).toHaveBeenCalledExactlyOnceWith("roomWanted", room("/room/7?accessCode=b"));
});

it("hides the dashboard while events run, and brings it back after them", async () => {
  const { windows, opened, allClosed } = openApp();
  await windows.showDashboard();
  await windows.openRoom(room("/room/7"));
  const [dashboard, event] = opened;
  // An event is open, so this click hides the dashboard and `closed` stays pending.
  dashboard?.clickClose();
  expect(dashboard?.hide).toHaveBeenCalledOnce();
  event?.clickClose();
  await expect.poll(() => dashboard?.focus).toHaveBeenCalledOnce();
  expect(dashboard?.send).toHaveBeenCalledExactlyOnceWith("roomClosed", null);
  expect(allClosed).not.toHaveBeenCalled();
  dashboard?.clickClose();
  await expect.poll(() => allClosed).toHaveBeenCalledOnce();
});

it("keeps a window until its recording is saved", async () => {
  const { windows, opened, busy } = openApp();
  await windows.openRoom(room("/room/7"));
  const [event] = opened;
  if (event) busy.add(event);
  event?.clickClose();
  // The window is already waiting to close, so the page isn't told a second time.
  event?.clickClose();
  expect(event?.send).toHaveBeenCalledExactlyOnceWith("stopRecordingForQuit", null);
  expect(event?.close).not.toHaveBeenCalled();
  busy.clear();
  // The wait looks at `busy` every 200 ms, so the close follows a little later.
  await expect.poll(() => event?.close).toHaveBeenCalledOnce();
});

it("asks before a window closes whose page wants that, once", async () => {
  const { windows, opened } = openApp();
  await windows.openRoom(room("/room/7"));
  const event = opened[0] as FakeWindow;
  windows.askBeforeClosing(event, true);
  // The time of the last question starts at 0, so the first press is always more than 5 seconds
  // after it.
  expect(event.mayClose()).toBe(false);
  expect(event.send).toHaveBeenCalledExactlyOnceWith("closeAsked", null);
  expect(event.mayClose(), "its page may not answer").toBe(true);

  // Sets that time back to 0, so without `pageLeft` the next press would be asked about again.
  windows.askBeforeClosing(event, true);
  windows.pageLeft(event);
  expect(event.mayClose(), "the page that asked has crashed").toBe(true);
  event.clickClose();

  await windows.showDashboard();
  const dashboard = opened[1] as FakeWindow;
  windows.askBeforeClosing(dashboard, true);
  // While an event counts as open, the dashboard would hide without asking its page.
  await expect.poll(() => windows.hasEvents).toBe(false);
  expect(dashboard.mayClose()).toBe(false);
  expect(dashboard.send).toHaveBeenLastCalledWith("closeAsked", null);
  windows.closeDashboard(dashboard);
  expect(dashboard.close).toHaveBeenCalledOnce();
});

it("asks also before a window closes that a page has opened, and ends after the last one", async () => {
  const { shell, windows, opened, allClosed } = openApp();
  await windows.showDashboard();
  await windows.openRoom(room("/room/7"));
  const [dashboard, event] = opened;
  // The shell opens this one directly, so `Windows` learns of it only through `askBeforeClosing`.
  const form = Object.assign(await shell.openWindow({ windowRole: "main", handoff: null }), { isFromPage: true });
  windows.askBeforeClosing(form, true);
  expect(form.mayClose()).toBe(false);
  expect(form.send).toHaveBeenCalledExactlyOnceWith("closeAsked", null);
  event?.clickClose();
  await expect.poll(() => windows.hasEvents).toBe(false);
  dashboard?.clickClose();
  // A call that must not come can't be polled for, so this gives the dashboard's closing time to
  // finish.
  await setTimeout(10);
  expect(allClosed).not.toHaveBeenCalled();
  windows.closeDashboard(form);
  await expect.poll(() => allClosed).toHaveBeenCalledOnce();
});

it("lets the user go on while an event that they left is saved", async () => {
  const { windows, opened, busy, allClosed } = openApp();
  await windows.showDashboard();
  await windows.openRoom(room("/room/7"));
  const [dashboard, event] = opened;
  if (event) busy.add(event);
  dashboard?.clickClose();
  expect(event && windows.closeRoom(event)).toBe(true);
  expect(event?.hide).toHaveBeenCalledOnce();
  await expect.poll(() => dashboard?.focus).toHaveBeenCalledOnce();

  // The window that is still saving is about to close, so the same route gets a new one, the
  // third.
  await windows.openRoom(room("/room/7"));
  expect(opened).toHaveLength(3);
  busy.clear();
  await expect.poll(() => event?.close).toHaveBeenCalledOnce();
  // An event that was left brought the dashboard forward then, and doesn't do so again when its
  // window closes.
  expect(dashboard?.focus).toHaveBeenCalledOnce();

  const again = opened[2];
  if (again) busy.add(again);
  expect(again && windows.closeRoom(again)).toBe(true);
  // The second event is still busy, but one that was left no longer keeps the dashboard open.
  dashboard?.clickClose();
  await expect.poll(() => allClosed).toHaveBeenCalledOnce();
});

it("opens its windows again after a crash, and ends when they can't be", async () => {
  const { windows, opened, allClosed } = openApp();
  await windows.showDashboard();
  await windows.openRoom(room("/room/7"));
  windows.restore();
  // The fakes from before the crash stay in the list, so the new pair follows them.
  await expect.poll(() => opened.map(({ role }) => role)).toEqual(["main", "room", "main", "room"]);
  await windows.closeAll();
  // After `closeAll` a crash is ignored. Otherwise a second one within a minute would call
  // `allClosed`.
  windows.restore();
  expect(allClosed).not.toHaveBeenCalled();

  const other = openApp();
  other.shell.openWindow = () => Promise.reject(new Error("The desktop is gone"));
  other.windows.restore();
  await expect.poll(() => other.allClosed).toHaveBeenCalledOnce();
});
