import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { EventKind } from "../../protocol/enumerations.ts";
import {
  isPrivate,
  placementOf,
  type PollLetter,
  type PollPlacement,
  type PollQuestionBank,
} from "../../protocol/poll-record.ts";
import { isPanelist, mayKnowVoters } from "../../protocol/room/rules.ts";
import { AlertPopupComponent } from "../core/dialogs/alert-popup.ts";
import { DeleteConfirmationDialog } from "../core/dialogs/delete-confirmation-dialog.ts";
import { NamedConfirmDialogComponent } from "../core/dialogs/named-confirm-dialog.ts";
import { openOnce } from "../core/dialogs/open-once.ts";
import { saysYes } from "../core/dialogs/says-yes.ts";
import { reasonOf } from "../core/rest/remote.ts";
import { escapeMarkup } from "../core/toasts/markup.ts";
import { ToastKind, ToastService } from "../core/toasts/toast-service.ts";
import { Layers } from "../room/client/layers.ts";
import { RoomClient } from "../room/room-client.ts";
import type { PollFormData } from "./editor/poll-form-dialog.ts";
import { PollExport } from "./poll-export.ts";
import { PollRemote } from "./poll-remote.ts";
import { PollService } from "./poll-service.ts";
import { votesOf } from "./poll-results.ts";
import { getPollKey, ResultsCache } from "./results-cache.ts";
import { SavedPolls } from "./saved-polls.ts";

/** What people do with polls: write, start, vote, end and delete. It also says what went wrong. */
@Service()
export class PollActions {
  readonly roomClient = inject(RoomClient);
  readonly pollService = inject(PollService);
  readonly #remote = inject(PollRemote);
  readonly #saved = inject(SavedPolls);
  readonly #results = inject(ResultsCache);
  readonly #export = inject(PollExport);
  readonly #dialog = inject(MatDialog);
  readonly #layers = inject(Layers);
  readonly #toast = inject(ToastService);
  /** The key of the saved poll that is being deleted. */
  deletingPollKey = "";
  isEnding = false;
  #isStarting = false;
  /** The poll that was just saved or ended. The board scrolls to it, and may focus its start button. */
  pollToShow: { poll: PollQuestionBank; isToStart: boolean } | null = null;
  #isRefreshing = false;

  /** Whether I may know who voted for what. */
  readonly mayKnowVoters = (poll: PollQuestionBank) => {
    const { ME_me: me } = this.roomClient;
    return mayKnowVoters(me, poll, !me?.isWebinarAttendeesHide);
  };

