import type { ComponentType } from "@angular/cdk/overlay";
import type { MatDialog, MatDialogConfig, MatDialogRef } from "@angular/material/dialog";
import { openDialog } from "./open-dialog.ts";

/** Opens a dialog, only once however often its button is pressed while its code loads. */
export function openOnce<Data, Result>(
  dialog: MatDialog,
  component: ComponentType<unknown>,
  config: MatDialogConfig<Data> & { id: string },
): MatDialogRef<unknown, Result> {
  return dialog.getDialogById(config.id) ?? openDialog<unknown, Data, Result>(dialog, component, config);
}
