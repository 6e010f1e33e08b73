import { inject, Injector } from "@angular/core";
import { type CanDeactivateFn, Router } from "@angular/router";

/** A page that has something to say before it is left. It asks `Losses`, or by itself. */
interface AskingPage {
  mayLeave?(): boolean | Promise<boolean>;
}

/** By the browser's way back, not by a link or a button of the page. */
export const isWayBack = (router: Router) => router.currentNavigation()?.trigger === "popstate";

/** For every page: the way back closes what lies on top of it first. */
export const leavePage: CanDeactivateFn<AskingPage | null> = async (page) => {
  const injector = inject(Injector);
  if (isWayBack(inject(Router)) && document.querySelector("mat-dialog-container")) {
    const { closeTopmost } = await import("../dialogs/close-topmost.ts");
    if (closeTopmost(injector)) return false;
  }
  return page?.mayLeave?.() ?? true;
};
