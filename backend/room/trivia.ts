import * as v from "valibot";
import { EventKind, TriviaRole } from "../../protocol/enumerations.ts";
import type { Handlers } from "../../protocol/room/message.ts";
import type { RoomSnapshot } from "../../protocol/room/room.ts";
import { trivia, type TriviaAnswer } from "../../protocol/room/trivia.ts";
import { withoutAnswer } from "../../protocol/trivia-question.ts";
import type { Groups } from "./groups.ts";
import { KeptMap } from "./kept-map.ts";
import { hosts, type Member, triviaHost } from "./member.ts";
import type { RoomPlatform } from "./platform.ts";
import { refuse } from "./refuse.ts";
import type { Room } from "./room.ts";
import type { Reserved, Topic } from "./topic.ts";
import { TriviaGame } from "./trivia-game.ts";
import { groupAnswer, leaderboardOf, resultsOf, type Team } from "./trivia-scores.ts";

const names = v.array(v.string());
const kept = v.nullable(
  v.object({
    game: v.unknown(),
    teams: v.array(v.object({ id: v.string(), name: v.string(), players: names })),
    stopped: v.record(v.string(), names),
  }),
);

/** How often the host is told who has answered, at most. */
const hostPause = 100;

/**
 * A trivia game. Its host leads, the room keeps the questions, the time and the answers, and judges them. Right answers
 * and coming questions are told to nobody but the host before their time.
 */
export class Trivia implements Topic {
  readonly #room: Room;
  readonly #groups: Groups;
  /** By question and group. */
  readonly #answers: KeptMap<typeof groupAnswer>;
  #game: TriviaGame | null = null;
  /** The groups that play, and those that did. */
  #teams = new Map<string, Team>();
  /** Who has stopped playing, by group. */
  #stopped: Record<string, string[]> = {};
  #tellsHostSoon = false;

