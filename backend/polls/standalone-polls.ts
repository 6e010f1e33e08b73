/*
 * Keeps web pages outside a room up to date with its running poll over the "/polls" namespace. A
 * page names its event when it connects and joins the socket.io room of that number; it can then
 * ask for the data or wait to be told. A change of poll or placement goes out at once through
 * `tell`, while votes go through `tellSoon`, which gathers them. Answers and messages both take
 * their content from `#dataOf`, so a page sees the same either way.
 */
import type { Namespace, Server } from "socket.io";
import { optionKey, type PollQuestionBank } from "../../protocol/poll-record.ts";
import {
  type StandalonePollData,
  standalonePollDetailsChanged,
  standalonePollNotification,
} from "../../protocol/standalone-polls.ts";
import { callerNetwork } from "../brakes/attempts.ts";
import { Caller, type Turns } from "../brakes/turns.ts";
import { contained } from "../listeners.ts";
import type { EventStore } from "../events/event-store.ts";
import type { LinkVotes } from "./link-votes.ts";
import type { PollStore } from "./poll-store.ts";
import type { RunningPolls } from "./running-polls.ts";

const resultsPause = 500;

/** Tells pages that show a room's poll outside the room. Anyone with the event's number may open one. */
export class StandalonePolls {
  readonly #pages: Namespace;
  readonly #events: EventStore;
  readonly #polls: PollStore;
  readonly #runningPolls: RunningPolls;
  readonly #linkVotes: LinkVotes;
  /** Events whose pages will be told of new votes in a moment. */
  readonly #waiting = new Set<string>();

  constructor(
    io: Server,
    events: EventStore,
    polls: PollStore,
    runningPolls: RunningPolls,
    linkVotes: LinkVotes,
    turns: Turns,
  ) {
    this.#pages = io.of("/polls");
    this.#events = events;
    this.#polls = polls;
    this.#runningPolls = runningPolls;
    this.#linkVotes = linkVotes;
    runningPolls.changed.add((eventNumber) => this.tell(eventNumber));
    this.#pages.on("connection", (socket) => {
      const caller = new Caller(socket, `network ${callerNetwork(socket.request)}`);
      // Looked up once per connection. A page with an unknown number stays connected, but joins no
      // room and gets `success: false`.
      const eventNumber = events.eventByNumber(String(socket.handshake.query["roomId"]))?.eventNumber;
      if (eventNumber) void socket.join(eventNumber);
      const answer = (name: string, data: () => object) =>
        socket.on(name, (...sent: unknown[]) => {
          // Socket.io passes the acknowledgement as the last argument. A message without one has
          // nowhere to send an answer and is dropped.
          const acknowledge = sent.at(-1);
          if (typeof acknowledge !== "function") return;
          // The data is read when the turn comes and not when the message arrives, so the answer
          // is as fresh as it can be.
          const reply = () => acknowledge({ success: eventNumber !== undefined, ...data() });
          turns.take(caller, () => void contained(`polls: ${name}`, reply));
        });
      answer("fetchStandAlonePollData", () => ({ pollData: eventNumber ? this.#dataOf(eventNumber) : null }));
      answer("fetchASAPollVotingData", () => ({}));
      // Pages send this after a vote. Everybody has been told by the vote itself.
      answer("standalonePollDetails", () => ({ data: null }));
    });
  }

  tell(eventNumber: string) {
    // Without a page in the room this skips the database reads behind `#dataOf`.
    if (this.#pages.adapter.rooms.has(eventNumber))
      this.#pages.to(eventNumber).emit(standalonePollNotification, standalonePollDetailsChanged, {
        pollData: this.#dataOf(eventNumber),
      });
  }

  /** Tells of new votes in a moment, as they come by the hundred. */
  tellSoon(eventNumber: string) {
    // The first vote starts the timer and later ones ride along. Votes at 0, 100 and 400 ms make
    // one message at about 500 ms; one at 600 ms starts the next pause.
    if (this.#waiting.has(eventNumber)) return;
    this.#waiting.add(eventNumber);
    setTimeout(() => {
      // Cleared before telling, so that a failure in `tell` can't leave the event waiting for
      // good. `unref` keeps a pending timer from holding up the end of the process.
      this.#waiting.delete(eventNumber);
      void contained("polls: votes by link", () => this.tell(eventNumber));
    }, resultsPause).unref();
  }

  #dataOf(eventNumber: string): StandalonePollData {
    const event = this.#events.eventByNumber(eventNumber);
    const placement = event && this.#polls.placementOf(event.eventId);
    const running = this.#runningPolls.of(eventNumber);
    // With no poll running, a page gets just the placement, and an empty object if the event isn't
    // found either.
    if (!running) return { ...placement };
    return {
      ...placement,
      pollQuestionBank: [shownByLink(running.poll, eventNumber)],
      standalonePollResults: this.#linkVotes.resultsOf(running.run),
      pollRun: running.run,
    };
  }
}

const linkLetters = ["A", "B", "C", "D"] as const;

/**
 * Copies chosen fields instead of removing some, so `pollType`, a fifth option or a field added
 * later stays inside. An option the poll lacks is undefined here and drops out of the JSON.
 */
const shownByLink = (poll: PollQuestionBank, eventId: string): PollQuestionBank => ({
  pollId: poll.pollId,
  questionText: poll.questionText,
  ...Object.fromEntries(linkLetters.map((letter) => [optionKey(letter), poll[optionKey(letter)]])),
  eventId,
});
