/*
 * Runs one poll at a time in a room: starts, closes and ends it, takes the votes and tells each
 * listener either names or only numbers. The running poll lives in the platform's `runningPolls`
 * under the room's id, the votes in a kept map by person. Both are read anew whenever results are
 * told, so a notice shows the state at that moment. Starting clears the votes, ending leaves them
 * in place, and `keep` and `restore` carry the poll over a restart.
 */
import { randomUUID } from "node:crypto";
import * as v from "valibot";
import { EventKind } from "../../protocol/enumerations.ts";
import { lettersOf, pollLetter, pollQuestionBank, type PollQuestionBank } from "../../protocol/poll-record.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import { shortId } from "../../protocol/room/peer-record.ts";
import type { polls, PollResults, VoteCounts } from "../../protocol/room/polls.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { mayKnowVoters } from "../../protocol/room/rules.ts";
import { runningPoll, type RunningPoll } from "../polls/running-polls.ts";
import { KeptMap } from "./kept-map.ts";
import { inside, type Member, panelists, personKeyOf, type Right } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";

const vote = v.object({ peerId: shortId, name: v.string(), letter: pollLetter });

/** Milliseconds between two notices of results, as everybody gets all of them each time. */
const resultsPause = 250;

/** The poll that runs in a room: who votes, and who learns what about it. */
export class Polls implements Topic {
  readonly #room: Room;
  readonly #platform: RoomPlatform;
  /** One vote for each person, by `personKeyOf`. They stay when people leave. */
  readonly #votes: KeptMap<typeof vote>;
  readonly #tellResultsSoon: () => void;
  /** The last poll's end, for leaders who were away then. */
  #ended: { poll: PollQuestionBank; PollDetailResults: PollResults } | null = null;

