import type { MatDialog } from "@angular/material/dialog";
import { firstValueFrom } from "rxjs";
import { openOnce } from "../../../core/dialogs/open-once.ts";
import type { EventDialogData, EventDialogResult } from "../event-dialog-data.ts";

/** Makes a tournament, or changes or reschedules a stored one. The kind in force is the room client's, as for all events. */
export async function openTournamentDialog(dialog: MatDialog, data: EventDialogData | null = null) {
  const { TournamentDialogComponent } = await import("./tournament-dialog.ts");
  const form = openOnce<EventDialogData | null, EventDialogResult>(dialog, TournamentDialogComponent, {
    id: "event-form",
    width: "72rem",
    height: "auto",
    disableClose: true,
    closeOnNavigation: false,
    backdropClass: dialog.openDialogs.length ? "cdk-overlay-transparent-backdrop" : "cdk-overlay-dark-backdrop",
    data,
  });
  return firstValueFrom(form.afterClosed());
}
