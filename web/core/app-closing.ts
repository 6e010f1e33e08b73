import { inject, Injector, NgZone, Service } from "@angular/core";
import { desktopBridge } from "./bridge.ts";
import { Losses, type WayOut } from "./losses.ts";
import { isRoomWindow } from "./navigation/window-role.ts";

const loadQuestion = () => import("./dialogs/named-confirm-dialog.ts");

/** Asks the page before the desktop app's window closes, or loads it again. */
@Service()
export class AppClosing {
  readonly #injector = inject(Injector);
  readonly #losses = inject(Losses);
  /** Leaves an open event. Resolves with whether the window may close, as there may be something to save. */
  leaveEvent: (() => Promise<boolean>) | null = null;

  constructor() {
    const [bridge, zone] = [desktopBridge(), inject(NgZone)];
    if (!bridge) return;
    void loadQuestion(); // an update could take its script away before it is asked
    const close = async () => {
      const mayGo = await (this.leaveEvent?.() ?? this.mayClose());
      if (mayGo) await (isRoomWindow() ? bridge.closeRoomWindow() : bridge.closeDashboard());
      else await bridge.askBeforeClosing(true); // for the next press, too
    };
    bridge.onCloseAsked(() => void zone.run(close));
    void bridge.askBeforeClosing(true);
  }

  /** Asks when something would be lost. Resolves with whether the window may close. */
  readonly mayClose = () => this.#isMeant("leave", "closeApp");

  /** Loads the page again. A browser asks by itself when something would be lost. */
  readonly reload = async () => {
    if (!desktopBridge() || (await this.#isMeant("page", "reloadPage"))) location.reload();
  };

  async #isMeant(way: WayOut, question: "closeApp" | "reloadPage") {
    const also = this.#losses.textOf(way);
    if (!also) return true;
    const { isMeant } = await loadQuestion();
    return isMeant(this.#injector, question, also);
  }
}
