import { Service } from "@angular/core";
import { firstValueFrom } from "rxjs";
import type { BodyOf } from "../../../protocol/rest/call.ts";
import { profileCalls, profilePicturePath } from "../../../protocol/rest/profile-calls.ts";
import { Remote } from "../../core/rest/remote.ts";

/** Calls for changes of the signed-in user's account. Apart from `UserRemote`, which loads with the first page. */
@Service()
export class ProfileRemote extends Remote {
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
}