  /** Shows or hides the board, for the bar's button. */
  selectionManage() {
    if (!this.#layers.uncover("poll")) this.pollService.pollValueselected = !this.pollService.pollValueselected;
  }

  /** Shows or hides the board. If there is no poll yet, opens the form for the first one. */
  async openPolls() {
    const polls = this.pollService;
    const isEmpty = () => !polls.hasSavedPolls && !polls.hasActivePoll;
    if (!isEmpty()) this.selectionManage();
    else {
      if (this.roomClient.appState.CurrentUser) await this.#saved.refreshSavedPolls({ opens: true });
      if (isEmpty()) await this.openPollCreator();
    }
  }

  /** Writes a new poll, or changes a saved one. */
  async openPollCreator(poll: PollQuestionBank | null = null) {
    if (!this.#isSignedIn()) return;
    const { PollFormDialog } = await import("./editor/poll-form-dialog.ts");
    const pollType = poll && isPrivate(poll) ? "Private" : poll ? "Public" : this.pollService.pollType;
    const isWebinar = this.roomClient.Event_mode === EventKind.Webinar;
    let saved: PollQuestionBank | null = null;
    const making = this.#remote.newPoll();
    const save = async (written: PollQuestionBank) => {
      saved = await this.#savePoll(written, making);
      if (saved && !poll) this.pollService.pollType = isPrivate(written) ? "Private" : "Public";
      return saved !== null;
    };
    const data: PollFormData = { poll, pollType, isWebinar, save };
    const config = { id: "poll-form", width: "32rem", disableClose: true, data };
    // The form gives the focus back to its button first. Then a saved poll is shown.
    openOnce(this.#dialog, PollFormDialog, config)
      .afterClosed()
      .subscribe(() => {
        if (saved) this.pollToShow = { poll: saved, isToStart: true };
      });
  }

  /** Loads the saved polls again, as several people write them. */
  async refreshSavedPollsForWebinarBoard() {
    const { ME_me, appState } = this.roomClient;
    if (!isPanelist(ME_me) || !appState.CurrentUser || this.pollService.hasActivePoll || this.#isRefreshing) return;
    this.#isRefreshing = true;
    await this.#saved.refreshSavedPolls().catch((error: unknown) => this.roomClient.handleError(error));
    this.#isRefreshing = false;
  }

  async startPoll(poll = this.pollService.savedPolls[0]) {
    if (!poll || this.#isStarting || !this.#isSignedIn() || this.#isPollRunning()) return;
    this.#isStarting = true;
    const hasVotes = this.hasCompletedPollResults(poll, this.pollService.savedPolls.indexOf(poll));
    const isMeant =
      !hasVotes || (await this.#asks("start-poll-again", NamedConfirmDialogComponent, { name: "startPollAgain" }));
    if (isMeant) await this.#start(poll);
    this.#isStarting = false;
  }

  /** Starts a poll as it is stored now, as another host may have changed it. */
  async #start(poll: PollQuestionBank) {
    await this.#saved.refreshSavedPolls().catch((error: unknown) => this.roomClient.handleError(error));
    const latest = this.pollService.savedPolls.find(({ pollId }) => pollId && pollId === poll.pollId) ?? poll;
    if (!this.#isPollRunning())
      await this.#try("The poll could not be started. Try again", () => this.roomClient.startPoll([latest]));
  }

  async setSelectedAnswerValue(letter: PollLetter) {
    const polls = this.pollService;
    if (!polls.hasActivePoll || polls.stopPollStatus) return;
    const [poll] = polls.activePolls;
    const before = polls.pollSelectedAnswerValue;
    polls.pollSelectedAnswerValue = letter;
    const counts = await this.#try("Your vote could not be counted. Try again", () =>
      this.roomClient.pollDetails(letter),
    );
    const isStillShown = polls.activePolls[0] === poll && polls.pollSelectedAnswerValue === letter;
    if (!counts && isStillShown) polls.pollSelectedAnswerValue = before;
  }

  /** Ends the running poll for everyone. */
  async stopPoll() {
    if (!this.#isSignedIn("Only hosts who are signed in can end a poll.")) return;
    const [ended = null] = this.pollService.activePolls;
    const isMeant = await this.#asks("stop-poll-conformation", NamedConfirmDialogComponent, { name: "stopPoll" });
    if (!isMeant || this.pollService.activePolls[0]?.pollId !== ended?.pollId) return; // another one runs by now
    this.isEnding = true;
    await this.#try("The poll could not be ended. Try again", async () => {
      await this.roomClient.stopPoll(true);
      // Deletes the votes by link, which were shown by now. If that fails, nobody is held up.
      void this.#remote
        .deleteStandalonePollDetail(this.pollService.pollEventId)
        .catch((error: unknown) => this.roomClient.handleError(error));
      await this.roomClient.startPoll(null);
      if (ended) this.pollToShow = { poll: ended, isToStart: false };
    });
    this.isEnding = false;
  }

  async deletePoll(poll: PollQuestionBank, index: number) {
    if (!this.#isSignedIn("Only hosts who are signed in can delete polls.")) return;
    if (!(await this.#asks("poll-delete-dialog", DeleteConfirmationDialog, { name: "poll" }))) return;
    this.deletingPollKey = getPollKey(poll, index);
    await this.#try("The poll could not be deleted. Try again", () => this.#saved.delete(poll));
    this.deletingPollKey = "";
  }

  /** Whether there are votes of an ended poll. The running one has none yet. */
  hasCompletedPollResults = (poll: PollQuestionBank, index: number) =>
    votesOf(this.#results.resultsOf(poll, index)) > 0;

  async exportPollResults(poll: PollQuestionBank, index: number) {
    if (!this.#isSignedIn()) return;
    const eventName = this.roomClient.ME_event?.eventName ?? "";
    await this.#try("The results could not be downloaded. Try again", () =>
      this.#export.writePollResultsWorkbook(eventName, poll, this.#results.resultsOf(poll, index)),
    );
  }

  /** Whether I may see the polls' links, and place them. */
  async placesPolls() {
    const email = this.roomClient.appState.CurrentUser?.email;
    if (!email) return false;
    const settings = await this.#remote.getPollSettings().catch(() => null);
    return settings?.placementAccountEmail === email;
  }

  async loadPlacement() {
    await this.#try("The placement could not be loaded", async () => {
      const { pollQuestionBank: polls } = await this.#remote.getPollDetail(this.pollService.pollEventId);
      this.pollService.placement = placementOf(polls?.[0]?.configuration) ?? this.pollService.placement;
    });
  }

  /** Places polls outside the room. Resolves with whether that worked. */
  savePlacement = (placement: PollPlacement) =>
    this.#try("The placement could not be saved. Try again", () => this.roomClient.sendPollConfiguration(placement));

  close() {
    this.pollService.pollValueselected = false;
  }

  /** Saves a poll. Resolves with it as the board shows it, or with null. */
  async #savePoll(poll: PollQuestionBank, making: ReturnType<PollRemote["newPoll"]>) {
    if (!this.#isSignedIn() || this.#isPollRunning()) return null;
    const ofEvent = { ...poll, eventId: this.pollService.pollEventId };
    let { pollId } = poll;
    const isSaved = await this.#try("The poll could not be saved. Try again", async () => {
      if (pollId) await this.#remote.updatePollDetail(ofEvent);
      else ({ pollId } = await making.store(ofEvent));
    });
    if (!isSaved) return null;
    try {
      await this.#saved.refreshSavedPolls({ opens: true });
    } catch (error) {
      this.roomClient.handleError(error);
      this.#toast.askToReload("The poll is saved. Reload the page to see it");
      return ofEvent;
    }
    const saved = this.pollService.savedPolls;
    return saved.find((one) => pollId && one.pollId === pollId) ?? saved.at(-1) ?? null;
  }

  // eslint-disable-next-line texts/words
  #isSignedIn(refusal = "You are not logged in. You need to log in to create a poll.") {
    if (this.roomClient.appState.CurrentUser) return true;
    this.#toast.toast(refusal);
    return false;
  }

  #isPollRunning() {
    if (!this.pollService.hasActivePoll) return false;
    openOnce(this.#dialog, AlertPopupComponent, { id: "participant-poll-dialog", data: { name: "pollRunning" } });
    return true;
  }

  /** Asks a question that only its buttons answer. Asked again while it is open, it does nothing. */
  async #asks<Data>(id: string, question: Parameters<typeof saysYes>[1], data: Data) {
    if (this.#dialog.getDialogById(id)) return false;
    return saysYes(this.#dialog, question, data, { id, disableClose: true });
  }

  /** Does something, and shows why it failed. Resolves with whether it worked. */
  async #try(otherwise: string, task: () => Promise<unknown>) {
    try {
      await task();
      return true;
    } catch (error) {
      this.#toast.toast(escapeMarkup(reasonOf(error, otherwise)), ToastKind.Danger, 5000);
      return false;
    }
  }
}
