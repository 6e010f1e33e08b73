/*
 * Turns the room's trivia events into the state of TriviaService, and the wishes of host and
 * players into socket requests. Events change that state step by step, while a snapshot sets it in
 * one go and reuses the handler for a new question. Games are told apart by their start time:
 * follow clears the old one when it differs, so it has to run before new values are written. The
 * request methods write no state, except for the two loaders at the end, which store their
 * replies.
 */
import { inject, Service } from "@angular/core";
import { fromEvent, takeUntil } from "rxjs";
import { EventKind, TriviaRole } from "../../protocol/enumerations.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../protocol/room/room.ts";
import type { TriviaAnswer } from "../../protocol/room/trivia.ts";
import type { TriviaMode } from "../../protocol/trivia-phase.ts";
import type { AnswerLetter, TriviaQuestion } from "../../protocol/trivia-question.ts";
import { ChatService } from "../chat/chat-service.ts";
import { openConfirm } from "../core/dialogs/asks.ts";
import type { ConfirmData } from "../core/dialogs/confirm.ts";
import { pauseInTyping } from "../core/dialogs/pause-in-typing.ts";
import { addLoss, askBeforeReload } from "../core/losses.ts";
import { escapeMarkup } from "../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { AudioModes } from "../room/client/audio-modes.ts";
import { GroupList } from "../room/client/group-list.ts";
import { RoomClock } from "../room/client/room-clock.ts";
import { RoomSocket } from "../room/client/room-socket.ts";
import { RoomSession } from "../room/client/session.ts";
import { Stay } from "../room/client/stay.ts";
import type { Topic } from "../room/client/topic.ts";
import { TriviaClock } from "./trivia-clock.ts";
import type { QuestionDraft, TriviaPanel } from "./panel/panel-state.ts";
import { TriviaService } from "./trivia-service.ts";

/**
 * In milliseconds: a group's border flashes for ten seconds after the answer is shown.
 */
const flashTime = 10_000;
const stopNotice: ConfirmData = {
  headerMessage: "Alert",
  descriptionMessage:
    "Sorry, Host has stopped the trivia and this game cannot be continued further now. However if host starts the Trivia again, you will be able to play it.",
  okayOptionMessage: "Okay, Thank you",
};

/**
 * What a host has prepared and gets back after a reload. Plain values only, as files can't be
 * kept.
 */
interface KeptPreparation {
  triviaPanel: TriviaPanel;
  triviaDrafts: QuestionDraft[];
  preparedTimes: number[];
}

