import type { MatDialog } from "@angular/material/dialog";
import { firstValueFrom } from "rxjs";
import { openOnce } from "../../core/dialogs/open-once.ts";
import type { KindChooserData } from "./event-dialog-data.ts";

/** Lets the user choose a kind and make an event of it. Resolves when everything has closed. */
export async function openKindChooser(dialog: MatDialog, data: KindChooserData | null = null) {
  const { CreateAllEventDialogComponent } = await import("./create-all-event-dialog.ts");
  const chooser = openOnce(dialog, CreateAllEventDialogComponent, {
    id: "kind-chooser",
    width: "584px",
    height: "auto",
    disableClose: true,
    data,
  });
  await firstValueFrom(chooser.afterClosed());
}
