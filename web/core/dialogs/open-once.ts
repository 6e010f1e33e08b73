import type { ComponentType } from "@angular/cdk/overlay";
import type { MatDialog, MatDialogConfig, MatDialogRef } from "@angular/material/dialog";

/** Opens a dialog that stands there once, however often its button is pressed while its code comes. */
export function openOnce<Data, Result>(
  dialog: MatDialog,
  component: ComponentType<unknown>,
  config: MatDialogConfig<Data> & { id: string },
): MatDialogRef<unknown, Result> {
  return dialog.getDialogById(config.id) ?? dialog.open<unknown, Data, Result>(component, config);
}
