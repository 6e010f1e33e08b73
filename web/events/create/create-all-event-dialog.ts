/*
 * Offers the kinds of events to create and opens the form for the chosen one. A webinar first asks
 * for its type: a paid one leads to a page of its own, a free one goes on to the form like the
 * other kinds. This dialog stays open beneath the form and closes when the form's result is
 * "close".
 */
import { ChangeDetectionStrategy, Component, inject } from "@angular/core";
import { MatIconButton } from "@angular/material/button";
import { MAT_DIALOG_DATA, MatDialog, MatDialogContent, MatDialogRef, MatDialogTitle } from "@angular/material/dialog";
import { MatIcon } from "@angular/material/icon";
import { Router } from "@angular/router";
import { firstValueFrom } from "rxjs";
import { EventKind } from "../../../protocol/enumerations.ts";
import { openDialog } from "../../core/dialogs/open-dialog.ts";
import { opensBesideEvent } from "../../core/navigation/beside-event.ts";
import { View } from "../../room/client/view.ts";
import type { KindChooserData } from "./event-dialog-data.ts";
import { EventDialogs } from "./event-dialogs.ts";
import { offers } from "./event-kinds.ts";
import { type WebinarType, WebinarTypeChooserDialogComponent } from "./webinar-type-chooser-dialog.ts";

@Component({
  selector: "create-all-event-dialog",
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [MatDialogContent, MatDialogTitle, MatIcon, MatIconButton],
  templateUrl: "./create-all-event-dialog.html",
  styleUrl: "./create-all-event-dialog.css",
})
export class CreateAllEventDialogComponent {
  readonly data = inject<KindChooserData | null>(MAT_DIALOG_DATA);
  readonly dialogRef = inject(MatDialogRef);
  readonly #view = inject(View);
  readonly #dialogs = inject(EventDialogs);
  readonly #dialog = inject(MatDialog);
  readonly #router = inject(Router);

  /**
   * Without data, the dialog counts as opened from the dashboard.
   */
  readonly isDashboard = this.data ? this.data.isDashboard : true;
  /**
   * Offers with a colour become cards, the rest lines. The rapid kind is a card on the dashboard
   * only.
   */
  readonly cards = offers.filter(({ kind, colour }) => colour && (kind !== EventKind.Rapid || this.isDashboard));
  readonly lines = offers.filter(({ colour }) => !colour);

  constructor() {
    // The catch keeps a failed download from becoming an unhandled rejection; nothing here depends
    // on it.
    void import("./create-event-dialog.ts").catch(() => {}); // so that the form opens without a wait
  }

  async openComonEventDialog(kind: EventKind) {
    if (kind === EventKind.Webinar) {
      const type = await this.#webinarType();
      if (type === "paid") {
        this.close();
        const page = this.#router.parseUrl("/paid-webinar-create");
        // Navigates here only if opensBesideEvent did not take the page over.
        if (!opensBesideEvent(this.#router, page)) await this.#router.navigateByUrl(page);
      }
      // Ends the paid case as well as a dismissed type dialog, which leaves this chooser open.
      if (type !== "free") return;
    }
    // The class marks this dialog while the form lies over it, and comes off again so that the
    // chooser is usable if the form was cancelled.
    this.dialogRef.addPanelClass("vimo-behind");
    const result = await this.#dialogs.open(kind, { todayDate: this.data?.todayDate });
    this.dialogRef.removePanelClass("vimo-behind");
    if (result === "close") this.close();
  }

  #webinarType() {
    const dialog = openDialog<unknown, undefined, WebinarType>(this.#dialog, WebinarTypeChooserDialogComponent, {
      width: "468px",
    });
    // The default keeps the promise from rejecting should the dialog's stream end without a value.
    return firstValueFrom(dialog.afterClosed(), { defaultValue: undefined });
  }

  close() {
    // Cleared here along with the dialog, so code that closes it should come through this method.
    this.#view.typeOfEventDialog = null;
    this.dialogRef.close();
  }
}
