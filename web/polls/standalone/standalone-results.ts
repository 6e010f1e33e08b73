/*
 * Turns a list with one letter for each vote into shares and labels: of A, A and B, A has "67%"
 * and "2 votes (67%)". Without votes, dividing by 1 gives "0%".
 */
import type { PollLetter } from "../../../protocol/poll-record.ts";

const countOf = (votes: readonly PollLetter[], letter: PollLetter) => votes.filter((vote) => vote === letter).length;

/** An option's share of the votes by link: "40%". */
export const standalonePollOptionCountWidth = (votes: readonly PollLetter[], letter: PollLetter) =>
  `${String(Math.round((countOf(votes, letter) / (votes.length || 1)) * 100))}%`;

/** "2 votes (40%)". */
export const standalonePollOptionCount = (votes: readonly PollLetter[], letter: PollLetter) =>
  `${String(countOf(votes, letter))} votes (${standalonePollOptionCountWidth(votes, letter)})`;
