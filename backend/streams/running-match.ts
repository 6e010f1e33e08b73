import { type Ball, sampleMatch } from "./sample-match.ts";

/** By these the sample match is shared with a room. */
export const sampleIds = { matchId: "1", clubId: "1" };

/** Between two balls, and between the innings, which last longer by so many balls. */
const pause = 4000;
const breakLength = 5;
/** The match begins anew for whoever asks after nobody has for so long. */
const forgotten = 60_000;

const firstInnings = sampleMatch.findIndex(({ innings }) => innings === 1);

/** The sample match as it is played: it begins when somebody first looks. */
export class RunningMatch {
  #began = 0;
  #asked = -Infinity;

  /** What was played by now, and whether everybody is at tea. */
  state(now = Date.now()): { balls: readonly Ball[]; isBreak: boolean } {
    if (now - this.#asked > forgotten) this.#began = now;
    this.#asked = now;
    const time = 1 + Math.floor((now - this.#began) / pause);
    const isBreak = time > firstInnings && time <= firstInnings + breakLength;
    const played = time <= firstInnings ? time : isBreak ? firstInnings : time - breakLength;
    return { balls: sampleMatch.slice(0, played), isBreak };
  }
}
