import { pollLetters, type PollLetter } from "../../../protocol/poll-record.ts";

type Shown = ReadonlySet<PollLetter>;
const neighbour = (letter: PollLetter, by: number) => pollLetters[pollLetters.indexOf(letter) + by];

/** Only the last option goes, so that the others keep their letters. */
export function isRemovable(letter: PollLetter, shown: Shown) {
  const [before, after] = [neighbour(letter, -1), neighbour(letter, 1)];
  return letter > "B" && shown.has(letter) && !!before && shown.has(before) && !(after && shown.has(after));
}

/** The letter that one more option gets: none after the last, or while one in the middle is missing. */
export function nextOption(shown: Shown) {
  const next = pollLetters.find((letter) => !shown.has(letter));
  return next && [...shown].every((letter) => letter < next) ? next : null;
}
