import { inject } from "@angular/core";
import { type CanActivateFn, Router } from "@angular/router";
import { AppState } from "../app-state.ts";
import { desktopBridge } from "../bridge.ts";
import { isMobileWebBrowser } from "../device.ts";
import { phoneApp } from "../phone-app.ts";
import { windowSecret } from "../window-secret.ts";
import { getDefaultLandingPath } from "./landing.ts";
import { takeRoomStartUrl } from "./room-window.ts";
import { isRoomWindow, PUBLIC_ENTRY_PATHS } from "./window-role.ts";

/** For the empty path, and for addresses without a page. In a browser the latter stay, and say so. */
export const DefaultRouteGuard: CanActivateFn = (route) =>
  !desktopBridge() && route.url.length > 0
    ? true
    : inject(Router).parseUrl(takeRoomStartUrl() ?? getDefaultLandingPath());

/** The desktop app opens each running event in a window of its own; the dashboard's window stays where it is. */
export const RoomWindowGuard: CanActivateFn = async (_route, { url }) => {
  const router = inject(Router);
  const bridge = desktopBridge();
  if (!bridge || isRoomWindow()) return true;
  const hadPage = router.navigated && !PUBLIC_ENTRY_PATHS.test(router.url);
  windowSecret(); // now at the latest, so that the event's window gets it
  try {
    if (!(await bridge.openRoomWindow({ url, session: { ...sessionStorage } as Record<string, string> })))
      throw new Error("The desktop app refused");
  } catch (error) {
    console.error("Could not open the event window", error);
    return true;
  }
  return hadPage ? false : router.parseUrl(getDefaultLandingPath());
};

/** Sends phones from their browser to the phone app, if there is one. */
export const MobileRedirectGuard: CanActivateFn = () => {
  if (!isMobileWebBrowser || !phoneApp.isOffered) return true;
  inject(AppState).lastSerachValue = "/dashboard";
  return inject(Router).parseUrl("/downloadMobileApp");
};

/** For pages about the signed-in user. Signing in leads back to them. */
export const SignedInGuard: CanActivateFn = (_route, { url }) => {
  const appState = inject(AppState);
  appState.takeNewestSession(); // they may have signed in again in another window
  if (appState.CurrentUser) return true;
  appState.pathAfterSignIn = url;
  return inject(Router).parseUrl("/login");
};

/** For the sign-in pages, which have nothing to do for somebody who is signed in. */
export const SignedOutGuard: CanActivateFn = () =>
  inject(AppState).CurrentUser ? inject(Router).parseUrl(getDefaultLandingPath()) : true;
