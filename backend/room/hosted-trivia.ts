/*
 * Runs a trivia game that a host leads for the groups of a room. Requests change the TriviaGame in
 * #game, and the outcome is told to the room, with fuller views for the host. An answer goes into
 * #answers under its question number and group id; standings and results are later worked out from
 * there, together with #teams and #played. begin() has to come first, since #running refuses
 * whatever needs a game. keep() and restore() carry the state over a restart, while the answers
 * have a store of their own.
 */
import * as v from "valibot";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import type { trivia, TriviaAnswer } from "../../protocol/room/trivia.ts";
import { withoutAnswer } from "../../protocol/trivia-question.ts";
import type { Groups } from "./groups.ts";
import { KeptMap } from "./kept-map.ts";
import { inside, type Member, type Right, triviaHost } from "./member.ts";
import { refuse } from "./refuse.ts";
import type { RandomSet } from "./random-set.ts";
import type { RoomPlatform } from "./room-platform.ts";
import type { Room } from "./room.ts";
import type { Rights, Topic } from "./topic.ts";
import { TriviaGame } from "./trivia-game.ts";
import { playersIn, type TriviaKind } from "./trivia-kind.ts";
import { groupAnswer, leaderboardOf, resultsOf, type Team } from "./trivia-scores.ts";

const names = v.array(v.string());
/**
 * What keep() returns and restore() reads back, so both must change together. `answered` falls
 * back to an empty list, so that kept state without it still passes. `game` is not checked here.
 */
const kept = v.nullable(
  v.object({
    game: v.unknown(),
    teams: v.array(v.object({ id: v.string(), name: v.string(), players: names })),
    stopped: v.record(v.string(), names),
    answered: v.optional(names, []),
  }),
);

/** Shortest pause between two lists of who has answered, for the trivia host, in milliseconds. */
const hostPause = 100;

/** Requests that begin and end every game: `Trivia` answers them. */
export type Framing =
  "startTrivia" | "getbacktoMainmenuStatusCase" | "getexitTriviaStatusStatusCase" | "getParticipantTriviaStatus";
type HostedRequests = Omit<typeof trivia.requests, Framing>;

/**
 * A game for groups. Its host leads; the room keeps the questions, the time and the answers, and judges. Only the host
 * is told right answers and coming questions before their time.
 */
export class HostedTrivia implements Topic, TriviaKind {
  readonly #room: Room;
  readonly #groups: Groups;
  readonly #isPlayer: Right;
  readonly #randomSet: RandomSet;
  /** Answers by question and group. */
  readonly #answers: KeptMap<typeof groupAnswer>;
  /**
   * Null while no game is on: begin() sets it and end() clears it.
   */
  #game: TriviaGame | null = null;
  /** The groups that play, and those that have played. */
  #teams = new Map<string, Team>();
  /** Names of those who were in a group when it answered. */
  #played = new Map<string, string[]>();
  /** People who have stopped playing, by group. */
  #stopped: Record<string, string[]> = {};
  readonly #tellTriviaHostSoon: () => void;
  #showsVideo = false;
  /** Questions of the last game, whose results its players may look at until the next one. */
  #answered: string[] = [];