  constructor(room: Room, platform: RoomPlatform) {
    this.#room = room;
    this.#platform = platform;
    this.#votes = new KeptMap(room, platform.roomStore, "pollVotes", vote);
    this.#tellResultsSoon = room.soon(resultsPause, () => this.#tellResults());
    // A vote follows its voter to a new page.
    room.arrived.add((member) => {
      const cast = this.#votes.items.get(personKeyOf(member));
      if (!cast || cast.peerId === member.id) return;
      // Only the page's id and name change; the letter and the person's key stay, so nobody is
      // counted twice.
      this.#votes.set(personKeyOf(member), { ...cast, peerId: member.id, name: member.name });
      this.#tellResultsSoon();
    });
    room.roleChanged.add((member) => this.#tellResults((other) => other === member));
    room.closed.add(() => {
      this.#set(null);
      platform.forgetLinkVotes(room.event);
    });
  }

  readonly rights = {
    startPoll: panelists,
    stopPoll: panelists,
    pollDetails: inside,
    sendPollConfiguration: (member) =>
      panelists(member) || this.#platform.runningPolls.isPlacementAccount(member.identity.provedEmail),
  } satisfies Rights<typeof polls.requests>;

  /**
   * A vote leaves what `keep` returns as it was, since votes are stored in their own map.
   */
  readonly changesNothing = ["pollDetails"] satisfies (keyof typeof polls.requests)[];

  readonly requests = {
    startPoll: (_me, { pollquestionbank }) => {
      // Null or an empty list ends the running poll, and does nothing if none runs.
      const [poll] = pollquestionbank ?? [];
      if (poll) this.#start(poll);
      else if (this.#running) this.#end(this.#running);
    },
    stopPoll: (_me, { stopStatus: isClosed }) => {
      const running = this.#running ?? refuse("No poll is running.", "POLL_ENDED");
      // Told now and not after the pause, so that pages get the last results before they hear that
      // voting stopped. With `stopStatus` false, the same request opens the voting again.
      this.#tellResults();
      this.#set({ ...running, isClosed });
      this.#room.tellAll("stopPoll", { pollValue: isClosed });
    },
    pollDetails: (me, { answer, pollId }) => {
      const { poll, isClosed } = this.#running ?? refuse("This poll has ended.", "POLL_ENDED");
      // A vote without a pollId counts for the running poll. With one, a page that still shows
      // poll 1 can't vote in poll 2.
      if (pollId && pollId !== poll.pollId) refuse("This poll has ended.", "POLL_ENDED");
      if (isClosed) refuse("Voting is closed.", "POLL_CLOSED");
      if (!lettersOf(poll).includes(answer)) refuse("This poll has no such option.", "NO_OPTION");
      this.#votes.set(personKeyOf(me), { peerId: me.id, name: me.name, letter: answer });
      this.#tellResultsSoon();
    },
    sendPollConfiguration: (_me, placement) => {
      const { eventId } = this.#room.event;
      if (eventId) this.#platform.runningPolls.place({ eventId, eventNumber: this.#room.id }, placement);
      this.#room.tellAll("sendPollConfigurationChanged", { response: placement });
      return placement;
    },
  } satisfies Handlers<typeof polls.requests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    if (!me) return {}; // `keep` has it
    const running = this.#running;
    const ended = this.#ended && panelists(me) ? { ended: this.#ended } : {};
    if (!running) return { pollData: { pollQuestionBank: null, ...ended } };
    return {
      pollData: {
        ...ended,
        pollQuestionBank: [running.poll],
        ...(this.#mayKnowVoters(me) ? { PollDetailResults: this.#results } : { voteCounts: this.#counts }),
        pollValue: running.isClosed,
        answer: this.#votes.items.get(personKeyOf(me))?.letter ?? "",
      },
    };
  }

  keep() {
    // The results of the ended poll are left out, as `restore` can count them again from the kept
    // votes.
    return { ...this.#running, ended: this.#ended?.poll };
  }

  restore(_snapshot: RoomSnapshot, kept: unknown) {
    const running = v.safeParse(runningPoll, kept);
    if (running.success) this.#set(running.output);
    this.#votes.restore();
    const last = v.safeParse(v.object({ ended: pollQuestionBank }), kept);
    // The kept votes belong to the running poll if there is one, so an ended poll gets its results
    // only without it. The votes must be restored before this line reads them.
    if (last.success && !running.success) this.#ended = { poll: last.output.ended, PollDetailResults: this.#results };
  }

  get #running() {
    return this.#platform.runningPolls.of(this.#room.id);
  }

  #set(running: RunningPoll | null) {
    this.#platform.runningPolls.set(this.#room.id, running);
  }

  #start(poll: PollQuestionBank) {
    // Refuses before anything is cleared, or a second start would wipe the running poll's votes.
    if (this.#running) refuse("Another poll is already running.", "POLL_RUNNING");
    this.#votes.clear();
    // Each start gets a `run` of its own, even if the same pollId is asked again.
    this.#set({ poll, run: randomUUID(), isClosed: false });
    this.#room.tellAll("startPoll", { pollquestionbank: [poll] });
  }

  #end({ poll }: RunningPoll) {
    this.#ended = { poll, PollDetailResults: this.#results }; // they are deleted when the next poll starts
    this.#set(null);
    this.#room.tellAll("startPoll", { pollquestionbank: null });
  }

  readonly #mayKnowVoters: Right = (member) => {
    // Outside a webinar everybody counts as seeing all; in one, the room decides for each member.
    const seesAll = this.#room.mode !== EventKind.Webinar || this.#room.seesAll(member);
    return this.#running !== null && mayKnowVoters(member.record, this.#running.poll, seesAll);
  };

  #tellResults(right: Right = () => true) {
    if (!this.#running) return;
    // Splits the listeners by what they may know, so that nobody gets both notices. `right`
    // narrows both groups, as after a change of role.
    const listeners = (mayKnowVoters: boolean) => (member: Member) =>
      this.#mayKnowVoters(member) === mayKnowVoters && right(member);
    this.#room.tellThose(listeners(true), "pollDetailResultsChanged", { PollDetailResults: this.#results });
    this.#room.tellThose(listeners(false), "pollDetailResultsChanged", { voteCounts: this.#counts });
  }

  get #results(): PollResults {
    const votes = [...this.#votes.items.values()];
    // Gives keys such as `ana00000+Person ana00000`; with the id in front, people of the same name
    // stay apart.
    return Object.fromEntries(votes.map(({ peerId, name, letter }) => [`${peerId}+${name}`, letter]));
  }

  /** Votes by letter, so that their order doesn't tell who voted when. */
  get #counts(): VoteCounts {
    const counts: VoteCounts = {};
    // Votes B, A, A are sorted to A, A, B and give `{ A: 2, B: 1 }`. Letters without votes get no
    // key.
    for (const letter of [...this.#votes.items.values()].map(({ letter }) => letter).sort())
      counts[letter] = (counts[letter] ?? 0) + 1;
    return counts;
  }
}
