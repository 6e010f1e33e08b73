/*
 * Runs the real guards in a small router and checks at which address a navigation ends, in a
 * browser and in the desktop app, which is imitated by an object on `window`. Besides these it
 * tests the path patterns, the address for public links and the check for a new build. Tests set
 * up the window, the storage and the spies before they start the router, as the guards read them
 * during the navigation.
 */
import { ChangeDetectionStrategy, Component } from "@angular/core";
import { TestBed } from "@angular/core/testing";
import { provideRouter, Router, withDisabledInitialNavigation } from "@angular/router";
import { afterEach, describe, expect, it, vi } from "vitest";
import type { DesktopBridge, RoomHandoff, WindowRole } from "../../../protocol/bridge.ts";
import { windowSecret } from "../window-secret.ts";
import { opensBesideEvent } from "./beside-event.ts";
import { DefaultRouteGuard, RoomWindowGuard } from "./guards.ts";
import { InvitationGuard } from "./invitation.ts";
import { getAppBaseUrl, learnPublicUrl, opensHereOnly } from "./landing.ts";
import { roomWindowStartup } from "./room-window.ts";
import { wasUpdated } from "./was-updated.ts";
import { isRoomWindow, PUBLIC_ENTRY_PATHS, ROOM_WINDOW_PATHS } from "./window-role.ts";

/**
 * Stands for every page, since only the address is checked.
 */
@Component({ template: "", changeDetection: ChangeDetectionStrategy.Eager })
class Page {}

/**
 * The bridge's methods are left out unless a test gives them, so a test names just those that its
 * navigation needs.
 */
function inDesktopApp(windowRole: WindowRole, bridge: Partial<DesktopBridge> = {}) {
  window.vimo = { windowRole, desktopRestUrl: "https://vimo.example/rest/", ...bridge } as DesktopBridge;
}
// Both outlive a test: a leftover bridge would turn the browser's tests into the desktop app's,
// and a leftover session would show up in a handoff.
afterEach(() => {
  delete window.vimo;
  sessionStorage.clear();
});

/**
 * The catch-all route has to be last, as the first match wins. The router's own first navigation
 * is off, so the one to `url` is the first that the guards see.
 */
function startAt(url: string) {
  TestBed.configureTestingModule({
    providers: [
      provideRouter(
        [
          { path: "room/:roomId", canActivate: [InvitationGuard, RoomWindowGuard], component: Page },
          ...["login", "home/:roomId", "settings"].map((path) => ({ path, component: Page })),
          { path: "**", canActivate: [DefaultRouteGuard], component: Page },
        ],
        withDisabledInitialNavigation(),
      ),
    ],
  });
  return TestBed.inject(Router).navigateByUrl(url);
}

// The patterns mind case and whole words: "/Room/1" and "/rooms" are no event's window, and
// "/joineventx" is no public entry.
it.each([
  [ROOM_WINDOW_PATHS, ["/room/1234?pwd=x", "/viewWatchParty", "/home/123", "/thanks?eventId=5"], true],
  [ROOM_WINDOW_PATHS, ["/rooms", "/Room/1", "/dashboard", "/login", "/paid-webinar-create"], false],
  [PUBLIC_ENTRY_PATHS, ["/home", "/joinevent?x=1", "/join-paid-event/77", "/paid-webinar/register/9"], true],
  [PUBLIC_ENTRY_PATHS, ["/paid-webinar/manage/9", "/joineventx"], false],
])("%s and %s", (pattern, paths, matches) => {
  for (const path of paths) expect(pattern.test(path), path).toBe(matches);
});

