import { inject, Service } from "@angular/core";
import { isMobileWebBrowser } from "../../core/device.ts";
import { RoomClient } from "../room-client.ts";

/** One person over the whole screen. The room page shows `ME_fullScreenPeer` while the window is in full screen. */
@Service()
export class FullScreen {
  readonly #room = inject(RoomClient);
  /** The element that gets the focus back at the end. */
  #opener: HTMLElement | null = null;

  get isOn() {
    return this.#room.ME_fullScreenPeer !== null;
  }

  async enter(peer: NonNullable<RoomClient["ME_fullScreenPeer"]>) {
    if (!document.fullscreenEnabled && !isMobileWebBrowser) return;
    this.#opener = document.activeElement as HTMLElement | null;
    this.#room.ME_fullScreenPeer = peer;
    try {
      await document.documentElement.requestFullscreen();
    } catch {
      if (!isMobileWebBrowser) this.forget(); // phones without full screen use the whole page
      return;
    }
    if (!this.isOn)
      await this.leave(); // it was ended before the browser granted it
    else if (isMobileWebBrowser) await this.#turnPhone();
  }

  /** Turns a phone on its side, as slides are wide. It turns back at the end of full screen. */
  async #turnPhone() {
    const orientation = screen.orientation as ScreenOrientation & { lock?: (to: "landscape") => Promise<void> };
    await orientation.lock?.("landscape").catch(() => {}); // some phones can't
  }

  async leave() {
    this.forget();
    if (document.fullscreenElement) await document.exitFullscreen();
  }

  forget() {
    const { isOn } = this;
    this.#room.ME_fullScreenPeer = null;
    if (isOn) setTimeout(() => this.#opener?.focus()); // once the stage is shown again
  }
}
