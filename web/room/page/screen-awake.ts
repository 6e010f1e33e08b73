import { Service } from "@angular/core";

/** Holds the screen awake: with a phone that locks its page falls asleep, and its owner is gone for the others. */
@Service()
export class ScreenAwake {
  #isWanted = false;
  #isAsked = false;
  #lock: WakeLockSentinel | null = null;

  look(isWanted: boolean) {
    if (isWanted === this.#isWanted) return;
    this.#isWanted = isWanted;
    if (isWanted) void this.hold();
    else void this.#lock?.release();
  }

  /** Also at each touch, and when the page is seen again: browsers let go of a hidden page, and some want a touch first. */
  async hold() {
    if (!this.#isWanted || this.#isAsked || document.hidden || !("wakeLock" in navigator)) return;
    this.#isAsked = true;
    try {
      this.#lock = await navigator.wakeLock.request("screen");
      this.#lock.addEventListener("release", () => (this.#isAsked = false));
      if (!this.#isWanted) await this.#lock.release();
    } catch {
      this.#isAsked = false; // asked again at the next touch
    }
  }
}