  constructor(room: Room, groups: Groups, randomSet: RandomSet, platform: RoomPlatform) {
    this.#room = room;
    this.#groups = groups;
    this.#isPlayer = playersIn(groups);
    this.#randomSet = randomSet;
    this.#answers = new KeptMap(room, platform.roomStore, "triviaAnswers", groupAnswer);
    this.#tellTriviaHostSoon = room.soon(hostPause, () => this.#tellTriviaHost());
    // A move changes who counts for which group, so the host's numbers have to follow.
    groups.moved.add(this.#tellTriviaHostSoon);
    groups.list.remembered = () => (this.#game ? [...this.#teams.values()].map(({ name }) => name) : []);
    // A video the host was showing can't go on without their connection, so everybody is told that
    // it is off.
    room.connectionLost.add((member) => {
      if (triviaHost(member)) this.#showVideo(false);
    });
    room.returned.add((member) => {
      if (triviaHost(member)) this.#tellTriviaHostSoon(); // of who has answered meanwhile
    });
  }

  /**
   * `inside` is only the first hurdle: the handlers go on to check that a person is playing, or
   * may see the standings.
   */
  readonly rights = {
    startQuestion: triviaHost,
    setTriviaMode: triviaHost,
    startParticipantQuestionIndex: triviaHost,
    sendStreamParticipant: triviaHost,
    revealOptions: triviaHost,
    startParticipantTime: triviaHost,
    setParticipantCorrectAnswer: triviaHost,
    QuestionAnswerProducersByPeerIdGroupIdCase: inside,
    QuestionAnswerLeaderboardCase: triviaHost,
    participantLeaderboardStatus: triviaHost,
    getLeaderboardData: inside,
    getCorrectAnswerDataCase: inside,
  } satisfies Rights<HostedRequests>;

  /**
   * An answer stands here although it is stored: it goes into #answers, which is not part of what
   * keep() returns.
   */
  readonly changesNothing = [
    "QuestionAnswerProducersByPeerIdGroupIdCase",
    "getLeaderboardData",
    "getCorrectAnswerDataCase",
  ] as const;

  readonly requests = {
    startQuestion: (_me, { starttriviaquestionbank }) => {
      this.#running.setQuestions(starttriviaquestionbank);
      this.#tellQuestion();
    },
    // The mode also decides who sees standings: with "Public" everybody does, otherwise only the
    // host.
    setTriviaMode: (_me, { triviaMode }) => {
      this.#game?.setMode(triviaMode);
      this.#room.tellAll("setTriviaModeChanged", { triviaMode });
    },
    startParticipantQuestionIndex: (_me, { startParticipantQuestionIndexStatus: index }) => {
      if (!this.#game) return;
      // The question goes out only if the game really moved, and before the index, so that pages
      // have its text when they turn to it. The index itself is told in either case.
      if (this.#game.goTo(index)) {
        this.#showVideo(false);
        this.#tellQuestion();
      }
      this.#room.tellAll("ParticipantQuestionIndexStatusChanged", { startParticipantQuestionIndexStatus: index });
      this.#tellTriviaHostSoon();
    },
    sendStreamParticipant: (_me, { streamParticipantStatus }) => this.#showVideo(streamParticipantStatus),
    // This and revealOptions both lead to #reveal(), and a false status does nothing in either.
    startParticipantTime: (_me, { startParticipantTimeStatus }) => {
      if (startParticipantTimeStatus) this.#reveal();
    },
    revealOptions: (_me, { revealOptionsStatus }) => {
      if (revealOptionsStatus) this.#reveal();
    },
    // The host's value only serves as a yes or no. The answer that is told comes from the game
    // itself, and an empty value merely clears what pages show, without changing the game.
    setParticipantCorrectAnswer: (_me, { participantCorrectAnswer, groupBorderDisplayStatus }) => {
      if (participantCorrectAnswer) this.#tellAnswer(groupBorderDisplayStatus);
      else
        this.#room.tellAll("setParticipantCorrectAnswer", {
          participantCorrectAnswer: "",
          groupBorderDisplayStatus: false,
          triviaQuestionAnswer: {},
        });
    },
    QuestionAnswerProducersByPeerIdGroupIdCase: (me, { answerValue: letter, questionId, answeredAt }) => {
      const group = this.#groups.list.of(me.id);
      // Has to come before the checks below, or people who don't play would get a refusal for an
      // empty message.
      if (!letter) return; // pages send this at the start of a question, too
      if (!group || !this.#isPlaying(me)) refuse("You are not playing.", "NOT_PLAYING");
      const game = this.#running;
      const time = game.timeOfAnswer(questionId, answeredAt);
      if (!game.question?.[`option${letter}`]) refuse("This question has no such option.", "MALFORMED");
      // `questionId` is the question's number here, not its text id. Question 2 and group "g1"
      // give the key "2 g1", so a group has one answer to a question, whoever of its people sends
      // it.
      this.#answers.set(`${String(questionId)} ${group.id}`, { letter, peerId: me.id, peerName: me.name, time });
      // Done at the moment of the answer, so that somebody who leaves afterwards is still named
      // with the team.
      this.#played.set(group.id, this.#whoPlayed({ id: group.id, players: this.#playersOf(group.peers) }));
      const answer = { peerId: me.id, peerName: me.name, groupId: group.id, answerValue: letter, questionId };
      // Goes to everybody in the group who is in the room, players or not; ids without a member
      // are dropped.
      const players = group.peers.flatMap((id) => this.#room.members.get(id) ?? []); // perhaps a whole hall
      this.#room.tellTogether(players, "QuestionAnswerProducersByPeerIdGroupId", answer);
      this.#tellTriviaHostSoon();
    },
    QuestionAnswerLeaderboardCase: (_me, { questionId }) => {
      // Counts the question first, since the standings rest on counted questions alone.
      this.#running.count(questionId);
      this.#tellStandings();
    },
    participantLeaderboardStatus: (_me, { participantLeaderboardStatus }) => {
      if (participantLeaderboardStatus) {
        // The game must be finished before the standings are worked out. A false status only
        // reaches the pages and doesn't reopen the game.
        this.#running.finish();
        this.#tellStandings();
      }
      this.#room.tellAll("participantLeaderboardStatusChanged", { participantLeaderboardStatus });
    },
    getLeaderboardData: (me) => {
      this.#expectMaySeeStandings(me);
      const { leaderboardDataStatus, leftPlayersDataStatus } = this.#standings;
      // The reply spells LeaderboardDataStatus with a capital, unlike the message of
      // #tellStandings(); pages depend on both spellings.
      return { LeaderboardDataStatus: leaderboardDataStatus, leftPlayersDataStatus };
    },
    getCorrectAnswerDataCase: (me) => {
      this.#expectMaySeeStandings(me);
      const ownGroup = this.#groups.list.of(me.id)?.id;
      // The host gets the results of all teams, others only their own group's. Somebody without a
      // group gets an empty object.
      const shown = [...this.#teams.keys()].filter((id) => triviaHost(me) || id === ownGroup);
      return Object.fromEntries(shown.map((id) => [id, resultsOf(id, this.#counted)]));
    },
  } satisfies Handlers<HostedRequests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    // Without a member there is nothing to show, as the view depends on who looks.
    if (!me) return {};
    const game = this.#game;
    if (!game) return { triviaData: null, triviaHostData: null };
    const { mode, index, startedAt, answersFrom, isOver, questions } = game.state;
    return {
      triviaData: {
        triviaMode: mode,
        startParticipantQuestionIndexStatus: index,
        participantLeaderboardStatus: isOver,
        streamParticipantStatus: this.#showsVideo,
        AllQuestionObj: this.#shownQuestions,
        participantCorrectAnswer: this.#toldAnswer,
        startedAt,
        answersFrom,
        groupAnswer: this.#answerOfGroup(me, index),
      },
      triviaHostData: triviaHost(me) ? { starttriviaquestionbank: questions } : null,
    };
  }

  keep(): v.InferInput<typeof kept> {
    const game = this.#game?.state ?? null;
    return { game, teams: [...this.#teams.values()], stopped: this.#stopped, answered: this.#answered };
  }

  /**
   * `answered` is taken over even when no game was on, because players may still look at the last
   * one's results.
   */
  restore(_snapshot: RoomSnapshot, before: unknown) {
    const state = v.parse(v.nullish(kept), before);
    if (!state) return;
    this.#answered = state.answered;
    if (!state.game) return;
    this.#answers.restore();
    this.#teams = new Map(state.teams.map((team) => [team.id, team]));
    // Must follow the restoring of #answers. If nobody has answered yet, the kept names are only
    // those who were present, and they mustn't count as having played.
    if (this.#answers.items.size) this.#played = new Map(state.teams.map(({ id, players }) => [id, players]));
    this.#stopped = state.stopped;
    this.#game = new TriviaGame(state.game);
    this.#tellTriviaHostSoon();
  }

  get startedAt() {
    return this.#game?.state.startedAt ?? 0;
  }

  get isOver() {
    return this.#game?.state.isOver ?? true;
  }

  /**
   * Drops everything of the last game, also #answered, so its results can't be looked at from here
   * on.
   */
  begin() {
    this.#answers.clear();
    this.#teams.clear();
    this.#played.clear();
    this.#stopped = {};
    this.#answered = [];
    this.#game = new TriviaGame();
    this.#tellTriviaHostSoon();
  }

  end() {
    // The order matters: #showVideo() does nothing without a game, and #countedIds reads the
    // counted questions from #game, so both come before it is set to null. A second end() leaves
    // #answered as it is.
    this.#showVideo(false);
    const questions = this.#game?.state.questions ?? [];
    this.#answered = this.#countedIds;
    this.#game = null;
    this.#answers.clear();
    if (questions.some(({ triviaType }) => triviaType === "random")) this.#randomSet.forget();
  }

  /**
   * A question may be seen while it is asked, its options only once they are revealed, and both as
   * soon as it is counted, even after the game has ended.
   */
  shows(questionId: string, isOption: boolean) {
    const isAsked = this.#game?.question?.questionId === questionId;
    return (isAsked && (!isOption || this.#game?.state.answersFrom !== null)) || this.#countedIds.includes(questionId);
  }

  /**
   * Has to run while the person is still in their group, or their name is not noted.
   */
  stopPlaying(me: Member) {
    const group = this.#groups.list.of(me.id);
    if (group && this.#isPlaying(me)) (this.#stopped[group.id] ??= []).push(me.name);
    this.#tellTriviaHostSoon();
  }

  /**
   * A new host needs the full list with its answers, which players never get from #shownQuestions.
   */
  takeOver(member: Member) {
    this.#room.tell(member, "triviaHostData", { starttriviaquestionbank: this.#running.state.questions });
    this.#tellTriviaHostSoon();
  }

  get #running() {
    return this.#game ?? refuse("No trivia game is running.", "NOT_RUNNING");
  }

  #showVideo(streamParticipantStatus: boolean) {
    // Repeating the present state tells nobody anything.
    if (this.#showsVideo === streamParticipantStatus || !this.#game) return;
    this.#showsVideo = streamParticipantStatus;
    this.#room.tellAll("sendStreamParticipant", { streamParticipantStatus });
  }

  #isPlaying(member: Member) {
    return this.#game !== null && this.#isPlayer(member);
  }

  /** The list that players are told: as long as the game's, so that pages can count, but only with this question. */
  get #shownQuestions() {
    const { questions, index, answersFrom } = this.#running.state;
    // With three questions and index 1 this gives [null, question, null].
    return questions.map((question, at) => (at === index ? withoutAnswer(question, answersFrom !== null) : null));
  }

  #tellQuestion() {
    this.#room.tellAll("questionStatusChanged", { starttriviaquestionbank: this.#shownQuestions });
  }

  /** The right answer; empty until everybody may know it. */
  get #toldAnswer() {
    const { question, state } = this.#running;
    return (state.isTold && question?.correctOption) || "";
  }

  #reveal() {
    const game = this.#running;
    // Nothing is sent if the game declines to reveal, so a second request doesn't start the time
    // again on the pages.
    if (!game.reveal()) return;
    // Sent again because #shownQuestions depends on answersFrom, which is set by now.
    this.#tellQuestion();
    this.#room.tellAll("revealOptionsChanged", { revealOptionsStatus: true });
    // Despite its name in the message, this is the moment from which answers count, not the start
    // of the game.
    const startedAt = game.state.answersFrom;
    this.#room.tellAll("startParticipantTimeChanged", { startParticipantTimeStatus: true, startedAt });
    this.#tellTriviaHostSoon();
  }

  #tellAnswer(groupBorderDisplayStatus: boolean) {
    const game = this.#running;
    const participantCorrectAnswer = game.tellAnswer();
    // Groups that haven't answered are left out: if "g1" chose "B" and "g2" nothing, pages get {
    // g1: "B" }.
    const answers = this.#playingTeams.flatMap(({ id }) => {
      const letter = this.#answerOf(game.state.index, id)?.letter;
      return letter ? [[id, letter] as const] : [];
    });
    this.#room.tellAll("setParticipantCorrectAnswer", {
      participantCorrectAnswer,
      groupBorderDisplayStatus,
      triviaQuestionAnswer: Object.fromEntries(answers),
    });
    this.#tellStandings();
  }

  /**
   * An arrow function, so that #counted can hand it on without losing `this`.
   */
  readonly #answerOf = (question: number, groupId: string) => this.#answers.items.get(`${String(question)} ${groupId}`);

  #answerOfGroup(me: Member, questionId: number): TriviaAnswer | null {
    // The host gets null even when their group has answered.
    const groupId = this.#groups.list.of(me.id)?.id ?? "";
    const answer = this.#answerOf(questionId, groupId);
    if (!answer || triviaHost(me)) return null;
    const { letter: answerValue, peerId, peerName } = answer;
    return { peerId, peerName, groupId, answerValue, questionId };
  }

  get #countedIds() {
    // Falls back to the last game's questions when none is running.
    return this.#game?.countedQuestions.map(({ questionId }) => questionId) ?? this.#answered;
  }

