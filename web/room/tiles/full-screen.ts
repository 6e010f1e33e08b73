import { inject, Service } from "@angular/core";
import { isMobileWebBrowser } from "../../core/device.ts";
import { RoomClient } from "../room-client.ts";

/** One participant over the whole screen: the room page shows `ME_fullScreenPeer` while the window is in full screen. */
@Service()
export class FullScreen {
  readonly #room = inject(RoomClient);
  /** What gets the focus back at the end. */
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
      if (!isMobileWebBrowser) this.forget(); // some phones have no full screen: there the page itself gives all it has
      return;
    }
    if (!this.isOn)
      await this.leave(); // given up before it was granted
    else if (isMobileWebBrowser) await this.#turnPhone();
  }

  /** Slides are wide. The phone turns back with the end of full screen. */
  async #turnPhone() {
    const orientation = screen.orientation as ScreenOrientation & { lock?: (to: "landscape") => Promise<void> };
    await orientation.lock?.("landscape").catch(() => {}); // some stay upright
  }

  async leave() {
    this.forget();
    if (document.fullscreenElement) await document.exitFullscreen();
  }

  forget() {
    const { isOn } = this;
    this.#room.ME_fullScreenPeer = null;
    if (isOn) setTimeout(() => this.#opener?.focus()); // the stage is shown again by then
  }
}
