import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { openConfirm } from "../../core/dialogs/asks.ts";
import type { ConfirmData } from "../../core/dialogs/confirm.ts";
import { GroupList } from "./group-list.ts";
import { Session } from "./session.ts";

/** Notices that need a click, about what the host changed for everyone. */
@Service()
export class OkayNotice {
  readonly #session = inject(Session);
  readonly #list = inject(GroupList);

  /** The menu with the matching switch opens beside the notice, and closes with it. */
  readonly _privateVideoShareDialogSubject = new Subject<boolean>();
  readonly _privateScreenShareDialogSubject = new Subject<boolean>();

  /** Who still waits in the lobby is spared. */
  prepareOkayPopup(headerMessage: string, descriptionMessage = "") {
    if (!this.#list.isAdmitted) return;
    const isAboutVideo = descriptionMessage.includes("Only your group can view your video");
    const isAboutScreen = descriptionMessage.includes("Only your group can view your screen");
    this._privateVideoShareDialogSubject.next(isAboutVideo);
    this._privateScreenShareDialogSubject.next(isAboutScreen);
    const okayOptionMessage = descriptionMessage.includes("in 10 Seconds") ? "Okay (10)" : "Okay";
    const data: ConfirmData = { headerMessage, descriptionMessage, okayOptionMessage };
    openConfirm(this.#session.dialog, data)
      .afterClosed()
      .subscribe(() => {
        if (isAboutVideo) this._privateVideoShareDialogSubject.next(false);
        if (isAboutScreen) this._privateScreenShareDialogSubject.next(false);
      });
  }
}
