/*
 * Follows the state of the desktop app's updates and carries out the user's wish to check,
 * download, install or wait. New states come from the bridge's events and from the answers to
 * calls; both land in `state`, from which `isOffered` is worked out. A call that fails ends in a
 * toast and not in a rejected promise.
 */
import { inject, Service } from "@angular/core";
import type { UpdateState } from "../../../protocol/bridge.ts";
import { AppClosing } from "../app-closing.ts";
import { desktopBridge, reasonOfApp } from "../bridge.ts";
import { isRoomWindow } from "../navigation/window-role.ts";
import { ToastKind, ToastService } from "../toasts/toast-service.ts";

/** New versions of the desktop app. Only the dashboard's window follows them. */
@Service()
export class AppUpdatesService {
  readonly #toast = inject(ToastService);
  readonly #closing = inject(AppClosing);
  readonly #bridge = desktopBridge();
  state: UpdateState | null = null;
  #dismissedVersion = "";

  constructor() {
    if (!this.#bridge || isRoomWindow()) return;
    this.#bridge.onUpdateState((state) => (this.state = state));
    // An event may arrive before this first answer. `??=` then keeps the event's state, which is
    // newer.
    void this.#bridge.getUpdateState().then(
      (state) => (this.state ??= state),
      () => null,
    );
  }

  /** Whether there is a new version that the user hasn't put off. */
  get isOffered() {
    const { status, version } = this.state ?? { status: "idle", version: "" };
    return ["available", "downloading", "ready"].includes(status) && version !== this.#dismissedVersion;
  }

  async checkForUpdatesNow() {
    if (!this.#bridge) return;
    if (this.state?.status === "unsupported") {
      this.#toast.toast("This version of Vimo doesn't update itself.", ToastKind.Info, 4000);
      return;
    }
    // Whoever asks for a check also wants to hear of a version that was put off earlier.
    this.#dismissedVersion = "";
    const answer = await this.#bridge.checkForUpdates().catch(() => null);
    if (answer?.status === "none") this.#toast.toast("You're up to date.", ToastKind.Info, 4000);
    else {
      this.state = answer ?? this.state;
      if (!answer || answer.status === "error")
        this.#tellFailure("Vimo could not check for updates. Check your connection and try again.");
    }
  }

  dismiss() {
    // Puts off this version only: after "2.1" was dismissed, "2.2" is offered again.
    this.#dismissedVersion = this.state?.version ?? "";
  }

  async download() {
    const answer = await this.#bridge?.downloadUpdate().catch(() => null);
    // Stored before the failure is told, as `#tellFailure` reads the error from `state`.
    if (answer) this.state = answer;
    if (!answer || answer.status === "error") this.#tellFailure("The update could not be downloaded.");
  }

  async install() {
    if (!(await this.#closing.mayClose())) return;
    const later = "The update could not be installed. Vimo tries again when you quit.";
    const isInstalled = await this.#bridge?.installUpdate().catch((error: unknown) => {
      this.#toast.toast(reasonOfApp(error, later), ToastKind.Warning, 4000);
      // The reason has been told just above; true keeps the general failure from being shown as
      // well.
      return true;
    });
    if (!isInstalled) this.#tellFailure(later);
  }

  #tellFailure(otherwise: string) {
    this.#toast.toast(this.state?.error || otherwise, ToastKind.Danger);
  }
}
