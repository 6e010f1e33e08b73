/*
 * Runs a trivia game in which each player works through the same questions alone while one clock
 * runs for all. Hosts hand in questions and a distribution flag, begin() makes a CampusGame of
 * them, and #run sets the timers that send the questions and the last standings. The players'
 * requests go through #change, which swaps a person's run for a new one and makes new standings
 * due. Hosts get these while the game runs, players only once they are done. keep() and restore()
 * carry a running game over to a new object.
 */
import * as v from "valibot";
import { campusTrivia } from "../../protocol/room/campus-trivia.ts";
import { type Handlers, Reply } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { forLonePlayer, triviaQuestion, type TriviaQuestion } from "../../protocol/trivia-question.ts";
import { CampusGame, campusRun, type CampusRun } from "./campus-game.ts";
import type { Groups } from "./groups.ts";
import { KeptMap } from "./kept-map.ts";
import { hosts, inside, type Member, personKeyOf, type Right, triviaHost } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";
import { playersIn, type TriviaKind } from "./trivia-kind.ts";

/** Milliseconds between the questions' arrival on pages and the first question. */
const lead = 1000;
/** Shortest pause between two standings, for hosts and for players who are done. */
const pauses = { hosts: 250, players: 2000 };

/**
 * What keep() returns and restore() reads. The runs are not part of it: #runs has its own place in
 * the room store.
 */
const kept = v.object({
  questions: v.array(triviaQuestion),
  isDistributed: v.boolean(),
  startedAt: v.number(),
  isRunning: v.boolean(),
});

/**
 * The game in which everybody answers alone, within one time for all questions. The room keeps the questions, measures
 * and judges; players learn no right answer, and nothing about the others before they are done themselves.
 */
export class CampusTrivia implements Topic, TriviaKind {
  readonly #room: Room;
  /**
   * False for everybody while no game runs, so after end() #runOf refuses whoever still sends an
   * answer.
   */
  readonly #isPlayer: Right;
  /** Each person's run, on whatever page they come back. */
  readonly #runs: KeptMap<typeof campusRun>;
  readonly #tellHostsSoon: () => void;
  readonly #tellPlayersSoon: () => void;
  /**
   * Each new bank replaces this array instead of changing it, so a running game keeps the
   * questions it began with.
   */
  #prepared: readonly TriviaQuestion[] = [];
  /**
   * begin() refuses until this is true, and end() takes it back, so each game needs its questions
   * distributed anew.
   */
  #isDistributed = false;
  /** Stays after its end, as its results are shown until the next game begins. */
  #game = new CampusGame([], 0);
  #isRunning = false;
  /** The standings that players were told last, and the connections over which they were. */
  #told = { list: "", sockets: new WeakSet<object>() };
  /**
   * Functions that cancel what #run has scheduled.
   */
  #timers: (() => void)[] = [];

