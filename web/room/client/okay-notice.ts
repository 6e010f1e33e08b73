import { inject, Service } from "@angular/core";
import { Subject } from "rxjs";
import { openConfirm } from "../../core/dialogs/asks.ts";
import { GroupList } from "./group-list.ts";
import { Session } from "./session.ts";

interface OkayPopup {
  heading: string;
  text?: string;
  /** What it tells of happens in ten seconds. */
  countsDown?: boolean;
  /** The menu with the switch that it is about. */
  opens?: "Camera" | "Share";
}

/** Notices that need a click, about what the host changed for everyone. */
@Service()
export class OkayNotice {
  readonly #session = inject(Session);
  readonly #list = inject(GroupList);

  /** The menu with the matching switch opens beside the notice, and closes with it. */
  readonly _privateVideoShareDialogSubject = new Subject<boolean>();
  readonly _privateScreenShareDialogSubject = new Subject<boolean>();

  /** Who still waits in the lobby is spared. */
  prepareOkayPopup({ heading, text = "", countsDown = false, opens }: OkayPopup) {
    if (!this.#list.isAdmitted) return;
    this._privateVideoShareDialogSubject.next(opens === "Camera");
    this._privateScreenShareDialogSubject.next(opens === "Share");
    const data = { headerMessage: heading, descriptionMessage: text, okayOptionMessage: "Okay", countsDown };
    openConfirm(this.#session.dialog, data)
      .afterClosed()
      .subscribe(() => {
        if (opens === "Camera") this._privateVideoShareDialogSubject.next(false);
        if (opens === "Share") this._privateScreenShareDialogSubject.next(false);
      });
  }
}
