import { inject, Injector, NgZone, Service } from "@angular/core";
import { desktopBridge } from "./bridge.ts";
import { Losses } from "./losses.ts";
import { isRoomWindow } from "./navigation/window-role.ts";

/** Asks the page before the desktop app's window closes. */
@Service()
export class AppClosing {
  readonly #injector = inject(Injector);
  readonly #losses = inject(Losses);
  /** Leaves an open event. Resolves with whether the window may close, as there may be something to save. */
  leaveEvent: (() => Promise<boolean>) | null = null;

  constructor() {
    const [bridge, zone] = [desktopBridge(), inject(NgZone)];
    if (!bridge) return;
    const close = async () => {
      const mayGo = await (this.leaveEvent?.() ?? this.mayClose());
      if (mayGo) await (isRoomWindow() ? bridge.closeRoomWindow() : bridge.closeDashboard());
      else await bridge.askBeforeClosing(true); // for the next press, too
    };
    bridge.onCloseAsked(() => void zone.run(close));
    void bridge.askBeforeClosing(true);
  }

  /** Asks when something would be lost. Resolves with whether the window may close. */
  readonly mayClose = async () => {
    const also = this.#losses.textOf("leave");
    if (!also) return true;
    const { isMeant } = await import("./dialogs/named-confirm-dialog.ts");
    return isMeant(this.#injector, "closeApp", also);
  };
}
