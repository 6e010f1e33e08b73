import { Service } from "@angular/core";
import { firstValueFrom } from "rxjs";
import type { BodyOf } from "../../../protocol/rest/call.ts";
import type { UserPreference } from "../../../protocol/user-record.ts";
import { type SupportMessage, supportCalls } from "../../../protocol/rest/support-calls.ts";
import { profileCalls, profilePicturePath } from "../../../protocol/rest/profile-calls.ts";
import { userCalls } from "../../../protocol/rest/user-calls.ts";
import { Remote } from "./remote.ts";

/** The signed-in user at the platform. */
@Service()
export class UserRemote extends Remote {
  getRestUrl = () => `${this.appState.RestUrl}/user`;

  getUserDetails = () => this.call(userCalls.getUserDetails, {});
  logout = () => this.call(userCalls.logout, {});
  submitSupportMessage = (support: SupportMessage) => this.call(supportCalls.submitSupportMessage, { support });

  /** The user's picture, or an answer in JSON that there is none. */
  getProfile() {
    const address = this.appState.RestUrl + profilePicturePath;
    return firstValueFrom(this.http.post(address, {}, { responseType: "blob", timeout: 30_000 }));
  }
  /** Takes a picture in Base64. */
  saveProfile = (image: string) => this.call(profileCalls.saveProfile, { image });
  removeProfilePicture = () => this.call(profileCalls.removeProfile, {});
  async completeUserDetail(firstName: string, lastName: string, confirmAge: boolean) {
    const { user } = await this.call(profileCalls.completeUserDetail, { firstName, lastName, confirmAge });
    return (this.appState.CurrentUser = { ...this.appState.CurrentUser, ...user });
  }
  /** Takes an address or a number, and has a code sent there. */
  sendLinkCredentialOtp = (credential: BodyOf<typeof profileCalls.sendLinkCredentialOtp>) =>
    this.call(profileCalls.sendLinkCredentialOtp, credential);
  async verifyLinkCredentialOtp(proof: BodyOf<typeof profileCalls.verifyLinkCredentialOtp>) {
    const { user } = await this.call(profileCalls.verifyLinkCredentialOtp, proof);
    return (this.appState.CurrentUser = { ...this.appState.CurrentUser, ...user });
  }
  changePassword = (oldPassword: string, newPassword: string) =>
    this.call(profileCalls.changePassword, { oldPassword, newPassword });

  /** The user's preferences from the platform, else from this device, else from the browser. Never rejects. */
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
