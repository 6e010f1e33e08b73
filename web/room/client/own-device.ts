type Step = () => Promise<void>;

/** My microphone or my camera: whether I want it on, and how it gets there. */
export class OwnDevice {
  /** By my last press, from the device check on. Otherwise only hosts, a failure, sleep or leaving change it. */
  isWanted = false;
  /** Whether the system has taken it away, as for a phone call. Until it is back, it is off for everybody. */
  isTaken = false;
  /** Why it is off although I want it on, or empty. */
  problem = "";
  readonly #next: () => Step | null;
  readonly #tellProgress: (isInProgress: boolean) => void;
  #isFollowing = false;
  #followed = Promise.resolve();

  /** `next` compares what is wanted with what is, and gives the next step, if any. */
  constructor(next: () => Step | null, tellProgress: (isInProgress: boolean) => void) {
    this.#next = next;
    this.#tellProgress = tellProgress;
  }

  /** Whether it is on, as everybody sees it: from the press on, unless it was taken away. */
  get isOn() {
    return this.isWanted && !this.isTaken;
  }

  switchOn() {
    this.isWanted = true;
    this.problem = "";
    return this.look();
  }

  /**
   * Call this after any change. It takes one step after the other, each chosen by what holds by then, and settles when
   * nothing is left to do. Off needs no step, so it never waits for a device that is still opening.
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
