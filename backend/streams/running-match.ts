import { type Ball, sampleMatch } from "./sample-match.ts";

/** The ids under which the sample match is shared with a room. */
export const sampleIds = { matchId: "1", clubId: "1" };

/** Milliseconds between two balls. The break between the innings lasts for so many of them. */
const pause = 4000;
const breakLength = 5;
/** Milliseconds without a request after which the match begins anew. */
const forgotten = 60_000;

const firstInnings = sampleMatch.findIndex(({ innings }) => innings === 1);

/** The sample match as it is played. It begins when somebody first looks. */
export class RunningMatch {
  #began = 0;
  #asked = -Infinity;

  /** The balls that were played by now, and whether the teams have their break. */
  state(now = Date.now()): { balls: readonly Ball[]; isBreak: boolean } {
    if (now - this.#asked > forgotten) this.#began = now;
    this.#asked = now;
    const time = 1 + Math.floor((now - this.#began) / pause);
    const isBreak = time > firstInnings && time <= firstInnings + breakLength;
    const played = time <= firstInnings ? time : isBreak ? firstInnings : time - breakLength;
    return { balls: sampleMatch.slice(0, played), isBreak };
  }
}
