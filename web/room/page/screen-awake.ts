import { Service } from "@angular/core";

/** Keeps the screen on, as a phone's page sleeps with it, and its user is gone for the others. */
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

  /** Call it at each touch, and when the page is seen again: browsers release hidden pages, and some need a touch. */
  async hold() {
    if (!this.#isWanted || this.#isAsked || document.hidden || !("wakeLock" in navigator)) return;
    this.#isAsked = true;
    try {
      this.#lock = await navigator.wakeLock.request("screen");
      this.#lock.addEventListener("release", () => (this.#isAsked = false));
      if (!this.#isWanted) await this.#lock.release();
    } catch {
      this.#isAsked = false; // the next touch asks again
    }
  }
}
