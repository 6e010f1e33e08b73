import { DestroyRef, inject, Service } from "@angular/core";
import { NavigationEnd, Router } from "@angular/router";
import { AppState } from "../app-state.ts";
import { Losses } from "../losses.ts";
import { isLeftElsewhere, leaveTab, leftKey } from "../tab-owner.ts";

/** Where an event or film goes on, has just ended, or is shown to others. */
const eventPages = /^\/(room|viewWatchParty|playWatchParty|thanks|pollfor|live-)/;

/**
 * Signs this window out, too, when its user does so by hand in another one. An event or unsaved work comes first: then
 * it is done on the next page.
 */
@Service()
export class SignedOutElsewhere {
  readonly #appState = inject(AppState);
  readonly #losses = inject(Losses);
  readonly #router = inject(Router);

  constructor() {
    const hear = ({ key }: StorageEvent) => {
      if (key === leftKey) this.#follow();
    };
    addEventListener("storage", hear);
    inject(DestroyRef).onDestroy(() => removeEventListener("storage", hear));
    this.#router.events.subscribe((event) => {
      if (event instanceof NavigationEnd) this.#follow();
    });
  }

  #follow() {
    if (!isLeftElsewhere() || eventPages.test(this.#router.url) || this.#losses.textOf("leave")) return;
    const { CurrentUser, JWT } = this.#appState;
    this.#appState.signout(JWT);
    if (CurrentUser)
      void this.#router.navigateByUrl("/login").finally(leaveTab); // forms keep answers as they close
    else leaveTab();
  }
}
