import { pollLetters, type PollLetter } from "../../../protocol/poll-record.ts";

type Shown = ReadonlySet<PollLetter>;
const neighbour = (letter: PollLetter, by: number) => pollLetters[pollLetters.indexOf(letter) + by];

/** Whether an option can be removed: only the last one, so that the others keep their letters. */
export function isRemovable(letter: PollLetter, shown: Shown) {
  const [before, after] = [neighbour(letter, -1), neighbour(letter, 1)];
  return letter > "B" && shown.has(letter) && !!before && shown.has(before) && !(after && shown.has(after));
}

/** The letter for one more option: none after the last, or while one in the middle is empty. */
export function nextOption(shown: Shown) {
  const next = pollLetters.find((letter) => !shown.has(letter));
  return next && [...shown].every((letter) => letter < next) ? next : null;
}
