import { type Ball, sampleMatch } from "./sample-match.ts";

/** By these the sample match is shared with a room. */
export const sampleIds = { matchId: "1", clubId: "1" };

/** Between two balls. */
const pause = 4000;
/** It begins anew for whoever asks after nobody has for so long. */
const forgotten = 60_000;

/** The sample match as it is played: it begins when somebody first looks. */
export class RunningMatch {
  #began = 0;
  #asked = -Infinity;

  /** What was played by now. */
  balls(now = Date.now()): readonly Ball[] {
    if (now - this.#asked > forgotten) this.#began = now;
    this.#asked = now;
    return sampleMatch.slice(0, 1 + Math.floor((now - this.#began) / pause));
  }
}
