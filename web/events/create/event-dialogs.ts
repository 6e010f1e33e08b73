/*
 * Loads the right form on demand, opens it as a modal dialog and hands its result back to the
 * caller.
 */
import { inject, Service } from "@angular/core";
import { MatDialog } from "@angular/material/dialog";
import { firstValueFrom } from "rxjs";
import { EventKind } from "../../../protocol/enumerations.ts";
import { openOnce } from "../../core/dialogs/open-once.ts";
import { View } from "../../room/client/view.ts";
import type { EventDialogData, EventDialogResult } from "./event-dialog-data.ts";

/** Opens the forms for events. Their code loads when it is first needed. */
@Service()
export class EventDialogs {
  readonly #dialog = inject(MatDialog);
  readonly #view = inject(View);

  /** Opens a form. Resolves when it has closed. */
  async open(kind: EventKind, data: Omit<EventDialogData, "kind"> = {}) {
    // Set before the form's code is awaited, so the view knows the kind while that still loads.
    this.#view.typeOfEventDialog = kind;
    const form = await (kind === EventKind.Tournament
      ? import("./tournament/tournament-dialog.ts").then((file) => file.TournamentDialogComponent)
      : import("./create-event-dialog.ts").then((file) => file.CreateEventDialogComponent));
    // Escape and clicks on the backdrop don't close the form. Over another open dialog the
    // backdrop is transparent, so the page isn't darkened twice.
    const dialog = openOnce<EventDialogData, EventDialogResult>(this.#dialog, form, {
      id: "event-form",
      width: "72rem",
      height: "auto",
      disableClose: true,
      backdropClass: this.#dialog.openDialogs.length ? "cdk-overlay-transparent-backdrop" : "cdk-overlay-dark-backdrop",
      data: { ...data, kind },
    });
    // Gives undefined when the dialog closes without a result.
    return firstValueFrom(dialog.afterClosed());
  }
}
