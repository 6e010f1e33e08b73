/*
 * Keeps a game that each player goes through alone in step with the room. A player's choices are
 * first written to campusSteps in TriviaService; #tell then sends whatever campusTold shows the
 * room hasn't confirmed, so the next question doesn't wait for a reply. Replies, notifications and
 * snapshots write to the same service, and #settle works out from it whether the leaderboard is
 * due. #settle also runs at each tick of TriviaClock, as time can end a game without a message.
 */
import { ErrorHandler, inject, Service } from "@angular/core";
import { TriviaRole } from "../../../protocol/enumerations.ts";
import type { DataOf } from "../../../protocol/room/message.ts";
import type { NotificationHandlers, RequestOf, RoomSnapshot } from "../../../protocol/room/room.ts";
import { getReadyTime, lastTick } from "../../../protocol/trivia-phase.ts";
import type { AnswerLetter, ShownQuestion, TriviaQuestion } from "../../../protocol/trivia-question.ts";
import { insist } from "../../core/insist.ts";
import { codeOf } from "../../core/rest/remote.ts";
import { ChatService } from "../../chat/chat-service.ts";
import { RoomClock } from "../../room/client/room-clock.ts";
import { RoomSocket } from "../../room/client/room-socket.ts";
import { RoomSession } from "../../room/client/session.ts";
import { Stay } from "../../room/client/stay.ts";
import type { Topic } from "../../room/client/topic.ts";
import { TriviaClock } from "../trivia-clock.ts";
import { TriviaService } from "../trivia-service.ts";

type Progress = DataOf<RequestOf<"getlastProgressOfCampusTrivia">>;

interface KeptAttempts {
  /**
   * Counts down: TabWatch takes one off each time the player leaves the tab, and at 0 their game
   * ends.
   */
  tabSwitchAttempt: number;
  /** When the game began to which my steps belong. */
  triviaStartedAt: number;
}

/** A game that everybody plays alone: my own steps, and what its hosts see of all others. */
@Service()
export class CampusTopic implements Topic<KeptAttempts> {
  readonly #session = inject(RoomSession);
  readonly #socket = inject(RoomSocket);
  readonly #trivia = inject(TriviaService);
  readonly #clock = inject(TriviaClock);
  readonly #chat = inject(ChatService);
  readonly #roomClock = inject(RoomClock);
  readonly #stay = inject(Stay);
  readonly #failures = inject(ErrorHandler);
  /**
   * True while a #tell loop runs, so that two loops never send the same step side by side.
   */
  #isTelling = false;

  constructor() {
    this.#clock.ticked.subscribe(() => this.#settle());
  }

  readonly notifications = {
    startTrivia: ({ triviaStatus }) => {
      this.#chat.setQuiet(triviaStatus && this.#session.TS_isCampusTriviaMode);
    },
    campusTriviaQuestions: ({ starttriviaquestionbank, totalTime }) => this.#take(starttriviaquestionbank, totalTime),
    getCampusTriviaLeaderboardData: ({ leaderBoardData }) => {
      this.#trivia.TS_campusTriviaLeaderboard = leaderBoardData;
    },
    remainsToCompleteCampusTrivia: ({ remainsToCompleteCampusTrivia, playersCount }) => {
      this.#trivia._remainsToCompleteCampusTrivia = remainsToCompleteCampusTrivia;
      this.#trivia.campusPlayersCount = playersCount;
      // For hosts the leaderboard waits until this list is empty, so each new list can end their
      // view of the game.
      this.#settle();
    },
    TriviaTabSwitch: ({ triviaTabSwitch }) => {
      this.#trivia.isTriviaTabSwitchDo = triviaTabSwitch.isTriviaTabSwitch;
      this.#settle();
    },
  } satisfies NotificationHandlers;

  applySnapshot({ campusTriviaData, switchTriviaTab }: RoomSnapshot) {
    const trivia = this.#trivia;
    this.#chat.setQuiet(!!campusTriviaData);
    if (!campusTriviaData) {
      const showsLastGame = trivia.TS_campusTriviaTotalTime !== null && trivia.TS_viewLeaderboardValue;
      if (showsLastGame) void this.getCampusTriviaLeaderboardData(); // others have played on while I was away
      return;
    }
    // Has to come before the next line, which sets the flag tested here. Later snapshots of the
    // same game then leave the panel as the user has it.
    if (!trivia.TS_isTriviaStatus) trivia.TS_triviapanelstate = true; // so that latecomers see the question at once
    trivia.TS_isTriviaStatus = true;
    trivia.TS_campusTriviaTotalTime = campusTriviaData.totalTime;
    trivia.campusQuestionsCount = campusTriviaData.questionsCount;
    trivia.isTriviaTabSwitchDo ||= switchTriviaTab?.isTriviaTabSwitch ?? false; // the room may not know it yet
    this.#clock.countFrom(trivia.startedAt);
    this.#settle();
    if (this.isCampusPlayer) void this.getlastProgressOfCampusTrivia();
    else void this.getCampusTriviaLeaderboardData();
  }

