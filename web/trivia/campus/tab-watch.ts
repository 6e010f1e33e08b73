/*
 * Counts how often a player hides the tab during a game played alone, and either warns them or
 * ends their game. The count is kept in TriviaService, so it doesn't depend on the dialog, which
 * only shows what is left.
 */
import { inject, NgZone, Service } from "@angular/core";
import type { MatDialogRef } from "@angular/material/dialog";
import { getReadyTime } from "../../../protocol/trivia-phase.ts";
import { openConfirm } from "../../core/dialogs/asks.ts";
import { ConfirmDialog } from "../../core/dialogs/confirm.ts";
import { RoomClient } from "../../room/room-client.ts";
import { TriviaService } from "../trivia-service.ts";

const dialogId = "trivia-tab-switch";

/** Watches whether somebody who plays alone leaves the tab. They are warned, and the fourth time ends their test. */
@Service()
export class TabWatch {
  readonly #room = inject(RoomClient);
  readonly #trivia = inject(TriviaService);

  constructor() {
    const zone = inject(NgZone);
    document.addEventListener("visibilitychange", () => {
      // The event also fires on coming back, so only hiding counts. zone.run makes Angular render
      // what the handler changes.
      if (document.hidden && this.#isPlaying) zone.run(() => this.#leftTab());
    });
  }

  get #isPlaying() {
    const { TS_campusTriviaTotalTime, TS_isTriviaStatus, TS_viewLeaderboardValue, startedAt } = this.#trivia;
    const isOpen = TS_isTriviaStatus && TS_campusTriviaTotalTime !== null && !TS_viewLeaderboardValue;
    // Leaving during the get-ready time costs nothing.
    return isOpen && this.#room.isCampusPlayer && this.#room.now() >= startedAt + getReadyTime;
  }

  #leftTab() {
    // Lowered before it is tested: from 2 it drops to 1 and the text says "1 more time"; the next
    // time it reaches 0 and the game ends.
    const left = --this.#trivia.tabSwitchAttempt;
    const { dialog } = this.#room;
    const warning = dialog.getDialogById(dialogId) as MatDialogRef<ConfirmDialog> | undefined;
    if (left <= 0) {
      warning?.close();
      this.#room.TriviaTabSwitch();
      return;
    }
    const times = left === 1 ? "1 more time" : `${String(left)} more times`;
    const descriptionMessage = `You will be kicked out of the test if you switch your tab ${times}.`;
    // A warning that is still open gets the new number, as a second dialog with the same id would
    // make MatDialog throw.
    if (warning) warning.componentInstance.data.descriptionMessage = descriptionMessage;
    else {
      const data = { headerMessage: "Stay with your questions", descriptionMessage, okayOptionMessage: "Okay" };
      openConfirm(dialog, data, { id: dialogId });
    }
  }
}
