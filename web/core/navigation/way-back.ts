import { inject, Injector } from "@angular/core";
import { type CanDeactivateFn, Router } from "@angular/router";

/** A page with a question before it is left, from `Losses` or its own. */
interface AskingPage {
  mayLeave?(): boolean | Promise<boolean>;
}

/** Whether somebody goes back by the browser, and not by a link or button of the page. */
export const isWayBack = (router: Router) => router.currentNavigation()?.trigger === "popstate";

/** For every page: going back first closes what is open on top of it. */
export const leavePage: CanDeactivateFn<AskingPage | null> = async (page) => {
  const injector = inject(Injector);
  if (isWayBack(inject(Router)) && document.querySelector("mat-dialog-container")) {
    const { closeTopmost } = await import("../dialogs/close-topmost.ts");
    if (closeTopmost(injector)) return false;
  }
  return page?.mayLeave?.() ?? true;
};