  constructor(room: Room, groups: Groups, platform: RoomPlatform) {
    this.#room = room;
    this.#groups = groups;
    this.#answers = new KeptMap(room, platform.store, "triviaAnswers", groupAnswer);
    room.arrived.add((member) => {
      if (!this.#game || member.isViewer) return;
      this.#giveRole(member);
      if (triviaHost(member)) groups.part(member);
    });
    room.roleChanged.add((member) => {
      if (this.#game && triviaHost(member) && room.members.has(member.id)) this.#takeOver(member);
    });
    groups.moved.add(() => this.#tellHostSoon());
  }

  readonly reserved = {
    startTrivia: triviaHost,
    startQuestion: triviaHost,
    setTriviaMode: triviaHost,
    startParticipantQuestionIndex: triviaHost,
    revealOptions: triviaHost,
    startParticipantTime: triviaHost,
    setParticipantCorrectAnswer: triviaHost,
    QuestionAnswerLeaderboardCase: triviaHost,
    participantLeaderboardStatus: triviaHost,
    getbacktoMainmenuStatusCase: triviaHost,
    getexitTriviaStatusStatusCase: triviaHost,
  } satisfies Reserved<typeof trivia.requests>;

  readonly changesNothing = [
    "QuestionAnswerProducersByPeerIdGroupIdCase",
    "getLeaderboardData",
    "getCorrectAnswerDataCase",
  ] as const;

  readonly requests = {
    startTrivia: (me, { triviaStatus }) => {
      if (triviaStatus) this.#start(me);
      else if (this.#game) this.#end(me);
    },
    startQuestion: (_me, { starttriviaquestionbank }) => {
      this.#running.setQuestions(starttriviaquestionbank);
      this.#tellQuestion();
    },
    setTriviaMode: (_me, { triviaMode }) => {
      this.#game?.setMode(triviaMode);
      this.#room.tellAll("setTriviaModeChanged", { triviaMode });
    },
    startParticipantQuestionIndex: (_me, { startParticipantQuestionIndexStatus: index }) => {
      if (!this.#game) return;
      if (this.#game.goTo(index)) this.#tellQuestion();
      this.#room.tellAll("ParticipantQuestionIndexStatusChanged", { startParticipantQuestionIndexStatus: index });
      this.#tellHostSoon();
    },
    startParticipantTime: (_me, { startParticipantTimeStatus }) => {
      if (startParticipantTimeStatus) this.#reveal();
    },
    revealOptions: (_me, { revealOptionsStatus }) => {
      if (revealOptionsStatus) this.#reveal();
    },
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
      if (!letter) return; // a page that begins a question, not a player who chooses
      if (!group || !this.#isPlaying(me)) refuse("You are not playing.", "NOT_PLAYING");
      const game = this.#running;
      const time = game.timeOfAnswer(questionId, answeredAt);
      if (!game.question?.[`option${letter}`]) refuse("This question has no such option.", "MALFORMED");
      this.#answers.set(`${String(questionId)} ${group.id}`, { letter, peerId: me.id, peerName: me.name, time });
      const answer = { peerId: me.id, peerName: me.name, groupId: group.id, answerValue: letter, questionId };
      this.#room.tellEach(group.peers, "QuestionAnswerProducersByPeerIdGroupId", answer);
      this.#tellHostSoon();
    },
    QuestionAnswerLeaderboardCase: (_me, { questionId }) => {
      this.#running.count(questionId);
      this.#tellStandings();
    },
    participantLeaderboardStatus: (_me, { participantLeaderboardStatus }) => {
      if (participantLeaderboardStatus) {
        this.#running.finish();
        this.#tellStandings();
      }
      this.#room.tellAll("participantLeaderboardStatusChanged", { participantLeaderboardStatus });
    },
    getbacktoMainmenuStatusCase: (_me, status) => this.#room.tellAll("getbacktoMainmenuStatusChanged", status),
    getexitTriviaStatusStatusCase: (_me, status) => this.#room.tellAll("getexittriviaStatusChanged", status),
    getLeaderboardData: (me) => {
      this.#expectMaySeeStandings(me);
      const { leaderboardDataStatus, leftPlayersDataStatus } = this.#standings;
      return { LeaderboardDataStatus: leaderboardDataStatus, leftPlayersDataStatus };
    },
    getCorrectAnswerDataCase: (me) => {
      this.#expectMaySeeStandings(me);
      const ownGroup = this.#groups.list.of(me.id)?.id;
      const shown = [...this.#teams.keys()].filter((id) => triviaHost(me) || id === ownGroup);
      return Object.fromEntries(shown.map((id) => [id, resultsOf(id, this.#counted)]));
    },
    getParticipantTriviaStatus: (me) => {
      const group = this.#groups.list.of(me.id);
      if (triviaHost(me)) refuse("Stop the game for everyone, or pass your role on.", "NOT_ALLOWED");
      if (group && this.#isPlaying(me)) (this.#stopped[group.id] ??= []).push(me.name);
      me.record.triviaRole = TriviaRole.TriviaNotPlaying;
      this.#room.tell(me, "getParticipantTriviaStatus", { participantTriviaStatus: false });
      this.#tellHostSoon();
    },
  } satisfies Handlers<typeof trivia.requests, Member>;

  snapshot(me?: Member): RoomSnapshot {
    if (!me) return {};
    const game = this.#game;
    if (!game) return { isTriviaRunning: false, triviaData: null, triviaHostData: null };
    const { mode, index, startedAt, answersFrom, isTold, isOver, questions } = game.state;
    return {
      isTriviaRunning: true,
      triviaData: {
        triviaMode: mode,
        startParticipantQuestionIndexStatus: index,
        participantLeaderboardStatus: isOver,
        AllQuestionObj: this.#shownQuestions,
        participantCorrectAnswer: (isTold && game.question?.correctOption) || "",
        startedAt,
        answersFrom,
        groupAnswer: this.#answerOfGroup(me, index),
      },
      triviaHostData: triviaHost(me) ? { starttriviaquestionbank: questions } : null,
    };
  }

  keep(): v.InferInput<typeof kept> {
    return this.#game && { game: this.#game.state, teams: [...this.#teams.values()], stopped: this.#stopped };
  }

  restore(_snapshot: RoomSnapshot, before: unknown) {
    const state = v.parse(v.nullish(kept), before);
    if (!state) return;
    this.#answers.restore();
    this.#teams = new Map(state.teams.map((team) => [team.id, team]));
    this.#stopped = state.stopped;
    this.#run(new TriviaGame(state.game));
  }

  get #running() {
    return this.#game ?? refuse("No trivia game is running.", "NOT_RUNNING");
  }

  #start(me: Member) {
    if (this.#room.mode !== EventKind.Trivia) refuse("This event is no trivia.", "NOT_AVAILABLE");
    if (this.#game) refuse("A game is running already.", "NOT_NOW");
    const isInside = (member: Member) => member !== me && this.#groups.list.of(member.id) !== undefined;
    if (!this.#room.people.some(isInside)) refuse("Please wait until someone joins the meeting.", "NO_PLAYERS");
    this.#answers.clear();
    this.#teams.clear();
    this.#stopped = {};
    for (const member of this.#room.people) {
      delete member.record.triviaRole;
      this.#giveRole(member);
    }
    this.#run(new TriviaGame());
    this.#tellStatus(me, true);
  }

  #run(game: TriviaGame) {
    this.#game = game;
    this.#room.game = {
      holds: (member) => this.#isPlaying(member) && !hosts(member),
      silences: (member) => this.#isPlaying(member) && !hosts(member) && !game.state.isOver,
    };
    this.#tellHostSoon();
  }

  #end(me: Member) {
    this.#tellStatus(me, false);
    this.#game = this.#room.game = null;
    this.#answers.clear();
  }

  #tellStatus({ name }: Member, triviaStatus: boolean) {
    const startedAt = this.#game?.state.startedAt ?? 0;
    for (const triviaRole of Object.values(TriviaRole)) {
      const status = { triviaStatus, name, triviaRole, isShowTriviaDialog: true, startedAt };
      this.#room.tellThose(({ record }) => record.triviaRole === triviaRole, "startTrivia", status);
    }
  }

  /** Who comes late plays along; who has stopped doesn't begin again by a reload. */
  #giveRole({ record }: Member) {
    if (record.isTriviaHost) record.triviaRole = TriviaRole.TriviaHost;
    else if (record.triviaRole !== TriviaRole.TriviaNotPlaying) record.triviaRole = TriviaRole.TriviaPlaying;
  }

  /** The host of the game has left, and someone else leads it on. */
  #takeOver(member: Member) {
    this.#giveRole(member);
    this.#groups.part(member);
    this.#room.tell(member, "triviaHostData", { starttriviaquestionbank: this.#running.state.questions });
    this.#tellHostSoon();
  }

  #isPlaying({ id, record }: Member) {
    const isPlayer = record.triviaRole === TriviaRole.TriviaPlaying && !record.isTriviaHost;
    return this.#game !== null && isPlayer && this.#groups.list.of(id) !== undefined;
  }

  /** As long as the game's list, so that pages can count: but only the current question is told. */
  get #shownQuestions() {
    const { questions, index, answersFrom } = this.#running.state;
    return questions.map((question, at) => (at === index ? withoutAnswer(question, answersFrom !== null) : null));
  }

  #tellQuestion() {
    this.#room.tellAll("questionStatusChanged", { starttriviaquestionbank: this.#shownQuestions });
  }

  #reveal() {
    const game = this.#running;
    if (!game.reveal()) return;
    this.#tellQuestion();
    this.#room.tellAll("revealOptionsChanged", { revealOptionsStatus: true });
    const startedAt = game.state.answersFrom;
    this.#room.tellAll("startParticipantTimeChanged", { startParticipantTimeStatus: true, startedAt });
    this.#tellHostSoon();
  }

  #tellAnswer(groupBorderDisplayStatus: boolean) {
    const game = this.#running;
    const participantCorrectAnswer = game.tellAnswer();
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

  readonly #answerOf = (question: number, groupId: string) => this.#answers.items.get(`${String(question)} ${groupId}`);

  #answerOfGroup(me: Member, questionId: number): TriviaAnswer | null {
    const groupId = this.#groups.list.of(me.id)?.id ?? "";
    const answer = this.#answerOf(questionId, groupId);
    if (!answer || triviaHost(me)) return null;
    const { letter: answerValue, peerId, peerName } = answer;
    return { peerId, peerName, groupId, answerValue, questionId };
  }

  get #counted() {
    return { questions: this.#running.countedQuestions, answerOf: this.#answerOf };
  }

  /** As the groups stand now; those that are gone keep their place in the standings if they answered. */
  get #playingTeams() {
    const playing = this.#groups.list.ground.flatMap(({ id, name, peers }) => {
      const players = peers.flatMap((peerId) => {
        const member = this.#room.members.get(peerId);
        return member && this.#isPlaying(member) ? member.name : [];
      });
      return players.length ? { id, name, players } : [];
    });
    for (const team of playing) this.#teams.set(team.id, team);
    return playing;
  }

  get #standings() {
    const playing = new Set(this.#playingTeams.map(({ id }) => id));
    const counted = this.#counted;
    const hasAnswered = (id: string) => counted.questions.some((_, index) => this.#answerOf(index, id));
    const teams = [...this.#teams.values()].filter(({ id }) => playing.has(id) || hasAnswered(id));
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
    if (!this.#maySeeStandings(me)) refuse("The host keeps the results of this game.", "NOT_ALLOWED");
  }

  #tellStandings() {
    this.#room.tellThose(this.#maySeeStandings, "getLeaderboardData", this.#standings);
  }

  #tellHostSoon() {
    if (!this.#game || this.#tellsHostSoon) return;
    this.#tellsHostSoon = true;
    this.#room.after(hostPause, () => this.#tellHost());
  }

  #tellHost() {
    this.#tellsHostSoon = false;
    if (!this.#game) return;
    const { index } = this.#game.state;
    const teams = this.#playingTeams;
    const answered = teams.filter(({ id }) => this.#answerOf(index, id));
    this.#room.tellThose(triviaHost, "HostTriviaPlayerInformation", {
      totalTriviaPlayersCountObject: Object.fromEntries(teams.map(({ id, players }) => [id, players.length])),
      triviaPlayersAnswerCountObject: Object.fromEntries(answered.map(({ id }) => [id, 1])),
    });
  }
}
