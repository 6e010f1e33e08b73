import { getReadyTime } from "../../protocol/trivia-phase.ts";
import { formatClockLabel } from "../core/dates/clock-labels.ts";

export interface Countdown {
  /** The time that is left, as a bar's width; "-1%" once a second more has passed. */
  share: string;
  label: string;
  seconds: number;
}

/** A countdown from two instants, so that all pages step at the same moment. */
export function countdownOf(from: number, time: number, now: number): Countdown {
  const total = time / 1000;
  const seconds = total - Math.max(0, Math.floor((now - from) / 1000));
  return seconds < 0
    ? { share: "-1%", label: formatClockLabel(0), seconds: -1 }
    : { share: `${String((100 * seconds) / total)}%`, label: formatClockLabel(seconds * 1000), seconds };
}

/** The ten seconds before a game, with the text for each. */
export function getReadyOf(startedAt: number, now: number, isAlone = false): Countdown & { caption: string } {
  const tenths = Math.min(Math.max(0, Math.floor((now - startedAt) / 1000)), getReadyTime / 1000 - 1);
  const who = isAlone ? "Everybody answers alone." : "Get your group together.";
  const caption = tenths > 5 ? "You are almost there..." : `${who} The first question is coming.`;
  const share = `${String(tenths * 10)}%`;
  return { share, label: share, seconds: Infinity, caption };
}
