import { Service } from "@angular/core";
import type { PollLetter, PollPlacement, PollQuestionBank } from "../../protocol/poll-record.ts";
import type { PollResults } from "../../protocol/room/polls.ts";

class PollData {
  /** What the board shows: the running poll, or the saved ones. */
  pollQuestionBank: PollQuestionBank[] | null = [];
  /** The saved polls, or null while one runs. */
  savePollQuestionBank: PollQuestionBank[] | null = [];
  pollDetailResults: PollResults = {};
}

class PollFields {
  _pollData = new PollData();
  /** Where polls are drawn on streams and web sites, for the one account that decides it. */
  placement: PollPlacement | null = null;
  /** Whether there is anything for the board to show. */
  pollHostPanel = false;
  /** Whether the board is open. */
  pollValueselected = false;
  /** Whether voting is closed. */
  stopPollStatus = false;
  /** My vote, or empty. */
  pollSelectedAnswerValue: PollLetter | "" = "";
}

/** The polls of this window: the running one, or those that are saved for the event. */
@Service()
export class PollService extends PollFields {
  /** The id under which the room's polls are stored, also while the connection is lost. */
  pollEventId = "";
  /** Whether the next poll is open: as chosen last in this room. */
  pollType: "Public" | "Private" = "Public";
  /** Whether people see each other, as they do everywhere but in some webinars. */
  isAudienceShown = true;
  /** The saved polls as they came last, also while one runs and after the room was left. */
  lastSavedPolls: readonly PollQuestionBank[] = [];

  get savedPolls() {
    return this._pollData.savePollQuestionBank ?? [];
  }

  get activePolls() {
    return this._pollData.pollQuestionBank ?? [];
  }

  get hasActivePoll() {
    return this._pollData.pollQuestionBank !== null && this._pollData.savePollQuestionBank === null;
  }

  get hasSavedPolls() {
    return this.savedPolls.length > 0;
  }

  setSavedPolls(polls: PollQuestionBank[]) {
    this._pollData.pollQuestionBank = this._pollData.savePollQuestionBank = polls;
    this.lastSavedPolls = polls;
    this.#startAnew();
    this.pollHostPanel = this.pollValueselected = polls.length > 0;
  }

  startSinglePoll([poll]: PollQuestionBank[]) {
    this._pollData.pollQuestionBank = poll ? [poll] : null;
    this._pollData.savePollQuestionBank = null;
    this.#startAnew();
    this.pollHostPanel = this.pollValueselected = poll !== undefined;
  }

  clearPollDetails() {
    Object.assign(this, new PollFields());
  }

  #startAnew() {
    this._pollData.pollDetailResults = {};
    this.pollSelectedAnswerValue = "";
    this.stopPollStatus = false;
  }
}
