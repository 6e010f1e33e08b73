import { Service } from "@angular/core";
import type { PollLetter, PollPlacement, PollQuestionBank } from "../../protocol/poll-record.ts";
import type { PollResults } from "../../protocol/room/polls.ts";

class PollData {
  /** What the board shows: the running poll, or the saved ones. */
  pollQuestionBank: PollQuestionBank[] | null = [];
  /** The same list while no poll runs, null while one does. */
  savePollQuestionBank: PollQuestionBank[] | null = [];
  pollDetailResults: PollResults = {};
}

class PollFields {
  _pollData = new PollData();
  /** Where polls are drawn on streams and web sites, for the one account that decides it. */
  placement: PollPlacement | null = null;
  /** There is something for the board to show. */
  pollHostPanel = false;
  /** The board is open. */
  pollValueselected = false;
  /** Voting is closed. */
  stopPollStatus = false;
  /** What I voted for; empty before. */
  pollSelectedAnswerValue: PollLetter | "" = "";
}

/** The polls of this window: the running one, or those that are saved for the event. */
@Service()
export class PollService extends PollFields {
  /** The id under which the room's polls are stored: a poll may be written while the connection is lost. */
  pollEventId = "";
  /** Of the next poll that is written: what was chosen last in this room. */
  pollType: "Public" | "Private" = "Public";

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
