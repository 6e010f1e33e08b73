import { Service } from "@angular/core";
import { firstValueFrom } from "rxjs";
import type { UserPreference } from "../../../protocol/user-record.ts";
import { type SupportMessage, supportCalls } from "../../../protocol/rest/support-calls.ts";
import { userCalls } from "../../../protocol/rest/user-calls.ts";
import { insist } from "../insist.ts";
import { Remote } from "./remote.ts";

/** Calls about the signed-in user. */
@Service()
export class UserRemote extends Remote {
  getRestUrl = () => `${this.appState.RestUrl}/user`;

  /** Loads who the user is, as their name or address may have been changed or verified on another device. */
  async loadUser() {
    const { JWT } = this.appState;
    const { user } = await this.call(userCalls.getUserDetails, {});
    if (this.appState.JWT === JWT) this.appState.CurrentUser = { ...this.appState.CurrentUser, ...user };
    return user;
  }

  /**
   * Ends the session, and waits for no answer: a platform that can't be reached hears of it as soon as it can, while
   * this page is open.
   */
  logout() {
    this.appState.takeNewestSession();
    const headers = { Authorization: this.appState.JWT }; // the page will have none or another one by then
    const options = { headers, timeout: 30_000, keepalive: true };
    const end = () => firstValueFrom(this.http.post(this.appState.RestUrl + userCalls.logout.path, {}, options));
    void insist(end, new AbortController().signal).catch(() => undefined);
  }

  submitSupportMessage = (support: SupportMessage) => this.call(supportCalls.submitSupportMessage, { support });

  /** Loads the user's preferences from the platform, or else from this device or the browser. Never rejects. */
  async loadPreferencesToState() {
    const { JWT } = this.appState;
    this.appState.loadUserPreferenceFromLocal();
    const stored = await this.call(userCalls.getPreferences, {}).catch(() => null);
    const isSameUser = this.appState.JWT === JWT;
    if (stored?.preferences && isSameUser) this.appState.setUserPreference(stored.preferences);
    return this.appState.UserPreference;
  }

  async updatePreferences(preferences: UserPreference) {
    const stored = await this.call(userCalls.updatePreferences, preferences);
    return this.appState.setUserPreference(stored.preferences);
  }
}
