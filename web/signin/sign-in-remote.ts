/*
 * Creates accounts and signs in, with the same ending for both: the reply's token and user go to
 * the app's state. If the call fails, that state isn't touched and the error reaches the form.
 */
import { Service } from "@angular/core";
import type { BodyOf } from "../../protocol/rest/call.ts";
import { userCalls } from "../../protocol/rest/user-calls.ts";
import { Remote } from "../core/rest/remote.ts";

@Service()
export class SignInRemote extends Remote {
  async signUp(account: BodyOf<typeof userCalls.signUp>) {
    const { token, user } = await this.call(userCalls.signUp, account);
    this.appState.signedIn(token, user);
  }

  async signIn(account: BodyOf<typeof userCalls.signIn>) {
    const { token, user } = await this.call(userCalls.signIn, account);
    this.appState.signedIn(token, user);
  }
}