  get #counted() {
    return { questions: this.#running.countedQuestions, answerOf: this.#answerOf };
  }

  /** The groups as they are now, and those that are gone but have answered. */
  get #playingTeams() {
    const playing = this.#groups.list.ground.flatMap(({ id, name, peers }) => {
      const players = this.#playersOf(peers);
      return players.length ? { id, name, players } : [];
    });
    // Reading this getter also brings #teams up to date. Groups without players are missing from
    // the returned list, but an earlier entry in #teams stays.
    for (const team of playing) this.#teams.set(team.id, { ...team, players: this.#whoPlayed(team) });
    return playing;
  }

  #playersOf(peers: string[]) {
    return peers.flatMap((peerId) => {
      const member = this.#room.members.get(peerId);
      return member && this.#isPlaying(member) ? member.name : [];
    });
  }

  /** Names of those who played: also people who left after their group answered, but nobody who only looked in. */
  #whoPlayed({ id, players }: Pick<Team, "id" | "players">) {
    const present = new Set(players);
    // If "Ana" and "Bo" played earlier and "Bo" and "Cy" are here now, this gives Bo, Cy, Ana,
    // with nobody named twice.
    return [...players, ...(this.#played.get(id) ?? []).filter((name) => !present.has(name))];
  }

  get #standings() {
    // Read first, as it refreshes #teams, which is filtered below.
    const playing = new Set(this.#playingTeams.map(({ id }) => id));
    const counted = this.#counted;
    // The position in the counted questions serves as the question number in the key, so that list
    // must begin at the game's first question and have no gaps.
    const hasAnswered = (id: string) => counted.questions.some((_, index) => this.#answerOf(index, id));
    const teams = [...this.#teams.values()].filter(({ id }) => playing.has(id) || hasAnswered(id));
    // The leaderboard stays empty until a question is counted, while people who stopped are listed
    // at once.
    return {
      leaderboardDataStatus: counted.questions.length ? leaderboardOf(teams, counted) : [],
      leftPlayersDataStatus: Object.entries(this.#stopped).map(([key, stopplayingplayersnames]) => ({
        key,
        value: { stopplayingplayersnames },
      })),
    };
  }

  readonly #maySeeStandings = (member: Member) => triviaHost(member) || this.#game?.state.mode === "Public";

  #expectMaySeeStandings(me: Member) {
    if (!this.#maySeeStandings(me)) refuse("Only the host sees the results of this game.", "NOT_ALLOWED");
  }

  #tellStandings() {
    this.#room.tellThose(this.#maySeeStandings, "getLeaderboardData", this.#standings);
  }

  #tellTriviaHost() {
    // This runs after a pause, and the game may have ended in the meantime.
    if (!this.#game) return;
    const { index } = this.#game.state;
    const teams = this.#playingTeams;
    // A group gives one answer, so it counts as 1 whatever its size: three players in "g1" who
    // have answered and two in "g2" who haven't give { g1: 3, g2: 2 } and { g1: 1 }.
    const answered = teams.filter(({ id }) => this.#answerOf(index, id));
    this.#room.tellThose(triviaHost, "HostTriviaPlayerInformation", {
      totalTriviaPlayersCountObject: Object.fromEntries(teams.map(({ id, players }) => [id, players.length])),
      triviaPlayersAnswerCountObject: Object.fromEntries(answered.map(({ id }) => [id, 1])),
    });
  }
}
