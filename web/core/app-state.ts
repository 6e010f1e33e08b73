import { Service } from "@angular/core";
import type { UserRecord } from "../../protocol/user-record.ts";

/** What every screen of the page knows: the platform's address and the signed-in user. */
@Service()
export class AppState {
  RestUrl = location.origin;
  CurrentUser: UserRecord | null = null;
  JWT = localStorage.getItem("jwt") ?? "";

  /** Takes over a session that the sign-in pages or a changed password brought. */
  signedIn(token: string, user: UserRecord) {
    localStorage.setItem("jwt", token);
    this.JWT = token;
    this.CurrentUser = user;
  }

  signout() {
    localStorage.removeItem("jwt");
    this.JWT = "";
    this.CurrentUser = null;
  }
}
