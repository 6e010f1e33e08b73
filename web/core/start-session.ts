import { inject } from "@angular/core";
import { AppState } from "./app-state.ts";
import { UserRemote } from "./rest/user-remote.ts";

/** Before the first page: is the stored token still good? */
export async function startSession() {
  const appState = inject(AppState);
  const userRemote = inject(UserRemote);
  if (!appState.JWT) return;
  try {
    appState.CurrentUser = (await userRemote.getUserDetails()).user;
  } catch {
    appState.signout();
  }
}
