/*
 * Lets 500 voters answer a poll within about three seconds and measures how soon their votes are
 * answered and shown on all screens. roomVoting and linkVoting prepare the voters and hide the two
 * ways to vote behind the same two functions, and figures runs the same measurement over either.
 * The round in the room ends before the voters by link connect.
 */
import { io, type Socket } from "socket.io-client";
import { resultsIn } from "../../protocol/room/polls.ts";
import { Extra } from "../crowd.ts";
import { createMeeting, type Meeting } from "../meeting.ts";
import { feelPulse } from "../pulse.ts";
import { inWorld } from "../visitors.ts";

const people = 500;
/** Milliseconds from the first vote to the last. */
const span = 3000;

interface Voting {
  vote: (index: number) => Promise<unknown>;
  /** Calls `told` with the number of votes each time the page hears of it. */
  follow: (index: number, told: (votes: number) => void) => void;
}

export const measure = () =>
  inWorld(async ({ backend: { url }, host }) => {
    const meeting = await createMeeting(host);
    // The number 999 lies beyond those of the voters, 0 to 499, so the leader shares none of them.
    const leader = await Extra.join(url, meeting, 999, await host.evaluate(() => localStorage.getItem("jwt")));
    const poll = { pollId: 1, questionText: "Lunch?", optionA: "Yes", optionB: "No" };
    await leader.ask("startPoll", { pollquestionbank: [poll] });
    const inRoom = await figures("in the room", url, await roomVoting(url, meeting));
    const byLink = await figures("by link", url, await linkVoting(url, meeting));
    return [...inRoom, ...byLink];
  });

async function roomVoting(url: string, meeting: Meeting): Promise<Voting> {
  const voters: Extra[] = [];
  // Joins 25 at a time. voters.length stays the same while a batch is built, so the numbers run on
  // from batch to batch without gaps.
  while (voters.length < people) {
    const next = Array.from({ length: 25 }, (_, index) => Extra.join(url, meeting, voters.length + index));
    voters.push(...(await Promise.all(next)));
  }
  return {
    vote: (index) => {
      const voter = voters[index] as Extra;
      return voter.ask("pollDetails", { peerId: voter.id, peerName: "", answer: index % 3 ? "A" : "B" });
    },
    follow: (index, told) =>
      voters[index]?.hear("pollDetailResultsChanged", (results) => told(Object.keys(resultsIn(results)).length)),
  };
}

async function linkVoting(url: string, { eventNumber: roomId }: Meeting): Promise<Voting> {
  const pages = Array.from({ length: people }, () =>
    io(`${url}/polls`, { query: { roomId }, transports: ["websocket"], forceNew: true }),
  );
  // The acknowledgements show that all pages are connected before the first vote is sent.
  await Promise.all(pages.map((page) => page.emitWithAck("fetchStandAlonePollData", {})));
  return {
    vote: async (index) => {
      const vote = { eventId: roomId, email: `${String(index)}@example.org`, voteOption: "A", voteValue: "Yes" };
      // Spreads the voters over eight senders of at most 64 each: voter 130 gets 130 >> 6 = 2.
      const headers = { "x-forwarded-for": `10.0.${String(index >> 6)}.1` };
      const body = JSON.stringify(vote);
      const answer = await fetch(`${url}/poll/createStandalonePollVote`, { method: "POST", headers, body });
      if (!answer.ok) throw new Error(await answer.text());
    },
    follow: (index, told) =>
      (pages[index] as Socket).on(
        "standalonePollNotification",
        (_type: string, { pollData }: { pollData: { standalonePollResults: { votes: number }[] } }) =>
          told(pollData.standalonePollResults.reduce((sum, { votes }) => sum + votes, 0)),
      ),
  };
}

async function figures(where: string, url: string, { vote, follow }: Voting) {
  const longestPause = feelPulse(url);
  const answered: number[] = [];
  let lastVote = 0;
  // Set up before the first vote, so that no news is missed. A screen is done when it hears of all
  // 500 votes; later calls change nothing.
  const everyScreen = Promise.all(
    Array.from(
      { length: people },
      (_, index) => new Promise<void>((done) => follow(index, (votes) => votes >= people && done())),
    ),
  );
  const started = performance.now();
  await Promise.all(
    Array.from({ length: people }, async (_, index) => {
      // Spaces the votes 3000 / 500 = 6 ms apart, so the last voter, 499, starts after 2994 ms.
      await new Promise((turn) => setTimeout(turn, (index * span) / people));
      // Each voter overwrites lastVote as it sends, which leaves the time of the last vote sent
      // once all are through.
      const asked = (lastVote = performance.now());
      await vote(index);
      answered.push(performance.now() - asked);
    }),
  );
  await everyScreen;
  const shown = performance.now();
  const still = longestPause();
  answered.sort((one, other) => one - other);
  const name = `${String(people)} votes ${where} within ${((lastVote - started) / 1000).toFixed(1)} s`;
  return [
    { name: `${name}: answered, 95 %`, value: `${(answered[Math.floor(people * 0.95)] ?? NaN).toFixed(0)} ms` },
    { name: `${name}: the last on every screen after`, value: `${(shown - lastVote).toFixed(0)} ms` },
    { name: `${name}: longest pause of the back end`, value: `${(await still).toFixed(0)} ms` },
  ];
}
