import { HttpErrorResponse } from "@angular/common/http";
import { inject, Service } from "@angular/core";
import { AppState } from "./app-state.ts";
import { desktopBridge } from "./bridge.ts";
import { UserRemote } from "./rest/user-remote.ts";
import { storedSession } from "./shared-computer.ts";
import { isLeftElsewhere, leaveTab, takeTab } from "./tab-owner.ts";

/** Finds out who the user is, before the first page shows. */
@Service()
export class SessionStart {
  readonly #appState = inject(AppState);
  readonly #userRemote = inject(UserRemote);

  /** False when the platform can't tell now. The token is kept. */
  async start() {
    void desktopBridge()
      ?.getAppVersion()
      .then((version) => (this.#appState.APP_VERSION = version))
      .catch(() => "");
    this.#appState.JWT = storedSession(); // another window may have a new one since the last try
    if (!this.#appState.JWT) {
      if (isLeftElsewhere()) leaveTab(); // browsers let tabs sleep, and load them again when they are looked at
      return true;
    }
    try {
      takeTab((await this.#userRemote.loadUser()).id);
      void this.#userRemote.loadPreferencesToState();
      return true;
    } catch (error) {
      return error instanceof HttpErrorResponse && error.status === 401;
    }
  }
}
