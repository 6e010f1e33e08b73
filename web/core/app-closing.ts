import { inject, Injector, NgZone, Service } from "@angular/core";
import { desktopBridge } from "./bridge.ts";
import { Losses } from "./losses.ts";
import { isRoomWindow } from "./navigation/window-role.ts";

/** The desktop app's X asks the page first. */
@Service()
export class AppClosing {
  readonly #injector = inject(Injector);
  readonly #losses = inject(Losses);
  /** An open event is left first. Resolves with whether the window closes at once: it may have something to offer. */
  leaveEvent: (() => Promise<boolean>) | null = null;

  constructor() {
    const [bridge, zone] = [desktopBridge(), inject(NgZone)];
    if (!bridge) return;
    const close = async () => {
      const mayGo = await (this.leaveEvent?.() ?? this.mayClose());
      if (mayGo) await (isRoomWindow() ? bridge.closeRoomWindow() : bridge.closeDashboard());
      else await bridge.askBeforeClosing(true); // the page has answered: the next press is no second one
    };
    bridge.onCloseAsked(() => void zone.run(close));
    void bridge.askBeforeClosing(true);
  }

  /** Asks when something would be lost. */
  readonly mayClose = async () => {
    const also = this.#losses.textOf("leave");
    if (!also) return true;
    const { isMeant } = await import("./dialogs/named-confirm-dialog.ts");
    return isMeant(this.#injector, "closeApp", also);
  };
}