  constructor(room: Room, groups: Groups, platform: RoomPlatform) {
    this.#room = room;
    const isPlayer = playersIn(groups);
    this.#isPlayer = (member) => this.#isRunning && isPlayer(member) && !hosts(member);
    this.#runs = new KeptMap(room, platform.roomStore, "campusRuns", campusRun);
    this.#tellHostsSoon = room.soon(pauses.hosts, () => this.#tellHosts());
    this.#tellPlayersSoon = room.soon(pauses.players, () => this.#tellPlayers());
    for (const change of [room.arrived, room.left, room.roleChanged, groups.moved])
      change.add(() => {
        // Each of these changes can alter who plays or whom the game waits for.
        if (this.#isRunning) this.#tellSoon();
      });
    room.returned.add((member) => {
      if (hosts(member)) this.#tellHostsSoon(); // they may be done meanwhile
    });
  }

  /**
   * "inside" is only the first gate: #runOf also refuses those who don't play, and the leaderboard
   * those who aren't done.
   */
  readonly rights = {
    campusTriviaQuestions: triviaHost,
    distributeQuestionsToAll: triviaHost,
    submitAnswerForCampusTrivia: inside,
    submitProgressForCampusTrivia: inside,
    getlastProgressOfCampusTrivia: inside,
    TriviaTabSwitch: inside,
    remainsToCompleteCampusTrivia: inside,
    getCampusTriviaLeaderboardData: inside,
    downloadLeaderBoardOfCampusTrivia: hosts,
  } satisfies Rights<typeof campusTrivia.requests>;

  /**
   * The two requests left out here are those that alter what keep() returns. Answers alter only
   * #runs.
   */
  readonly changesNothing = [
    "submitAnswerForCampusTrivia",
    "submitProgressForCampusTrivia",
    "getlastProgressOfCampusTrivia",
    "TriviaTabSwitch",
    "remainsToCompleteCampusTrivia",
    "getCampusTriviaLeaderboardData",
    "downloadLeaderBoardOfCampusTrivia",
  ] as const;

  readonly requests = {
    campusTriviaQuestions: (_me, { starttriviaquestionbank }) => {
      this.#prepared = starttriviaquestionbank;
    },
    distributeQuestionsToAll: (_me, { distributeQuestionsToAllFlag }) => {
      this.#isDistributed = distributeQuestionsToAllFlag;
    },
    submitAnswerForCampusTrivia: (me, { selectedOption, questionId }) =>
      this.#change(me, (run) => this.#game.choose(run, questionId, selectedOption)),
    submitProgressForCampusTrivia: (me, { lastQuestionId }) =>
      this.#change(me, (run) => this.#game.leave(run, lastQuestionId)),
    // Brings a page up to date, and gives somebody without a run their first one. The time left
    // stays between 0 and totalTime: with 60,000 ms in total, it is still 60,000 one second before
    // the start, and 0 after the end. Someone who is done gets an index one past the last
    // question, such as 10 of 10.
    getlastProgressOfCampusTrivia: (me) => {
      const run = this.#runOf(me);
      const { from, totalTime, questions } = this.#game;
      // Read once, so that the questions and the time left are judged at the same instant.
      const now = Date.now();
      return {
        allQuestions: now < from - lead ? [] : this.#shownQuestions,
        totalTime,
        remainingTime: Math.min(totalTime, Math.max(0, from + totalTime - now)),
        questionIndex: this.#game.isDone(run) ? questions.length : run.index,
        answerValue: run.answers[run.index]?.letter ?? "",
      };
    },
    // Ends the run of whoever left the page. They are told even if their run had ended before and
    // #change stores nothing.
    TriviaTabSwitch: (me) => {
      if (this.#playsElsewhere(me)) return; // this may be a phone that is locked beside their laptop
      this.#change(me, (run) => this.#game.stop(run, "leftTab"));
      this.#room.tell(me, "TriviaTabSwitch", { triviaTabSwitch: { isTriviaTabSwitch: true } });
    },
    // Accepted without an answer, as #tellHosts sends these names by itself.
    remainsToCompleteCampusTrivia: () => {},
    // Works after the game, too, because end() leaves the runs and #isDone doesn't ask whether a
    // game is running.
    getCampusTriviaLeaderboardData: (me) => {
      if (!hosts(me) && !this.#isDone(me)) refuse("The results come when you are done.", "NOT_ALLOWED");
      return new Reply(null, { leaderBoardData: this.#leaderboard(hosts(me)) });
    },
    downloadLeaderBoardOfCampusTrivia: () =>
      new Reply(null, { leaderBoardData: this.#game.results(this.#runs.items.values()) }),
  } satisfies Handlers<typeof campusTrivia.requests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    if (!me) return {};
    const { startedAt, totalTime, questions } = this.#game;
    // Read from the kept run, so loading the page again doesn't hide that somebody was sent out.
    const isSentOut = this.#runs.items.get(personKeyOf(me))?.end === "leftTab";
    return {
      campusTriviaData: this.#isRunning ? { startedAt, totalTime, questionsCount: questions.length } : null,
      switchTriviaTab: this.#isRunning && isSentOut ? { isTriviaTabSwitch: true } : null,
    };
  }

  /**
   * While a game runs, these are its own questions, since restore() rebuilds the game from them.
   */
  keep(): v.InferInput<typeof kept> {
    const { startedAt, questions } = this.#game;
    const isRunning = this.#isRunning;
    return {
      questions: [...(isRunning ? questions : this.#prepared)],
      isDistributed: this.#isDistributed,
      startedAt,
      isRunning,
    };
  }

  /**
   * Continues with the old startedAt, so the clock isn't set back. Where nothing was kept, the
   * fields stay as they are.
   */
  restore(_snapshot: RoomSnapshot, before: unknown) {
    const state = v.parse(v.nullish(kept), before);
    if (!state) return;
    this.#prepared = state.questions;
    this.#isDistributed = state.isDistributed;
    if (!state.isRunning) return;
    // Comes before #run, because #admitNewcomers gives an empty run to every player it finds
    // without one.
    this.#runs.restore();
    this.#run(new CampusGame(state.questions, state.startedAt));
  }

  get startedAt() {
    return this.#game.startedAt;
  }

  get isOver() {
    // Without the first condition, a game whose players have yet to arrive would be over before
    // its first question.
    return Date.now() >= this.#game.from && !this.#remaining.length;
  }

  begin() {
    if (!this.#prepared.length || !this.#isDistributed) refuse("Choose the questions first.", "NO_QUESTIONS");
    // Old runs must go first, or their answers would count for the new questions.
    this.#runs.clear();
    this.#run(new CampusGame(this.#prepared, Date.now()));
  }

  /**
   * Leaves #game and #runs in place, as the results are still asked for.
   */
  end() {
    this.#isRunning = this.#isDistributed = false;
    for (const stop of this.#timers) stop();
  }

  /**
   * Uses the same instant as the timer that sends the questions, and stays true after the end,
   * until another game replaces this one.
   */
  shows(questionId: string) {
    const { questions, from } = this.#game;
    return Date.now() >= from - lead && questions.some((question) => question.questionId === questionId);
  }

  /**
   * Doesn't go through #runOf, which would refuse somebody who is no longer a player and would
   * make a run for somebody who has none.
   */
  stopPlaying(me: Member) {
    const run = this.#runs.items.get(personKeyOf(me));
    if (run) this.#runs.set(personKeyOf(me), this.#game.stop(run, "stopped"));
    this.#tellSoon();
  }

  takeOver() {
    this.#tellSoon();
  }

  #run(game: CampusGame) {
    this.#game = game;
    this.#isRunning = true;
    // An instant that has passed gives a delay of 0, so a game restored in its middle sends its
    // questions at once.
    const at = (instant: number, run: () => void) => this.#room.after(Math.max(0, instant - Date.now()), run);
    this.#timers = [
      at(game.from - lead, () => this.#tellQuestions((member) => this.#isPlayer(member) || hosts(member))),
      at(game.end, () => this.#tellSoon()),
      // Pauses grow with the hall, and now all are done: whoever has no list yet gets the last one.
      at(game.end + pauses.hosts, () => this.#tellPlayers()),
    ];
    this.#tellSoon();
  }

  /**
   * Gives a person's run, made when it is first needed. The key belongs to the person, so a second
   * page finds the same run.
   */
  #runOf(me: Member) {
    if (!this.#isPlayer(me)) refuse("You are not playing.", "NOT_PLAYING");
    const key = personKeyOf(me);
    const run = this.#runs.items.get(key);
    if (run) return run;
    const begun = this.#game.newRun({ peerId: me.id, name: me.name, email: me.identity.email });
    this.#runs.grow(key, begun); // thousands begin at once, and an empty run may be lost
    return begun;
  }

  #change(me: Member, change: (run: CampusRun) => CampusRun) {
    const run = this.#runOf(me);
    const changed = change(run);
    // CampusGame returns the same object where nothing changes. Then nothing is stored and no
    // standings are sent.
    if (changed === run) return;
    // Notes the page that made the last change, on which #playsElsewhere relies.
    this.#runs.set(personKeyOf(me), { ...changed, peerId: me.id });
    this.#tellSoon();
  }

  /** Whether somebody is here on another page, too, and gave their last answer there. */
  #playsElsewhere(me: Member) {
    // If the laptop gave the last answer, a phone that leaves its tab ends nothing while the
    // laptop is in the room. Once the laptop is gone, it does. Before the first answer, peerId
    // says only which page began.
    const { peerId, answers } = this.#runOf(me);
    return answers.length > 0 && peerId !== me.id && this.#room.members.has(peerId);
  }

  /**
   * Both the timed message and the answer about progress take the questions from here, so
   * forLonePlayer is applied in either case.
   */
  get #shownQuestions() {
    return this.#game.questions.map(forLonePlayer);
  }

  #tellQuestions(right: Right) {
    const { totalTime } = this.#game;
    this.#room.tellThose(right, "campusTriviaQuestions", { starttriviaquestionbank: this.#shownQuestions, totalTime });
  }

  readonly #isDone: Right = (member) => {
    const run = this.#runs.items.get(personKeyOf(member));
    // Somebody without a run is not done, so #remaining waits for players who have yet to begin.
    return run !== undefined && this.#game.isDone(run);
  };

  /** Players whom the game waits for. People who have left can come back, but nobody waits for them. */
  get #remaining() {
    return this.#room.people.filter((member) => this.#isPlayer(member) && !this.#isDone(member));
  }

  /** The standings. Only hosts are told how many right answers somebody has. */
  #leaderboard(hasScores: boolean) {
    const rows = this.#game.leaderboard(this.#runs.items.values());
    // A score of 7 becomes null and 0 stays 0, so players can tell only none from some.
    return hasScores ? rows : rows.map((row) => ({ ...row, totalScore: row.totalScore ? null : 0 }));
  }

  #tellSoon() {
    this.#tellHostsSoon();
    this.#tellPlayersSoon();
  }

  #tellHosts() {
    // A call that was due soon may come after end().
    if (!this.#isRunning) return;
    // Comes first, so that the list and the count below include the newcomers.
    this.#admitNewcomers();
    this.#room.tellThose(hosts, "getCampusTriviaLeaderboardData", {
      leaderBoardData: this.#leaderboard(true),
    });
    this.#room.tellThose(hosts, "remainsToCompleteCampusTrivia", {
      remainsToCompleteCampusTrivia: this.#remaining.map(({ name }) => name),
      playersCount: this.#runs.items.size,
    });
  }

  /**
   * Sends the standings once over each connection, until they change. It doesn't ask whether the
   * game is running, so a call still due at the end brings the last list.
   */
  #tellPlayers() {
    const leaderBoardData = this.#leaderboard(false);
    // The start time tells two games apart whose standings look the same, such as two empty lists.
    const list = JSON.stringify([this.#game.startedAt, leaderBoardData]);
    if (list !== this.#told.list) this.#told = { list, sockets: new WeakSet() };
    const { sockets } = this.#told;
    // Goes by socket instead of person: whoever reconnects or loads the page again has a new one,
    // and gets the list again.
    const isNews: Right = (member) =>
      member.socket !== null && !sockets.has(member.socket) && !hosts(member) && this.#isDone(member);
    const readers = this.#room.people.filter(isNews);
    this.#room.tellEach(
      readers.map(({ id }) => id),
      "getCampusTriviaLeaderboardData",
      { leaderBoardData },
    );
    for (const { socket } of readers) if (socket) sockets.add(socket);
  }

  /** Lists all players from the start on. Whoever was let in later begins with the first question. */
  #admitNewcomers() {
    const newcomers = this.#room.people.filter(
      (member) => this.#isPlayer(member) && !this.#runs.items.has(personKeyOf(member)),
    );
    for (const member of newcomers) this.#runOf(member);
    // Before this instant the timer in #run will reach them with everybody else. After it, they
    // would wait for questions in vain.
    if (newcomers.length && Date.now() >= this.#game.from - lead)
      this.#tellQuestions((member) => newcomers.includes(member));
  }
}
