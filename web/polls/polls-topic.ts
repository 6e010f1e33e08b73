import { inject, Service } from "@angular/core";
import { fromEvent, merge, Subject, takeUntil, timer } from "rxjs";
import { EventKind } from "../../protocol/enumerations.ts";
import { isPrivate, type PollLetter, type PollPlacement, type PollQuestionBank } from "../../protocol/poll-record.ts";
import { resultsIn } from "../../protocol/room/polls.ts";
import type { NotificationHandlers, RoomSnapshot } from "../../protocol/room/room.ts";
import { isPanelist } from "../../protocol/room/rules.ts";
import { AlertPopupComponent, type AlertPopupData } from "../core/dialogs/alert-popup.ts";
import { openOnce } from "../core/dialogs/open-once.ts";
import { pauseInTyping } from "../core/dialogs/pause-in-typing.ts";
import { insist } from "../core/insist.ts";
import { addLoss } from "../core/losses.ts";
import { codeOf } from "../core/rest/remote.ts";
import { ToastService } from "../core/toasts/toast-service.ts";
import { RoomSocket } from "../room/client/room-socket.ts";
import { RoomSession, type Visit } from "../room/client/session.ts";
import { Stay } from "../room/client/stay.ts";
import type { Topic } from "../room/client/topic.ts";
import type { CountedPoll } from "./poll-export.ts";
import { resultsText, votesOf } from "./poll-results.ts";
import { PollService } from "./poll-service.ts";
import { ResultsCache } from "./results-cache.ts";
import { SavedPolls } from "./saved-polls.ts";

const noticeId = "participant-poll-dialog";
/** How long a notice without results waits for its button. */
const noticeStays = 10_000;

/** A leader's ended polls of an event that they have left. */
interface LeftPolls extends Visit {
  eventName: string;
  polls: CountedPoll[];
}
interface Kept {
  pollType: PollService["pollType"];
  /** What the board showed before a lost connection or a reload. */
  pollBoard: { isOpen: boolean; pollId: PollQuestionBank["pollId"] };
}

/** The running poll of a room: its start and end, and the votes. */
@Service()
export class PollsTopic implements Topic<Kept> {
  readonly #session = inject(RoomSession);
  readonly #socket = inject(RoomSocket);
  readonly #toast = inject(ToastService);
  readonly #polls = inject(PollService);
  readonly #saved = inject(SavedPolls);
  readonly #results = inject(ResultsCache);
  readonly #stay = inject(Stay);
  #before: Kept["pollBoard"] | null = null;
  /** My vote, if it was lost with the connection. */
  #lostVote: PollLetter | "" = "";
  readonly #gameBegan = new Subject<void>();
  /** Whether the room has had a poll this time. Results of an earlier evening may lie on this device, too. */
  #hadPoll = false;
  /** What the last event left behind, to download. */
  pollsLeft: LeftPolls | null = null;