describe("in a browser", () => {
  // Each row gives the tab's history state, the name in the server timing, and the page where the
  // visit ends. Only a null state together with "elsewhere" leads to the invitation, which keeps
  // the query.
  it.each([
    ["by another site's link", null, "elsewhere", "/home/7?pwd=x"],
    ["by an own one", null, "here", "/room/7?pwd=x"],
    ["again, in a tab to which another site has led", { navigationId: 2 }, "elsewhere", "/room/7?pwd=x"],
  ])("opens a room %s", async (_, state, name, page) => {
    const visit = { serverTiming: [{ name }] } as unknown as PerformanceEntry;
    vi.spyOn(performance, "getEntriesByType").mockReturnValue([visit]);
    vi.spyOn(history, "state", "get").mockReturnValue(state);
    await startAt("/room/7?pwd=x");
    const router = TestBed.inject(Router);
    expect(router.url).toBe(page);
    // The spies still tell of the other site, but the router has navigated by now, so the room
    // opens directly.
    await router.navigateByUrl("/room/7"); // with a press
    expect(router.url).toBe("/room/7");
  });

  it("opens events in place, and tells of unknown addresses", async () => {
    expect(isRoomWindow()).toBe(false);
    await startAt("/room/7?pwd=x");
    expect(TestBed.inject(Router).url).toBe("/room/7?pwd=x");
    const open = vi.spyOn(window, "open").mockReturnValue(null);
    // Parsed only, not navigated to: the room has to stay the current page for the next check.
    const settings = TestBed.inject(Router).parseUrl("/settings?tab=mail");
    expect(opensBesideEvent(TestBed.inject(Router), settings)).toBe(true);
    expect(open).toHaveBeenCalledWith("/settings?tab=mail", "_blank", "noopener");
    // An unknown path has a segment, so in a browser the guard lets it stay. The empty path below
    // has none and leads to the landing page, which is "/login" as nobody is signed in.
    await TestBed.inject(Router).navigateByUrl("/nowhere");
    expect(opensBesideEvent(TestBed.inject(Router), settings)).toBe(false);
    expect(TestBed.inject(Router).url).toBe("/nowhere");
    await TestBed.inject(Router).navigateByUrl("/");
    expect(TestBed.inject(Router).url).toBe("/login");
  });
});

describe("in the desktop app", () => {
  it("starts an event window at its event, once", async () => {
    const handoff: RoomHandoff = { url: "/room/7?pwd=x", session: { peerName: "Ana" } };
    inDesktopApp("room", { takeRoomHandoff: () => handoff });
    // Takes the handoff before the router starts: the session goes into the storage, and the
    // address waits for the default route's guard.
    roomWindowStartup();
    expect(sessionStorage.getItem("peerName")).toBe("Ana");
    await startAt("/");
    expect(TestBed.inject(Router).url).toBe("/room/7?pwd=x");
    // The handed address is used up by the first navigation, so another unknown address leads to
    // the landing page and not back into the event.
    await TestBed.inject(Router).navigateByUrl("/index.html");
    expect(TestBed.inject(Router).url).toBe("/login");
  });

  // The event never opens in the main window. From "/settings" the navigation is cancelled and the
  // page stays; "/home/7" is a public entry, where staying would make no sense, so the guard goes
  // on to the landing page.
  it.each([
    ["stays on its page", "/settings", "/settings"],
    ["leaves the page where one enters an event", "/home/7", "/login"],
  ])("opens an event in a window of its own and %s", async (_, from, to) => {
    const openRoomWindow = vi.fn(async () => true);
    inDesktopApp("main", { openRoomWindow });
    sessionStorage.setItem("peerName", "Ana");
    await startAt(from);
    await TestBed.inject(Router).navigateByUrl("/room/7?pwd=x");
    // The guard makes sure of the secret before it copies the session storage. Were it made
    // afterwards, the event's window would get a session without it.
    const session = { peerName: "Ana", secretInRooms: windowSecret() }; // a guest is the same person in each
    expect(openRoomWindow).toHaveBeenCalledWith({ url: "/room/7?pwd=x", session });
    expect(TestBed.inject(Router).url).toBe(to);
  });

  // A refusal is treated like a failure: the guard logs it and lets the navigation go on in this
  // window. The log is silenced here as it is expected.
  it("opens the event in place when there can be no window", async () => {
    vi.spyOn(console, "error").mockImplementation(() => {});
    inDesktopApp("main", { openRoomWindow: async () => false });
    await startAt("/room/7");
    expect(TestBed.inject(Router).url).toBe("/room/7");
  });
});

// The platform is only asked because the tests' own address is a local one; with a public address
// `learnPublicUrl` returns at once.
it("gives public links the address at which others reach the platform", async () => {
  const begins = async (publicUrl: string | null) => {
    await learnPublicUrl(async () => ({ publicUrl }));
    return [getAppBaseUrl(), opensHereOnly()];
  };
  expect(await begins("https://meet.example.org")).toEqual(["https://meet.example.org", false]);
  // The address is kept in the module, so this also shows that an answer of null replaces the
  // earlier one. It leaves the module as it was before the test.
  expect(await begins(null)).toEqual([location.origin, true]);
});

// The entry page names its script. A different name means a new build, while an answer with status
// 503 and no script must not count as one.
it.each([
  ["the same build", new Response("<script src='main-Tea00000.js'></script>"), false],
  ["another build", new Response("<script src='main-Soup0000.js'></script>"), true],
  ["none yet", new Response("The page is not built yet", { status: 503 }), false],
])("knows an update of the platform: %s", async (_what, entry, isNew) => {
  vi.spyOn(globalThis, "fetch").mockResolvedValue(entry);
  expect(await wasUpdated("main-Tea00000.js")).toBe(isNew);
});
