/*
 * Signs users up, in and out of a deleted account, and moves them to the right page afterwards.
 * `signUp` and `signIn` differ only in their call: both add the stored device and end in `#enter`,
 * which keeps the reply and navigates.
 */
import { inject, Service } from "@angular/core";
import { Router } from "@angular/router";
import type { BodyOf, ReplyOf } from "../../../protocol/rest/call.ts";
import { userCalls } from "../../../protocol/rest/user-calls.ts";
import { Remote } from "../../core/rest/remote.ts";
import { endWithBrowser } from "../../core/shared-computer.ts";
import { UserRemote } from "../../core/rest/user-remote.ts";

const deviceKey = "signedInDevice";

@Service()
export class SignInRemote extends Remote {
  readonly #userRemote = inject(UserRemote);
  readonly #router = inject(Router);

  get #device() {
    return localStorage.getItem(deviceKey) ?? "";
  }

  async signUp(account: Omit<BodyOf<typeof userCalls.signUp>, "device">, isShared = false) {
    await this.#enter(this.call(userCalls.signUp, { ...account, device: this.#device }), isShared);
  }

  async signIn(account: Omit<BodyOf<typeof userCalls.signIn>, "device">, isShared = false) {
    await this.#enter(this.call(userCalls.signIn, { ...account, device: this.#device }), isShared);
  }

  /**
   * A refused call throws before anything changes here, so the user stays signed in. The refunds
   * travel in the navigation state, where the login page reads them.
   */
  async deleteAccount(password: string) {
    const { refunds } = await this.call(userCalls.deleteAccount, { password });
    this.appState.leaveAccount();
    await this.#router.navigateByUrl("/login", { state: { refunds } });
  }

  /** Signs the user in. Somebody who has left the page meanwhile stays where they are. */
  async #enter(answer: Promise<ReplyOf<typeof userCalls.signIn>>, isShared: boolean) {
    // Taken before the wait, to tell afterwards whether the user has moved.
    const { url } = this.#router;
    const { token, user, device } = await answer;
    localStorage.setItem(deviceKey, device);
    endWithBrowser(isShared);
    const path = this.appState.pathAfterSignIn ?? "/dashboard";
    // Used up, so that a later sign-in without a path goes to the dashboard.
    this.appState.pathAfterSignIn = null;
    this.appState.signedIn(token, user);
    void this.#userRemote.loadPreferencesToState();
    // A navigation under way still shows the old URL, so it is checked too.
    const isStillHere = this.#router.url === url && !this.#router.currentNavigation();
    if (this.appState.hasServedAnother(user))
      location.replace(location.origin + (isStillHere ? path : this.#router.url));
    else if (isStillHere) await this.#router.navigateByUrl(path, { replaceUrl: true });
  }
}