  constructor() {
    addLoss({ text: () => (this.#polls.hasActivePoll ? "A poll is still open." : null), asks: ["end"] });
  }

  readonly notifications = {
    startPoll: ({ pollquestionbank: list }) => {
      if (list?.length) this.#started(list);
      else this.#ended();
    },
    pollDetailResultsChanged: (told) => {
      this.#polls._pollData.pollDetailResults = resultsIn(told);
    },
    stopPoll: ({ pollValue }) => {
      this.#polls.stopPollStatus = pollValue;
      if (pollValue) this.#keepResults();
    },
    sendPollConfigurationChanged: ({ response }) => {
      this.#polls.placement = response;
    },
    startTrivia: ({ triviaStatus }) => {
      if (!triviaStatus) return;
      this.#gameBegan.next();
      // The notice, or a leader's saved polls, would cover the first question.
      this.#session.dialog.getDialogById(noticeId)?.close();
      if (!this.#polls.hasActivePoll) this.#polls.pollValueselected = false;
    },
    updateShowParticipantsToggle: (on) => this.#chooseType(on),
    setCoHostStatus: () => this.#roleChanged(),
    setPresentertStatus: () => this.#roleChanged(),
  } satisfies NotificationHandlers;

  applySnapshot({ pollData, webinarSwitches }: RoomSnapshot) {
    const polls = this.#polls;
    this.pollsLeft = null;
    polls.clearPollDetails();
    this.#chooseType(webinarSwitches?.enableShowParticipants ?? true);
    const [poll] = pollData?.pollQuestionBank ?? [];
    this.#hadPoll ||= Boolean(poll ?? pollData?.ended);
    polls.pollEventId = this.#session.roomNumber;
    if (pollData?.ended) this.#results.keep(pollData.ended.poll, pollData.ended.PollDetailResults);
    if (poll) {
      polls.startSinglePoll([poll]);
      polls._pollData.pollDetailResults = resultsIn(pollData);
      polls.stopPollStatus = pollData?.pollValue ?? false;
      polls.pollSelectedAnswerValue = pollData?.answer ?? "";
    }
    const opens = this.#before?.pollId === poll?.pollId ? (this.#before?.isOpen ?? true) : true;
    polls.pollValueselected = poll !== undefined && opens && this.#opensByItself;
    // Only the host's board opens when they come in. Presenters find theirs as they left it.
    void this.#loadSavedPolls(!poll && opens && (this.#before !== null || this.#session.isHost));
    if (poll && this.#before?.pollId === poll.pollId) void this.#voteAgain();
    this.#lostVote = "";
    this.#before = null;
  }

  clear() {
    this.#keepResults();
    this.#before = this.#board;
    this.#polls.clearPollDetails();
  }

  forget() {
    const { visit, ME_me, ME_event: event } = this.#session;
    const polls = isPanelist(ME_me) && this.#hadPoll ? this.#countedPolls : [];
    if (polls.length) this.pollsLeft = { ...visit, eventName: event?.eventName ?? "", polls };
    else if (this.pollsLeft && !this.#session.wasMine(this.pollsLeft)) this.pollsLeft = null;
    this.#polls.lastSavedPolls = [];
    this.#hadPoll = false;
    this.#before = null;
    this.#lostVote = "";
    this.#polls.pollType = "Public";
  }

  keep(): Kept {
    return { pollType: this.#polls.pollType, pollBoard: this.#board };
  }

  restore({ pollType = "Public", pollBoard }: Partial<Kept>) {
    this.#polls.pollType = pollType;
    this.#before = pollBoard ?? null;
  }

  get #countedPolls(): CountedPoll[] {
    const polls = this.#polls.lastSavedPolls.map((poll, index) => ({
      poll,
      results: this.#results.resultsOf(poll, index),
    }));
    return polls.filter(({ results }) => votesOf(results) > 0);
  }

  get #board(): Kept["pollBoard"] {
    if (this.#before) return this.#before;
    const { hasActivePoll, activePolls, pollValueselected: isOpen } = this.#polls;
    return { isOpen, pollId: hasActivePoll ? activePolls[0]?.pollId : undefined };
  }

  /** Starts a poll for the whole room, or with null ends the running one. Rejects when the room refuses. */
  async startPoll(polls: PollQuestionBank[] | null) {
    await this.#socket.request("startPoll", { pollquestionbank: polls });
  }

  /** Closes the voting for everyone, or opens it again. Rejects when the room refuses. */
  async stopPoll(stopStatus: boolean) {
    await this.#socket.request("stopPoll", { peerId: this.#session._peerId, stopStatus });
  }

  /** Votes, in place of an earlier vote. Rejects when it doesn't count. A lost connection only delays it. */
  async pollDetails(answer: PollLetter) {
    const { _peerId: peerId, ME_me } = this.#session;
    const pollId = this.#polls.activePolls[0]?.pollId;
    try {
      await this.#socket.request("pollDetails", { peerId, peerName: ME_me?.displayName ?? "", answer, pollId });
    } catch (error) {
      if (codeOf(error) !== "LOST") throw error;
      this.#lostVote = answer;
    }
  }

  /** Places polls on streams and web sites. Rejects when the room refuses. */
  async sendPollConfiguration(placement: PollPlacement) {
    this.#polls.placement = await this.#socket.request("sendPollConfiguration", placement);
  }

  #started(list: PollQuestionBank[]) {
    this.#hadPoll = true;
    this.#session.dialog.getDialogById(noticeId)?.close();
    this.#polls.startSinglePoll(list);
    this.#polls.pollValueselected = this.#opensByItself;
    this.#toast.say(`A poll has started: ${list[0]?.questionText ?? ""}`);
  }

  async #voteAgain() {
    const polls = this.#polls;
    const before = polls.pollSelectedAnswerValue;
    if (!this.#lostVote || polls.stopPollStatus) return;
    polls.pollSelectedAnswerValue = this.#lostVote;
    try {
      await this.pollDetails(this.#lostVote);
    } catch (error) {
      polls.pollSelectedAnswerValue = before;
      throw error;
    }
  }

  #ended() {
    const isOpen = this.#polls.pollValueselected;
    const text = this.#howItWent; // before the votes are cleared
    this.#polls.startSinglePoll([]);
    if (isPanelist(this.#session.ME_me)) void this.#loadSavedPolls(isOpen);
    else
      pauseInTyping()
        .pipe(takeUntil(merge(fromEvent(this.#stay.signal, "abort"), this.#gameBegan)))
        .subscribe(() => this.#tellOfEnd(text));
  }

  /** The text after a poll. A webinar's audience always gets the same. */
  get #howItWent() {
    const [poll] = this.#polls.hasActivePoll ? this.#polls.activePolls : [];
    if (this.#session.Event_mode === EventKind.Webinar) return undefined;
    return poll && !isPrivate(poll) ? resultsText(poll, this.#polls._pollData.pollDetailResults) : "";
  }

  #tellOfEnd(text: string | undefined) {
    if (this.#polls.hasActivePoll) return;
    const notice = openOnce<AlertPopupData, string>(this.#session.dialog, AlertPopupComponent, {
      id: noticeId,
      backdropClass: "cdk-overlay-transparent-backdrop", // somebody may be showing slides
      data: { name: this.#isPhoneWebinar ? "pollEndedOnPhone" : "pollEnded", text },
    });
    if (!text)
      timer(noticeStays)
        .pipe(takeUntil(notice.afterClosed()))
        .subscribe(() => notice.close());
  }

  /** Proposes open polls in a webinar only if its audience sees one another. */
  #chooseType(isAudienceShown: boolean) {
    const isWebinar = this.#session.Event_mode === EventKind.Webinar;
    this.#polls.isAudienceShown = isAudienceShown || !isWebinar;
    if (isWebinar) this.#polls.pollType = isAudienceShown ? "Public" : "Private";
  }

  /** Loads the saved polls for somebody who leads polls now, and removes them for anybody else. */
  #roleChanged() {
    if (this.#polls.hasActivePoll) return;
    if (isPanelist(this.#session.ME_me)) void this.#loadSavedPolls(false);
    else this.#polls.setSavedPolls([]);
  }

  async #loadSavedPolls(opens: boolean) {
    if (!isPanelist(this.#session.ME_me) || !this.#session.appState.CurrentUser) return;
    const { signal } = this.#stay;
    try {
      await insist(() => this.#saved.refreshSavedPolls({ opens }), signal);
    } catch (error) {
      if (!signal.aborted) this.#session.handleError(error);
    }
  }

  /** Keeps the votes for people who lead polls, to look at when the poll is over. */
  #keepResults() {
    if (isPanelist(this.#session.ME_me)) this.#results.cacheActivePollResults();
  }

  get #isPhoneWebinar() {
    return this.#session.Event_mode === EventKind.Webinar && this.#session.isMobileWebBrowser();
  }

  get #opensByItself() {
    return !this.#isPhoneWebinar;
  }
}
