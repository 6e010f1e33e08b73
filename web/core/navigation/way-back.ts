import { inject, Injector } from "@angular/core";
import { type CanDeactivateFn, Router } from "@angular/router";
import { desktopBridge } from "../bridge.ts";
import { Losses, unsaved } from "../losses.ts";

/** A page with a question before it is left, from `Losses` or its own. */
interface AskingPage {
  mayLeave?(): boolean | Promise<boolean>;
}

/** Whether somebody goes back by the browser, and not by a link or button of the page. */
export const isWayBack = (router: Router) => router.currentNavigation()?.trigger === "popstate";

/** Whether the session has ended, and its user is led to the sign-in page. */
export const isSignedOut = (router: Router) => router.currentNavigation()?.extras.state?.["wasSignedOut"] === true;

/**
 * For every page: going back first closes what is open on top of it, and nobody whose session has ended loses what they
 * have typed without a question.
 */
export const leavePage: CanDeactivateFn<AskingPage | null> = async (page) => {
  const injector = inject(Injector);
  const router = inject(Router);
  if (isSignedOut(router) && inject(Losses).textOf("leave") === unsaved) {
    const { isMeant } = await import("../dialogs/named-confirm-dialog.ts");
    return isMeant(injector, desktopBridge() ? "signInInApp" : "signInHere"); // the app has no tabs
  }
  if (isWayBack(router) && document.querySelector("mat-dialog-container")) {
    const { closeTopmost } = await import("../dialogs/close-topmost.ts");
    if (closeTopmost(injector)) return false;
  }
  return page?.mayLeave?.() ?? true;
};
