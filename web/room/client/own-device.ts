type Step = () => Promise<void>;

/** My microphone, or my camera: whether it is to be on, and how it gets there. */
export class OwnDevice {
  /** As I pressed last, from the device check to the goodbye. Else only the host, a failure, a sleep or leaving changes it. */
  isWanted = false;
  /** A phone or a browser has taken it away, as for a call. Until it is back, it is off for everybody. */
  isTaken = false;
  /** Why it is off, though I wanted it. */
  problem = "";
  readonly #next: () => Step | null;
  readonly #tellProgress: (isInProgress: boolean) => void;
  #isFollowing = false;
  #followed = Promise.resolve();

  /** `next` compares what is wanted with what is. */
  constructor(next: () => Step | null, tellProgress: (isInProgress: boolean) => void) {
    this.#next = next;
    this.#tellProgress = tellProgress;
  }

  /** As everybody sees it: from the press on, unless it was taken away. */
  get isOn() {
    return this.isWanted && !this.isTaken;
  }

  switchOn() {
    this.isWanted = true;
    this.problem = "";
    return this.look();
  }

  /**
   * To be called by whatever may have changed. One step runs at a time, and each is chosen by what holds by then. Off
   * needs none: it never waits for what is still opening. Settles when nothing is left to do.
   */
  look() {
    if (!this.#isFollowing) this.#followed = this.#follow();
    return this.#followed;
  }

  async #follow() {
    this.#isFollowing = true;
    try {
      for (let step = this.#next(); step; step = this.#next()) {
        this.#tellProgress(true);
        await step();
      }
    } finally {
      this.#isFollowing = false;
      this.#tellProgress(false);
    }
  }
}