/** The trivia game as the room tells it, and the requests of host and players, which reject when they are refused. */
@Service()
export class TriviaTopic implements Topic<KeptPreparation> {
  readonly #session = inject(RoomSession);
  readonly #groups = inject(GroupList);
  readonly #audio = inject(AudioModes);
  readonly #socket = inject(RoomSocket);
  readonly #trivia = inject(TriviaService);
  readonly #clock = inject(TriviaClock);
  readonly #roomClock = inject(RoomClock);
  readonly #chat = inject(ChatService);
  readonly #toast = inject(ToastService);
  readonly #stay = inject(Stay);
  /**
   * The pending end of the flashing. It is kept so that a new question, another reveal or the end
   * of the game can cancel it.
   */
  #flashTimer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    const lost = "Trivia results that you haven't downloaded will be lost.";
    // The text is a function, so it goes by the game's status at the time of asking. Null means
    // that nothing would be lost.
    addLoss({ text: () => (this.#trivia.TS_isTriviaStatus ? lost : null), asks: ["end"] });
    const later = "Trivia results are lost once everybody has left.";
    const isMine = () => this.#trivia.TS_isTriviaStatus && this.#session.ME_me?.isTriviaHost;
    addLoss({ text: () => (isMine() ? later : null), asks: ["leave"] });
    // Drafts survive a reload without their files, so a single draft is reason enough to ask.
    askBeforeReload(() => this.#session.status !== "closed" && this.#trivia.questionDrafts.length > 0);
    // Works both ways: a change to another mode also closes the panel.
    this.#session.modeChanged.subscribe((mode) => (this.#trivia.TS_triviaHostPanel = mode === EventKind.Trivia));
    this.#audio.delaysListenAll = () => this.#trivia.TS_everyoneheareveryoneTimeFlagStatus !== "";
    this.#audio.listenAllChanged.subscribe((on) => {
      // The countdown starts when everybody is to hear everybody during trivia. Switching that
      // off, or doing it in another mode, starts nothing.
      if (on && this.#session.Event_mode === EventKind.Trivia) this.#trivia.starttimerListenAll();
    });
  }

  readonly notifications = {
    setTriviaHostStatus: ({ status }) => {
      // A false status leaves the panel as it is; a change of mode is what closes it.
      if (status) this.#trivia.TS_triviaHostPanel = true;
    },
    // One event both begins and ends a game, depending on triviaStatus.
    startTrivia: ({ triviaStatus, name, triviaRole, isShowTriviaDialog, startedAt }) => {
      const { ME_me: me } = this.#session;
      if (me) me.triviaRole = triviaRole;
      if (triviaStatus) this.#begin(startedAt);
      else this.#end();
      // Has to follow the branch above, because it also wipes what that has just set: whoever
      // isn't shown the game keeps nothing of it.
      if (!isShowTriviaDialog) this.#trivia.TS_clearTriviaDetails();
      this.#groups.updateGroupsDetails();
      const told = triviaStatus ? "has started the trivia." : "has stopped the trivia.";
      // The toast reads its text as markup, so a "<" in a name has to be escaped to appear as
      // typed.
      if (isShowTriviaDialog) this.#toast.toast(`${escapeMarkup(name)} ${told}`, ToastKind.Success);
    },
    questionStatusChanged: ({ starttriviaquestionbank }) => {
      this.#trivia.TS_startQuestionText = starttriviaquestionbank;
    },
    triviaHostData: ({ starttriviaquestionbank }) => {
      this.#trivia.starttriviaquestionbank = starttriviaquestionbank;
      if (this.#session.ME_me) this.#session.ME_me.triviaRole = TriviaRole.TriviaHost;
    },
    setTriviaModeChanged: ({ triviaMode }) => {
      this.#trivia.TS_triviaMode = triviaMode;
    },
    ParticipantQuestionIndexStatusChanged: ({ startParticipantQuestionIndexStatus }) => {
      // Repeats are normal, since each snapshot of a game that was already running comes through
      // here. Without this return, one would wipe the group's answer and close the panel that the
      // player has opened.
      if (this.#trivia.TS_startParticipantQuestionIndexStatus === startParticipantQuestionIndexStatus) return;
      // The border belongs to the previous question's answer, so it must not go on flashing over
      // the new one.
      this.#stopFlashing();
      Object.assign(this.#trivia, {
        TS_startParticipantQuestionIndexStatus: startParticipantQuestionIndexStatus,
        answersFrom: null,
        TS_QuestionAnswerStatus: this.#noAnswer,
        TS_participantCorrectAnswer: "",
        TS_triviaPlayersAnswerCountObject: [],
        TS_showpanel: "starttriviapanel",
        TS_triviapanelstate: true,
      } satisfies Partial<TriviaService>);
    },
    startParticipantTimeChanged: ({ startedAt }) => {
      this.#trivia.answersFrom = startedAt;
      // Null takes the start back: it is stored, but there is no time to count from.
      if (startedAt === null) return;
      this.#clock.countFrom(startedAt);
      this.#trivia.dialogRefFullScreenMedia?.close(); // it would cover the options
    },
    sendStreamParticipant: ({ streamParticipantStatus }) => {
      this.#trivia.TS_streamParticipantStatus = streamParticipantStatus;
    },
    setParticipantCorrectAnswer: ({ participantCorrectAnswer, groupBorderDisplayStatus, triviaQuestionAnswer }) => {
      this.#trivia.TS_participantCorrectAnswer = participantCorrectAnswer;
      this.#trivia.TS_triviaQuestionAnswer = triviaQuestionAnswer;
      // Before a new timer is set, the old one must go. Otherwise a second reveal after 8 s would
      // stop flashing 2 s later, when the first timer runs out.
      this.#stopFlashing();
      if (!groupBorderDisplayStatus) return;
      this.#trivia.TS_groupBorderDisplayStatus = true;
      this.#flashTimer = setTimeout(() => this.#stopFlashing(), flashTime);
    },
    QuestionAnswerProducersByPeerIdGroupId: (answer) => {
      // Drops answers that arrive late: once question 3 is shown, one for question 2 changes
      // nothing.
      if (answer.questionId === this.#trivia.TS_startParticipantQuestionIndexStatus)
        this.#trivia.TS_QuestionAnswerStatus = answer;
    },
    // Only the keys of both objects are kept, so the length of each list is the count.
    HostTriviaPlayerInformation: ({ totalTriviaPlayersCountObject, triviaPlayersAnswerCountObject }) => {
      this.#trivia.TS_totalTriviaPlayersCountObject = Object.keys(totalTriviaPlayersCountObject);
      this.#trivia.TS_triviaPlayersAnswerCountObject = Object.keys(triviaPlayersAnswerCountObject);
    },
    participantLeaderboardStatusChanged: ({ participantLeaderboardStatus }) => {
      this.#trivia.TS_viewLeaderboardValue = participantLeaderboardStatus;
      if (!participantLeaderboardStatus) return;
      this.#trivia.TS_showpanel = "leaderboard";
      // Not awaited: the leaderboard opens at once, and the right answers follow when they have
      // arrived.
      void this.getCorrectAnswerData();
    },
    getLeaderboardData: ({ leaderboardDataStatus, leftPlayersDataStatus }) => {
      this.#trivia.TS_leaderboardDataStatus = leaderboardDataStatus;
      this.#trivia.TS_leftPlayersDataStatus = leftPlayersDataStatus;
    },
    // Only noted here. The flag takes effect in #end, so it has to arrive before the event that
    // stops the game.
    getbacktoMainmenuStatusChanged: ({ backToMainMenuStatus }) => {
      this.#trivia.TS_isBackToMainMenuStatus = backToMainMenuStatus;
    },
    getexittriviaStatusChanged: ({ exitTriviaStatus }) => {
      this.#trivia.TS_isExitTriviaStatus = exitTriviaStatus;
    },
    getParticipantTriviaStatus: () => {
      if (this.#session.ME_me) this.#session.ME_me.triviaRole = TriviaRole.TriviaNotPlaying;
    },
  } satisfies NotificationHandlers;

  /** The id of the group whose results are mine. */
  get myTeamId() {
    // The team id is set when a game stops, and from then on it outweighs the present group, so
    // that a later move doesn't swap the results. During a game the present group counts.
    return this.#trivia.teamId ?? this.#groups.GS_myGroupId;
  }

  /**
   * Brings the state up to date after joining or coming back. A different game is cleared first,
   * then an end that was missed is dealt with, and only then are the values of a running game
   * written.
   */
  applySnapshot({ isTriviaRunning = false, triviaData, campusTriviaData, triviaHostData, me }: RoomSnapshot) {
    if (this.#session.ME_me) this.#session.ME_me.triviaRole = me?.triviaRole;
    const game = triviaData ?? campusTriviaData;
    if (game) this.#trivia.follow(game.startedAt);
    const wasRunning = this.#trivia.TS_isTriviaStatus;
    if (wasRunning && !isTriviaRunning) this.#endUnseen();
    // A campus game has no triviaData, so for it the work ends here.
    if (!isTriviaRunning || !triviaData) return;
    // Must come before the assignment below. With the new index already stored, the handler would
    // take it for a repeat and return, and the player would stay on the old panel. What it resets,
    // such as the answer, is then filled from the snapshot.
    if (wasRunning) this.notifications.ParticipantQuestionIndexStatusChanged(triviaData); // it may be the next one
    Object.assign(this.#trivia, {
      TS_isTriviaStatus: true,
      TS_triviaMode: triviaData.triviaMode,
      answersFrom: triviaData.answersFrom,
      TS_startQuestionText: triviaData.AllQuestionObj,
      TS_startParticipantQuestionIndexStatus: triviaData.startParticipantQuestionIndexStatus,
      starttriviaquestionbank: triviaHostData?.starttriviaquestionbank ?? [],
      TS_QuestionAnswerStatus: triviaData.groupAnswer ?? this.#noAnswer,
      TS_participantCorrectAnswer: triviaData.participantCorrectAnswer,
      TS_viewLeaderboardValue: triviaData.participantLeaderboardStatus,
      TS_streamParticipantStatus: triviaData.streamParticipantStatus,
    } satisfies Partial<TriviaService>);
    if (!wasRunning) this.#trivia.TS_triviapanelstate = true; // so that latecomers see the question at once
    // Before answering begins, answersFrom is null, and the clock counts from the start of the
    // game, as in #begin.
    this.#clock.countFrom(triviaData.answersFrom ?? triviaData.startedAt);
    // Comes after the assignment, because the mode stored there decides whether the standings may
    // be loaded.
    void this.getLeaderboardData();
    if (triviaData.participantLeaderboardStatus) void this.getCorrectAnswerData();
  }

  /** Forgets the game when the room is left, but not after a lost connection: the game and its times go on. */
  forget() {
    this.#stopFlashing();
    this.#clock.stop();
    this.#trivia.TS_clearTriviaDetails();
  }

  keep(): KeptPreparation {
    const triviaDrafts = this.#trivia.questionDrafts.map(({ updated, written }) => ({ updated, written })); // no files
    const { TS_showpanel, TS_preparingCampusTriviaQuestion: isPreparing, preparedTimes } = this.#trivia;
    // A question that is still being prepared would never arrive on the reloaded page, so the main
    // panel is kept in its place.
    return { triviaPanel: isPreparing ? "mainpanel" : TS_showpanel, triviaDrafts, preparedTimes };
  }

  /**
   * Each part may be missing: an empty object gives the main panel, no drafts and no times.
   */
  restore({ triviaPanel = "triviamainpanel", triviaDrafts = [], preparedTimes = [] }: Partial<KeptPreparation>) {
    this.#trivia.TS_triviaHostPanel = true; // the last event may have closed it
    this.#trivia.TS_showpanel = triviaPanel;
    this.#trivia.preparedTimes = preparedTimes;
    this.#trivia.questionDrafts = triviaDrafts;
  }

  #begin(startedAt: number) {
    // Has to come first, as clearing an old game also sets the panel back to the main one.
    this.#trivia.follow(startedAt);
    Object.assign(this.#trivia, {
      TS_isTriviaStatus: true,
      TS_showpanel: "starttriviapanel",
      TS_triviapanelstate: true,
      TS_QuestionAnswerStatus: this.#noAnswer,
    } satisfies Partial<TriviaService>);
    this.#clock.countFrom(startedAt);
    // Players get the whole window for the question, while hosts and co-hosts keep their chats.
    if (!this.#session.isHostOrCoHost) this.#chat.closeAll();
  }

  /** Notices that the game has ended while I was away. */
  #endUnseen() {
    // A player who had the standings on view may go on reading them. For the host, and for players
    // without standings, the game is forgotten.
    if (this.#trivia.TS_viewLeaderboardValue && !this.#session.ME_me?.isTriviaHost) this.#stopRunning();
    else this.forget();
  }

  /**
   * What both ends share, whether seen or missed. It keeps the results, so callers decide whether
   * these go too.
   */
  #stopRunning() {
    this.#clock.stop();
    this.#stopFlashing();
    this.#trivia.TS_isTriviaStatus = false;
    this.#trivia.teamId = this.#groups.GS_myGroupId; // until now, nobody could change groups
  }

  /** Ends the game. The final standings stay open until they are closed. */
  #end() {
    this.#stopRunning();
    const { TS_isBackToMainMenuStatus, TS_isExitTriviaStatus } = this.#trivia;
    // On the way back to the menu or out of trivia, the standings stay and no notice is due.
    if (TS_isBackToMainMenuStatus || TS_isExitTriviaStatus) return;
    this.#trivia.TS_viewLeaderboardValue = false;
    // The notice speaks of what the host has done, so the host doesn't get it.
    if (this.#session.ME_me?.isTriviaHost) return;
    // The notice may come late, as it waits for a pause in typing. Leaving the room ends the wait,
    // and a game that begins meanwhile is checked for below. If the notice is already open by
    // then, follow closes it.
    pauseInTyping()
      .pipe(takeUntil(fromEvent(this.#stay.signal, "abort")))
      .subscribe(() => {
        if (this.#trivia.TS_isTriviaStatus) return; // the next game has begun
        this.#trivia.dialogRefStopTrivia = openConfirm(this.#session.dialog, stopNotice);
      });
  }

  get #noAnswer(): TriviaAnswer {
    const groupId = this.#groups.GS_myGroupId;
    return { peerId: "", peerName: "", groupId, answerValue: "", questionId: 0 };
  }

  /**
   * May be called at any time: clearing a timer that is unset or has run out does nothing.
   */
  #stopFlashing() {
    clearTimeout(this.#flashTimer);
    this.#trivia.TS_groupBorderDisplayStatus = false;
  }

  startTrivia(triviaStatus: boolean, participantstatus: boolean) {
    return this.#socket.request("startTrivia", { triviaStatus, participantstatus });
  }

  startQuestion(starttriviaquestionbank: TriviaQuestion[]) {
    return this.#socket.request("startQuestion", { starttriviaquestionbank });
  }

  setTriviaMode(triviaMode: TriviaMode) {
    return this.#socket.request("setTriviaMode", { triviaMode });
  }

  startParticipantQuestionIndex(startParticipantQuestionIndexStatus: number) {
    return this.#socket.request("startParticipantQuestionIndex", { startParticipantQuestionIndexStatus });
  }

  /** Tells players that the question's video plays for everybody, or has stopped. */
  sendStreamParticipant(streamParticipantStatus: boolean) {
    return this.#socket.request("sendStreamParticipant", { streamParticipantStatus });
  }

  revealOptions(revealOptionsStatus: boolean) {
    return this.#socket.request("revealOptions", { revealOptionsStatus });
  }

  startParticipantTime(startParticipantTimeStatus: boolean) {
    return this.#socket.request("startParticipantTime", { startParticipantTimeStatus });
  }

  /**
   * In the event of the same name, groupBorderDisplayStatus decides whether the border flashes.
   */
  setParticipantCorrectAnswer(participantCorrectAnswer: AnswerLetter | "", groupBorderDisplayStatus: boolean) {
    return this.#socket.request("setParticipantCorrectAnswer", { participantCorrectAnswer, groupBorderDisplayStatus });
  }

  /** Counts the current question in the standings. */
  setQuestionAnswerLeaderboard(questionId: number) {
    return this.#socket.request("QuestionAnswerLeaderboardCase", { questionId });
  }

  getParticipantLeaderboardShowStatus(participantLeaderboardStatus: boolean) {
    return this.#socket.request("participantLeaderboardStatus", { participantLeaderboardStatus });
  }

  HostBackToMainMenu(backToMainMenuStatus: boolean) {
    return this.#socket.request("getbacktoMainmenuStatusCase", { backToMainMenuStatus });
  }

  HostExitTrivia(exitTriviaStatus: boolean) {
    return this.#socket.request("getexitTriviaStatusStatusCase", { exitTriviaStatus });
  }

  getParticipantTriviaStatus(participantpeerid: string) {
    return this.#socket.request("getParticipantTriviaStatus", { participantpeerid });
  }

  /** Sends my group's answer. The last one counts. */
  setQuestionAnswerProducersByPeerIdGroupId(
    peerId: string,
    peerName: string,
    groupId: string,
    answerValue: AnswerLetter,
    questionId: number,
    questionTime: string,
    questionTotalTime: number,
  ) {
    // The time of the answer is read as the request is made, so callers can't pass an older one.
    return this.#socket.request("QuestionAnswerProducersByPeerIdGroupIdCase", {
      peerId,
      peerName,
      groupId,
      answerValue,
      questionId,
      questionTime,
      questionTotalTime,
      answeredAt: this.#roomClock.now(),
    });
  }

  /** Loads the standings, unless the host keeps them. */
  async getLeaderboardData() {
    if (!this.#maySeeResults) return;
    const reply = await this.#socket.requestUntilAnswered("getLeaderboardData");
    // Without a reply, the standings loaded earlier stay.
    if (!reply) return;
    this.#trivia.TS_leaderboardDataStatus = reply.data.LeaderboardDataStatus;
    this.#trivia.TS_leftPlayersDataStatus = reply.data.leftPlayersDataStatus;
  }

  /** Loads the right answers. Resolves with whether all are there that I may see. */
  async getCorrectAnswerData() {
    // True also when nothing may be seen, since then nothing is missing that a caller should wait
    // for.
    if (!this.#maySeeResults) return true;
    const reply = await this.#socket.requestUntilAnswered("getCorrectAnswerDataCase");
    if (reply) this.#trivia.TS_correctAnswerGroupObject = reply.data;
    // False tells the caller that the reply didn't come. Answers loaded before are left in place.
    return reply !== null;
  }

  /**
   * In modes other than Public, only the trivia host passes. The comparison with true gives a
   * plain false while there is no ME_me.
   */
  get #maySeeResults() {
    return this.#trivia.TS_triviaMode === "Public" || this.#session.ME_me?.isTriviaHost === true;
  }
}
