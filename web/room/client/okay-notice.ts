import { inject, Service } from "@angular/core";
import { fromEvent, merge, NEVER, Subject, takeUntil, timer } from "rxjs";
import { openConfirm } from "../../core/dialogs/asks.ts";
import { pauseInTyping } from "../../core/dialogs/pause-in-typing.ts";
import { GroupList } from "./group-list.ts";
import { RoomSession } from "./session.ts";
import { Stay } from "./stay.ts";

/** Milliseconds until something happens that a notice announces. */
const countdown = 10_000;

interface OkayPopup {
  heading: string;
  text?: string;
  /** Whether it announces something that happens in ten seconds. */
  countsDown?: boolean;
  /** The menu with the switch that it is about. */
  opens?: "Camera" | "Share";
}

/** Notices about what the host has changed for everyone, which need a press. */
@Service()
export class OkayNotice {
  readonly #session = inject(RoomSession);
  readonly #list = inject(GroupList);
  readonly #stay = inject(Stay);

  /** Opens the menu with the matching switch beside the notice, and closes it with that. */
  readonly _privateVideoShareDialogSubject = new Subject<boolean>();
  readonly _privateScreenShareDialogSubject = new Subject<boolean>();

  /** Shows a notice, but not to people who still wait in the lobby. */
  prepareOkayPopup(popup: OkayPopup) {
    if (!this.#list.isAdmitted) return;
    pauseInTyping()
      .pipe(takeUntil(merge(fromEvent(this.#stay.signal, "abort"), popup.countsDown ? timer(countdown) : NEVER)))
      .subscribe(() => this.#open(popup));
  }

  #open({ heading, text = "", countsDown = false, opens }: OkayPopup) {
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