  keep(): KeptAttempts {
    return { tabSwitchAttempt: this.#trivia.tabSwitchAttempt, triviaStartedAt: this.#trivia.startedAt };
  }

  restore({ tabSwitchAttempt, triviaStartedAt }: Partial<KeptAttempts>) {
    // Compared with undefined because 0 is a real value: somebody without attempts left must not
    // get new ones here.
    if (tabSwitchAttempt !== undefined) this.#trivia.tabSwitchAttempt = tabSwitchAttempt;
    if (triviaStartedAt !== undefined) this.#trivia.startedAt = triviaStartedAt;
  }

  /** Whether I play. Hosts only watch. */
  get isCampusPlayer() {
    const { ME_me: me, isHostOrCoHost } = this.#session;
    return me?.triviaRole === TriviaRole.TriviaPlaying && !isHostOrCoHost;
  }

  chooseCampusAnswer(letter: AnswerLetter) {
    const { TS_startParticipantQuestionIndexStatus: index, campusSteps, campusQuestionSince } = this.#trivia;
    // A new choice replaces the whole step. Its letter then differs from the one in campusTold, so
    // #nextStep sends it again.
    campusSteps[index] = { letter, time: this.#roomClock.now() - campusQuestionSince, leftAfter: 0 };
    void this.#tell();
  }

  /** Goes on to the next question. After the last one I am done. */
  leaveCampusQuestion() {
    const trivia = this.#trivia;
    const now = this.#roomClock.now();
    const step = trivia.campusSteps[trivia.TS_startParticipantQuestionIndexStatus];
    // A question without an answer can't be left.
    if (!step) return;
    // Counted from the end of the get-ready time, not from when this question was shown. With
    // 10,000 ms to get ready, leaving 25,000 ms after startedAt gives 15,000.
    step.leftAfter = now - trivia.startedAt - getReadyTime;
    trivia.TS_startParticipantQuestionIndexStatus++;
    trivia.campusQuestionSince = now;
    this.#settle();
    void this.#tell();
  }

  /** Tells the room that I have left the tab too often. */
  TriviaTabSwitch() {
    this.#trivia.isTriviaTabSwitchDo = true;
    this.#settle();
    void this.#tell();
  }

  sendCampusTriviaQuestions(starttriviaquestionbank: TriviaQuestion[]) {
    return this.#socket.request("campusTriviaQuestions", { starttriviaquestionbank });
  }

  distributeQuestionsToAll(distributeQuestionsToAllFlag: boolean) {
    return this.#socket.request("distributeQuestionsToAll", { distributeQuestionsToAllFlag });
  }

  /** Goes back to where I was, on whatever page. */
  async getlastProgressOfCampusTrivia() {
    const reply = await this.#socket.requestUntilAnswered("getlastProgressOfCampusTrivia");
    if (reply) this.#goOn(reply.data);
  }

  /** Goes on from the room's question, as I have played on another page. */
  async #catchUp() {
    const reply = await this.#socket.requestUntilAnswered("getlastProgressOfCampusTrivia");
    // Only a room that is ahead of campusTold changes anything. Otherwise a refused step would be
    // fetched, sent and refused again without end.
    if (reply && reply.data.questionIndex > this.#trivia.campusTold.index) this.#goOn(reply.data);
  }

  #goOn({ allQuestions, totalTime, questionIndex: index, answerValue }: Progress) {
    const trivia = this.#trivia;
    // A new object, not a change to the old one: a request still under way holds the old one and
    // can't overwrite this position with its late reply.
    trivia.campusTold = { index, answerValue, hasLeftTab: false };
    // Steps the room hasn't heard of yet must not throw the player back. With the room at 2 and
    // the page at 4, the page stays at 4 and #tell sends what is open from 2 on.
    trivia.TS_startParticipantQuestionIndexStatus = Math.max(index, trivia.TS_startParticipantQuestionIndexStatus);
    // Without a step of our own, the room's answer stands in, so that the question can be left.
    // Its time of 0 isn't sent, as the letter already matches campusTold.
    if (answerValue) trivia.campusSteps[index] ??= { letter: answerValue, time: 0, leftAfter: 0 };
    // Before #tell, which finds the question ids in what is stored here.
    this.#take(allQuestions, totalTime);
    void this.#tell();
  }

  async getCampusTriviaLeaderboardData() {
    const reply = await this.#socket.requestUntilAnswered("getCampusTriviaLeaderboardData");
    if (reply) this.#trivia.TS_campusTriviaLeaderboard = reply.leaderBoardData;
  }

  /** Loads the results. Rejects if the room doesn't give them. */
  async fetchCampusTriviaResults() {
    return (await this.#socket.requestWhole("downloadLeaderBoardOfCampusTrivia")).leaderBoardData;
  }

  #take(questions: ShownQuestion[], totalTime: number) {
    const trivia = this.#trivia;
    trivia.TS_startQuestionText = questions;
    trivia.TS_campusTriviaTotalTime = totalTime;
    trivia.campusQuestionsCount = questions.length;
    // Set once, so that loading the questions again doesn't restart the time of the current one.
    // Questions that arrive 3,000 ms into a get-ready time of 10,000 ms count from its end, not
    // from their arrival.
    trivia.campusQuestionSince ||= Math.max(this.#roomClock.now(), trivia.startedAt + getReadyTime);
    this.#settle();
  }

  /** Finds out whether I am done: by answering everything, being put out, or at the end of the time. */
  #settle() {
    const trivia = this.#trivia;
    const total = trivia.TS_campusTriviaTotalTime;
    if (total === null || !trivia.TS_isTriviaStatus) return;
    const wasOver = trivia.TS_viewLeaderboardValue;
    const isTimeUp = this.#clock.now >= trivia.startedAt + getReadyTime + total + lastTick;
    const { length } = trivia.TS_startQuestionText;
    const isMineOver =
      trivia.isTriviaTabSwitchDo || (length > 0 && trivia.TS_startParticipantQuestionIndexStatus >= length);
    // An empty list means that all are done only once there are players; before the first count it
    // is no sign of an end.
    const isAllOver = trivia.campusPlayersCount > 0 && !trivia._remainsToCompleteCampusTrivia.length;
    trivia.TS_viewLeaderboardValue = isTimeUp || (this.isCampusPlayer ? isMineOver : isAllOver);
    // The room is told only at the change from running to over. Every later tick finds wasOver
    // true and stops here.
    if (wasOver || !trivia.TS_viewLeaderboardValue || !this.isCampusPlayer) return;
    const email = this.#session.appState.CurrentUser?.email;
    if (email) void this.#socket.attempt("remainsToCompleteCampusTrivia", { email });
  }

  /** Sends my steps one after the other, in order. */
  async #tell() {
    // The running loop picks up new steps itself, as it asks #nextStep again after each reply.
    if (this.#isTelling) return;
    this.#isTelling = true;
    const { signal } = this.#stay;
    for (let step = this.#nextStep(); step; step = this.#nextStep()) {
      try {
        await insist(step, signal); // sent twice, it counts once
      } catch (error) {
        // The room refuses the step at this point, so its own position is fetched. #catchUp waits
        // for that reply, by which time #isTelling is false again and its #tell can start.
        if (codeOf(error) === "NOT_NOW") void this.#catchUp();
        else if (!signal.aborted) this.#failures.handleError(error); // otherwise it is sent after a reconnect
        break;
      }
    }
    this.#isTelling = false;
    if (this.#trivia.TS_viewLeaderboardValue) void this.getCampusTriviaLeaderboardData();
  }

  /**
   * Finds the first thing the room lacks: the answer, then the leaving of that question, then the
   * tab switch. For a step with letter B at index 0, the first request sets answerValue to B, the
   * second moves campusTold to index 1, and the loop goes on there. Each function changes
   * campusTold only after its request has succeeded, so a failed step is found again.
   */
  #nextStep() {
    const { TS_startQuestionText, campusSteps, campusTold: told, isTriviaTabSwitchDo } = this.#trivia;
    const { index, answerValue } = told;
    const questionId = TS_startQuestionText[index]?.questionId;
    const step = campusSteps[index];
    if (questionId !== undefined && step && step.letter !== answerValue)
      return async () => {
        const { letter: selectedOption, time } = step;
        await this.#socket.request("submitAnswerForCampusTrivia", { selectedOption, questionId, time });
        told.answerValue = selectedOption;
      };
    // A leftAfter of 0 means that the player is still on the question.
    if (questionId !== undefined && step?.leftAfter)
      return async () => {
        const time = step.leftAfter;
        await this.#socket.request("submitProgressForCampusTrivia", { lastQuestionId: questionId, time });
        Object.assign(told, { index: index + 1, answerValue: "" });
      };
    // Comes last, so that answers given before the player was put out are still sent first.
    if (isTriviaTabSwitchDo && !told.hasLeftTab)
      return async () => {
        await this.#socket.request("TriviaTabSwitch", { lastQuestionId: index });
        told.hasLeftTab = true;
      };
    return null;
  }
}
