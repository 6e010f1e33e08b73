import { lettersOf, optionKey, type PollLetter, type PollQuestionBank } from "../../protocol/poll-record.ts";
import { escapeMarkup } from "../../protocol/markup.ts";
import type { PollResults } from "../../protocol/room/polls.ts";

interface Person {
  readonly id: string;
  readonly displayName: string;
}

interface Tally {
  total: number;
  /** Voters by the letter that they chose, in the order of their votes. */
  voters: Partial<Record<PollLetter, Person[]>>;
  ids: Set<string>;
}

/** Tallies by their results, so that each is counted only once, however many options ask. */
const tallies = new WeakMap<PollResults, Tally>();

function tallyOf(results: PollResults) {
  const known = tallies.get(results);
  if (known) return known;
  const tally: Tally = { total: 0, voters: {}, ids: new Set() };
  for (const [voter, letter] of Object.entries(results)) {
    const plus = voter.indexOf("+");
    const id = voter.slice(0, plus);
    (tally.voters[letter] ??= []).push({ id, displayName: voter.slice(plus + 1) });
    tally.ids.add(id);
    tally.total++;
  }
  tallies.set(results, tally);
  return tally;
}

export const votesOf = (results: PollResults) => tallyOf(results).total;

export const votesFor = (results: PollResults, letter: PollLetter) => tallyOf(results).voters[letter]?.length ?? 0;

/** An option's share of the votes, as the width of its bar. */
export const pollOptionCountWidth = (results: PollResults, letter: PollLetter) =>
  `${String(Math.round((votesFor(results, letter) / (votesOf(results) || 1)) * 100))}%`;

export function pollOptionCount(results: PollResults, letter: PollLetter) {
  const count = votesFor(results, letter);
  return `${String(count)} ${count === 1 ? "vote" : "votes"} (${pollOptionCountWidth(results, letter)})`;
}

/** How a poll ended, as markup with a line for each option. */
export const resultsText = (poll: PollQuestionBank, results: PollResults) =>
  lettersOf(poll)
    .map((letter) => `${escapeMarkup(poll[optionKey(letter)] ?? letter)}: ${pollOptionCount(results, letter)}`)
    .join("<br>");

/** The names of an option's voters, in the order of their votes. */
export const voterNames = (results: PollResults, letter: PollLetter) =>
  (tallyOf(results).voters[letter] ?? []).map(({ displayName }) => displayName);

/** The names of an option's voters, me first. */
export function pollOptionPlayer(results: PollResults, letter: PollLetter, myId?: string) {
  const voters = tallyOf(results).voters[letter] ?? [];
  const others = voters.filter(({ id }) => id !== myId).map(({ displayName }) => displayName);
  return [...(others.length < voters.length ? ["You"] : []), ...others].join(", ");
}

/** The names of people who haven't voted, me first. */
export function unvotedpollPlayerCount(results: PollResults, peers: readonly Person[], hasVoted: boolean) {
  const { ids } = tallyOf(results);
  const missing = peers.filter(({ id }) => !ids.has(id)).map(({ displayName }) => displayName);
  return [...(hasVoted ? [] : ["You"]), ...missing].join(", ");
}

/** The number of people who can vote or did, even if they have left since. */
export const participantsOf = (results: PollResults, present: readonly string[]) =>
  new Set([...present, ...tallyOf(results).ids]).size;
